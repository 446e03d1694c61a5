import * as v from 'valibot';
import { type Approval, readApproval } from '~/core/model/messageTypes';
import { longestLagMs } from '~/core/net/routing/changesOver';
import { inServerTime } from '~/core/net/routing/serverClock';
import { type Id, id, maybe, validItems } from '~/lib/data/fields';
import { storedStore, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';

/** A question that is over: it was answered here, or the server has refused the answer because of that. */
const answeredQuestion = v.object({
  session: v.string(),
  key: id,
  /** What the thread asked next. */
  next: v.pipe(v.unknown(), v.transform(readApproval)),
  /** The server has listed that since, so it knows better now. */
  isNextListed: maybe(v.boolean()),
  /** When it was asked, in the server's seconds. */
  askedAt: maybe(v.number()),
  /** When it was over, in the device's seconds. */
  at: v.number(),
});
type AnsweredQuestion = v.InferOutput<typeof answeredQuestion>;

/** A server may round one of the two times that it tells of the same question. */
const isSameTime = (one: number, other: number) =>
  Math.abs(one - other) < 1 && (Number.isInteger(one) || Number.isInteger(other));

/** The newest come last. Whatever shows questions follows this, in all tabs. */
export const answered = storedStore<readonly AnsweredQuestion[]>(
  'mivora.chat.answered',
  validItems(answeredQuestion),
  [],
);

/** Those of which a list may not know yet. What one still asks later never got its answer. */
const known = () => answered.get().filter(({ at }) => Math.abs(nowSeconds() - at) * 1_000 < longestLagMs);

/** The question that each thread was last listed with, by session. */
const lastListed = new Map<string, Id>();

/** Call it when a question is over, with what the thread asks now, and when that question was asked. */
export function noteAnswered(session: string, key: Id, next: Approval | null, askedAt?: number): void {
  if (next?.key === key) return;
  const at = nowSeconds();
  // A key may come up again.
  const isAskedAnew = (other: AnsweredQuestion) => other.session === session && other.key === next?.key;
  // A stream may have told of it before the answer.
  const isNextListed = next !== null && lastListed.get(session) === next.key;
  answered.set([...known().filter((other) => !isAskedAnew(other)), { session, key, next, isNextListed, askedAt, at }]);
  setTimeout(() => answered.set(known()), longestLagMs);
}

/**
 * Whether something was asked no later than a question that is over, in the server's seconds. The agent may have asked the
 * next before the answer was acknowledged, so that moment counts only if nothing better is known.
 */
const isBefore = (askedAt = 0, { session, at, askedAt: last }: AnsweredQuestion) =>
  last === undefined ? askedAt <= inServerTime(session, at) : askedAt <= last || isSameTime(askedAt, last);

const lastOf = (session: string) => known().findLast((one) => one.session === session);

/** What a thread asks now. `listed` is what a server says that it asks, perhaps from before the user's last answer. */
export function askedNow(session: string, listed: Approval | null = null): Approval | null {
  if (!listed) {
    // The agent may be between two questions.
    const last = lastOf(session);
    return last?.next && !last.isNextListed ? last.next : null;
  }
  const over = known().find(
    (one) => one.session === session && one.key === listed.key && isBefore(listed.asked_at, one),
  );
  return over ? over.next && askedNow(session, over.next) : listed;
}

export function useAskedNow(session: string, listed: Approval | null): Approval | null {
  useStore(answered);
  return askedNow(session, listed);
}

/** Call it with each question that a server lists. */
export function noteListed(session: string, { key }: Approval): void {
  lastListed.set(session, key);
  const isNews = (one: AnsweredQuestion) => one.session === session && one.next?.key === key && !one.isNextListed;
  if (!answered.get().some(isNews)) return;
  answered.set((all) => all.map((one) => (isNews(one) ? { ...one, isNextListed: true } : one)));
}

/** Whether a thread asks nothing more, though a list without its question says so. */
export function isAnswered(session: string, askedAt?: number): boolean {
  const last = lastOf(session);
  return last !== undefined && !last.next && isBefore(askedAt, last);
}
