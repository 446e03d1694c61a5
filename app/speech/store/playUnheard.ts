import { serverTime } from '~/core/net/routing/serverClock';
import { createStore } from '~/lib/store';
import { speech } from './speech';

/** Until when the replies of a thread were asked for, in seconds of its server. Seeing them doesn't replace hearing them. */
const askedUntil = createStore<Readonly<Record<string, number>>>({});

export const isAskedFor = (session: string, at: number) => at <= (askedUntil.get()[session] ?? 0);

/** The user wants to hear what is unheard in a thread, now or later. Call the returned function if that fails. */
export function noteAskedFor(session: string): () => void {
  const set = (until: number) => askedUntil.set((asked) => ({ ...asked, [session]: until }));
  const before = askedUntil.get()[session] ?? 0;
  set(serverTime(session) / 1_000);
  return () => set(before);
}

/** Reads all that is unheard in a thread, the oldest first. */
export async function playUnheard(session: string): Promise<void> {
  const fail = noteAskedFor(session);
  if (!(await speech.replayUnheard(session))) fail();
}
