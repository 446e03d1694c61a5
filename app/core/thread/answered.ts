import { inServerTime } from '~/core/net/routing/serverClock';
import type { Id } from '~/lib/data/fields';
import { createStore, useStore } from '~/lib/store';
import type { Approval } from './messageTypes';

/** A question that is over: it was answered here, or the server has refused the answer because of that. */
interface AnsweredQuestion {
  session: string;
  key: Id;
  /** What the thread asked next. */
  next: Approval | null;
  /** The server has listed that since, so it knows better now. */
  isNextListed?: boolean;
  /** In seconds, by the server's clock. */
  at: number;
}

/** So far may a server's lists be behind. What is still asked then never got its answer. */
const longestLagMs = 30_000;

/** The newest come last. Whatever shows questions follows this. */
export const answered = createStore<readonly AnsweredQuestion[]>([]);

/** Call it when a question is over, with what the thread asks now. */
export function noteAnswered(session: string, key: Id, next: Approval | null): void {
  if (next?.key === key) return;
  const one: AnsweredQuestion = { session, key, next, at: inServerTime(session) };
  // A key may come up again.
  const isAskedAnew = (other: AnsweredQuestion) => other.session === session && other.key === next?.key;
  answered.set((all) => [...all.filter((other) => !isAskedAnew(other)), one]);
  setTimeout(() => answered.set((all) => all.filter((other) => other !== one)), longestLagMs);
}

const lastOf = (session: string) => answered.get().findLast((one) => one.session === session);

/** What a thread asks now. `listed` is what a server says that it asks, perhaps from before the user's last answer. */
export function askedNow(session: string, listed: Approval | null): Approval | null {
  if (!listed) {
    // The agent may be between two questions.
    const last = lastOf(session);
    return last?.next && !last.isNextListed ? last.next : null;
  }
  const over = answered.get().find((one) => one.session === session && one.key === listed.key);
  return over ? over.next && askedNow(session, over.next) : listed;
}

export function useAskedNow(session: string, listed: Approval | null): Approval | null {
  useStore(answered);
  return askedNow(session, listed);
}

/** Call it with each question that a server lists. */
export function noteListed(session: string, { key }: Approval): void {
  const isNews = (one: AnsweredQuestion) => one.session === session && one.next?.key === key && !one.isNextListed;
  if (!answered.get().some(isNews)) return;
  answered.set((all) => all.map((one) => (isNews(one) ? { ...one, isNextListed: true } : one)));
}

/** Whether a thread asks nothing more, though a list without its question says so. `askedAt` is in the server's seconds. */
export function isAnswered(session: string, askedAt = 0): boolean {
  const last = lastOf(session);
  return last !== undefined && !last.next && askedAt <= last.at;
}
