import { serverTime } from '~/core/net/routing/serverClock';
import { createStore } from '~/lib/store';
import { speech } from './speech';

/** Until when the replies of a thread were asked for, in seconds of its server. Seeing them doesn't replace hearing them. */
const askedUntil = createStore<Readonly<Record<string, number>>>({});

export const isAskedFor = (session: string, at: number) => at <= (askedUntil.get()[session] ?? 0);

/** The user has asked to hear all that is unheard in a thread. */
export const noteAskedFor = (session: string) =>
  askedUntil.set((asked) => ({ ...asked, [session]: serverTime(session) / 1_000 }));

/** Reads all that is unheard in a thread, the oldest first. */
export function playUnheard(session: string) {
  noteAskedFor(session);
  return speech.replayUnheard(session);
}
