import { createContext, use } from 'react';
import type { Action } from '~/lib/async/useAction';
import type { PageState } from './usePageState';
import type { SettingsData } from './useSettingsData';

/** What outlives the page when it is built again for another server. */
export interface SettingsFrame {
  /** The other server that was chosen; null for the current one. */
  server: string | null;
  /** The server that the sections below the chooser belong to, whichever it is. */
  at: string;
  /** The server that the other sections belong to. */
  current: string;
  onServer: (base: string | null) => void;
  /** How the last change of a pairing or of the server address went. */
  status: string;
  setStatus: (text: string) => void;
  /** The test of the connection to the current server. */
  test: Action;
}

export const SettingsContext = createContext<(SettingsFrame & SettingsData & PageState) | null>(null);

/** The state of the settings page, for its sections. */
export function useSettings() {
  const settings = use(SettingsContext);
  if (!settings) throw new Error('A settings section is rendered outside the settings page');
  return settings;
}
