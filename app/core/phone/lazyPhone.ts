import type { RequestHooks } from '~/core/net/requestHooks';
import type { AddPhoneChats } from '~/core/sessions/reads/phoneChats';
import { isLocalRow } from '~/core/sessions/rows/rowKinds';
import { mayHaveCompanion } from './companion/bridges';

/**
 * Adds the phone's own chats to the session list. The code loads only where such chats can exist, and the list works
 * without it if loading fails.
 */
export const addPhoneChats: AddPhoneChats = async (list) => {
  // The caller gets this failure from the await below.
  list.catch(() => {});
  const needed = mayHaveCompanion() || (await list).sessions.some(isLocalRow);
  const phone = needed ? await import('./sync/conversations').catch(() => null) : null;
  return phone ? phone.joinPhoneChats(list) : list;
};

/** Handles requests about the phone's own chats. */
export const answerForPhone: RequestHooks['phone'] = async (path, init) =>
  (await import('./answer')).answerForPhone(path, init);
