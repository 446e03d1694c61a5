import type { Seams } from '~/core/net/seams';
import type { AddPhoneChats } from '~/core/sessions/reads/across';
import { mayHaveCompanion } from './companion/bridges';
import { isLocalRow } from './sync/isLocalRow';

/**
 * Adds the phone's own chats to the conversations. What that takes is loaded only where there can be any; the lists do
 * without it when it cannot be loaded.
 */
export const addPhoneChats: AddPhoneChats = async (list) => {
  // Whoever asked for the list hears of its failure below.
  list.catch(() => {});
  const needed = mayHaveCompanion() || (await list).sessions.some(isLocalRow);
  const phone = needed ? await import('./sync/conversations').catch(() => null) : null;
  return phone ? phone.joinPhoneChats(list) : list;
};

/** Answers the requests about those chats. */
export const answerForPhone: Seams['phone'] = async (path, init) =>
  (await import('./answer')).answerForPhone(path, init);
