import * as v from 'valibot';
import { serverTime } from '~/core/net/routing/serverClock';
import { validEntries, validItems } from '~/lib/data/fields';
import { derivedStore, type Store, storedStore } from '~/lib/store';

/** A time in ms for each session. */
type Marks = Record<string, number>;

const keptMarks = 1_000;
const marks = validEntries(v.number());

/** When the user last saw each thread, or had it marked as seen, on the clock of its server. */
export const seen = storedStore<Marks>('mivora.chat.seen', marks, {});
/** When something last arrived for each thread, on the clock of its server. */
export const arrived = storedStore<Marks>('mivora.chat.arrived', marks, {});
const viewed = storedStore<Marks | null>('mivora.chat.viewed', v.nullable(marks), null);
const since = storedStore('mivora.chat.seenSince', v.number(), 0);
/** The lists have told later than home which agents' replies are new. None from before that becomes so all at once. */
const agentsSince = storedStore('mivora.chat.agentsSeenSince', v.number(), 0);

const untoldRead = v.object({
  session: v.string(),
  /** The newest message of a room that the user has seen. Without one, the thread has lost its unread mark. */
  id: v.optional(v.string()),
});
export type UntoldRead = v.InferOutput<typeof untoldRead>;

/** What the user has read, and its server hasn't confirmed yet. */
export const untoldReads = storedStore<UntoldRead[]>('mivora.chat.untoldReads', validItems(untoldRead), []);

function newest(all: Marks): Marks {
  const entries = Object.entries(all);
  if (entries.length <= keptMarks) return all;
  return Object.fromEntries(entries.sort(([, one], [, other]) => other - one).slice(0, keptMarks));
}

/** Marks several sessions, with the present time unless `timeOf` tells another. */
export const mark = (store: Store<Marks>, sessions: string[], timeOf: (session: string) => number = serverTime) =>
  store.set((now) => newest({ ...now, ...Object.fromEntries(sessions.map((session) => [session, timeOf(session)])) }));

/** Threads marked as seen in bulk don't count as viewed. */
function viewedBySeen(): Marks {
  const times = Object.values(seen.get());
  const counts = new Map<number, number>();
  for (const at of times) counts.set(at, (counts.get(at) ?? 0) + 1);
  return Object.fromEntries(Object.entries(seen.get()).filter(([, at]) => counts.get(at) === 1));
}

function viewedMarks(): Marks {
  if (!viewed.get()) viewed.set(viewedBySeen());
  return viewed.get() ?? {};
}

/**
 * What had come for a thread by a time of this device, in ms, is no news any more, as a question that was answered. Returns
 * whether that was all.
 */
export function unmarkArrived(session: string, until: number): boolean {
  const at = arrived.get()[session];
  if (at === undefined) return true;
  if (at > serverTime(session) - (Date.now() - until)) return false;
  arrived.set(({ [session]: _, ...others }) => others);
  return true;
}

export const markViewed = (session: string, at: number) => viewed.set(newest({ ...viewedMarks(), [session]: at }));

/** Forgets what this device knows of threads: when something came, and when the user saw them. */
export function forgetMarks(isOwn: (session: string) => boolean): void {
  // With fewer marks, the oldest one says nothing any more. Without a time, that of the next look will count.
  agentsSince.set((at) => at && Math.max(at, oldestMark.get()));
  const others = (all: Marks) => Object.fromEntries(Object.entries(all).filter(([session]) => !isOwn(session)));
  viewed.set((all) => others(all ?? viewedBySeen()));
  seen.set(others);
  arrived.set(others);
  untoldReads.set((all) => all.filter(({ session }) => !isOwn(session)));
}

/** When the user last had a thread open, in ms. */
export const viewedAt = (session: string): number | undefined => viewedMarks()[session];

/** When the user last saw a thread, in ms. */
export const seenAt = (session: string): number | undefined => seen.get()[session];

/** Call it when this device shows conversations: what is there when it does so first isn't new. */
export function noteFirstLook(): void {
  for (const first of [since, agentsSince]) if (!first.get()) first.set(serverTime(''));
}

/** The oldest of the marks once there are as many as are kept: those from before it are gone. */
const oldestMark = derivedStore([seen], () => {
  const times = Object.values(seen.get());
  return times.length < keptMarks ? 0 : Math.min(...times);
});

/** Until when the user has seen a thread, in ms. Without a mark, that may have been at any time before the oldest one. */
export const seenUntil = (session: string): number => seenAt(session) ?? oldestMark.get();

/** Like `seenUntil`, but a thread never seen here counts as seen at the time of the first look. */
export function seenAtOrSince(session: string, isAgent: boolean): number {
  noteFirstLook();
  // What was read in a chat with people, its server knows.
  return isAgent ? Math.max(seenUntil(session), agentsSince.get()) : (seenAt(session) ?? since.get());
}
