import { useEffect } from 'react';
import * as v from 'valibot';
import { isPhoneSession } from '~/core/model/ids';
import { translate, useTranslate } from '~/i18n/runtime';
import { cachedByKey } from '~/lib/async/cached';
import { field, filledText } from '~/lib/data/fields';
import { createStore, useStore } from '~/lib/store';
import { askCompanion, companionFileUrl, mayHaveCompanion } from './bridges';
import { withTimeLimit } from './starting';
import { companionVersion } from './state';

/** The prefix of references to media that only the phone has. */
export const phoneMediaPrefix = 'phone-media:';

/** Converts a companion media URL to a reference. */
export const phoneMediaRef = (address: string) => phoneMediaPrefix + address.replace(/^mxc:\/\/[^/]*\//, '');

const idOf = (reference: string) => reference.slice(phoneMediaPrefix.length);

const downloadMs = 120_000;

/** By id, so that several viewers of one picture share the request. */
const sources = cachedByKey(async (id) => {
  const answer = await withTimeLimit(askCompanion('media', { id }), downloadMs);
  return companionFileUrl(v.parse(field('path', filledText), answer));
});

/** An address where the page can fetch a picture or a file of a phone chat. */
export async function phoneMediaSrc(reference: string): Promise<string> {
  const id = idOf(reference);
  if (!mayHaveCompanion() || !id) throw new Error('no media here');
  return sources.get(id);
}

/** Drops the cached URL, so the next caller gets a new one. */
export const dropPhoneMediaSrc = (reference: string) => sources.drop(idOf(reference));

const sendsMedia = createStore(false);

/** Why no picture can be sent into phone chats yet; empty when one can. */
async function phoneMediaUpdateNote(): Promise<string> {
  sendsMedia.set((await companionVersion()) >= 3);
  return sendsMedia.get() ? '' : translate('composer.phoneMediaUpdate');
}

/** That note for one conversation; empty unless it lives on the phone. */
export function usePhoneMediaNote(session: string): string {
  const t = useTranslate();
  const canSend = useStore(sendsMedia);
  const onPhone = isPhoneSession(session);
  useEffect(() => {
    if (onPhone) void phoneMediaUpdateNote();
  }, [onPhone]);
  return onPhone && !canSend ? t('composer.phoneMediaUpdate') : '';
}
