import * as v from 'valibot';
import { storedStore } from '~/lib/store';

/** When the user last asked for another reply, or for an end of the one that was read, in ms; for the tab that reads aloud. */
export const leftReplyAt = storedStore('mivora.webSpeechLeft', v.number(), 0);

/** Sends what leaves the reply that is read. If that fails, nothing was asked. */
export async function leavingReply<T>(send: () => Promise<T>): Promise<T> {
  const before = leftReplyAt.get();
  leftReplyAt.set(Date.now());
  try {
    return await send();
  } catch (error) {
    leftReplyAt.set(before);
    throw error;
  }
}
