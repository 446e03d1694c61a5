/*
 * Gives components the page-wide store's snapshot and commands inside the provider, and a fixed
 * object with methods that do nothing elsewhere.
 */
import { use } from 'react';
import { useStore } from '~/lib/store';
import { InOrgListenProvider } from '~/speech/store/SpeechProvider';
import { type OrgListenSnapshot, type OrgListenStore, orgListen } from './OrgListenStore';

export type OrgListenStoreValue = OrgListenSnapshot & Pick<OrgListenStore, 'set' | 'kick' | 'control'>;

const inert: OrgListenStoreValue = { st: null, error: null, set() {}, kick() {}, async control() {} };

/** The note or document being read aloud, and its controls. Does nothing outside `OrgListenProvider`. */
export function useOrgListen(): OrgListenStoreValue {
  const provided = use(InOrgListenProvider);
  // Called even outside the provider, to keep the order of hooks the same.
  const snapshot = useStore(orgListen.state);
  // Arrow functions on the store, so they keep their "this" when taken out.
  const { set, kick, control } = orgListen;
  return provided ? { ...snapshot, set, kick, control } : inert;
}
