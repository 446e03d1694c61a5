import * as v from 'valibot';
import { encoded, post, rawAnswer } from '~/core/net/call';
import { validItems } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';

/** The threads that this page keeps open while the phone's screen is off. */
const pockets = storedStore('mivora.pockets', validItems(v.string()), []);

/** Reports that a locked phone does or no longer does keep a thread open. The request survives the page closing. */
const pocketSession = (session: string, pocketed: boolean) =>
  post('/session/pocket', { session, pocketed }, rawAnswer, { keepalive: true });

export function pocketThread(session: string): void {
  pockets.set((sessions) => [...sessions.filter((other) => other !== session), session]);
  pocketSession(session, true).catch(() => {});
}

export function unpocketThread(session: string): void {
  pockets.set((sessions) => sessions.filter((other) => other !== session));
  pocketSession(session, false).catch(() => {});
}

/** Releases every thread that an earlier page left pocketed. */
export const unpocketAll = () => pockets.get().forEach(unpocketThread);

const releaseLimitMs = 10_000;

/** Requests the replies held back on a thread's stream. False if the stream must be reopened to get them. */
export async function releaseThread(session: string): Promise<boolean> {
  const answer = await post(encoded`/threads/${session}/release`, {}, rawAnswer, {
    session,
    limitMs: releaseLimitMs,
  });
  return answer.released === true;
}
