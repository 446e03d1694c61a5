import * as v from 'valibot';
import { post, whole } from '~/core/api/call';
import { encoded } from '~/core/api/query';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';

/** The threads that this page keeps open while the phone's screen is off. */
const pockets = storedStore('mivora.pockets', validItems(v.string()), []);

/** Tells a thread's server that a locked phone keeps it open, or no longer does, even as the page closes. */
export const pocketSession = (session: string, pocketed: boolean) =>
  post('/session/pocket', { session, pocketed }, whole, { keepalive: true });

export function pocketThread(session: string): void {
  pockets.set((sessions) => [...sessions.filter((other) => other !== session), session]);
  pocketSession(session, true).catch(() => {});
}

export function unpocketThread(session: string): void {
  pockets.set((sessions) => sessions.filter((other) => other !== session));
  pocketSession(session, false).catch(() => {});
}

/** Lets go of every thread that an earlier page left pocketed. */
export const unpocketAll = () => pockets.get().forEach(unpocketThread);

/** Asks for the replies that were held back on a thread's stream. False when only a new stream brings them. */
export async function releaseThread(session: string): Promise<boolean> {
  const answer = await post(encoded`/threads/${session}/release`, {});
  return answer.released === true;
}

/** Has the servers hold back the threads' replies for this device, or lets them go. */
export const holdThreads = (held: boolean) => post('/threads/hold', { held });
