import type { SpeechRecord } from '~/core/speech/speechState';
import { msLeft, speechMoment } from '~/speech/player/stepTargets';
import type { Utterance } from './lastHeard';

/** Names the reply that a record says is read. */
export const momentOf = (now: SpeechRecord | null) => speechMoment({ now, finished: null });

export interface HeardReply extends Utterance {
  /** Names it. Absent if no record of the server has. */
  moment?: string;
}

/** What is known beside a new record of the server. Times are in ms of this device. */
interface SinceLastRecord {
  now: number;
  /** The last record, and when that was asked for. */
  previous: SpeechRecord | null;
  lastAskedAt: number;
  /** If nothing is read any more, since when. */
  silentSince: number;
}

/** Notes what a server reads now: that reply, if any, and those before it, the newest first. */
export function noteReply(
  replies: readonly HeardReply[],
  record: SpeechRecord,
  { now, previous, lastAskedAt, silentSince }: SinceLastRecord,
): readonly HeardReply[] {
  const { live, paused, session, pos = 0, speed } = record;
  const moment = momentOf(record);
  const [last, ...earlier] = replies;
  if (live && last?.moment === moment && last.ended === undefined)
    return [{ ...last, pausedAt: paused ? (last.pausedAt ?? silentSince) : undefined }, ...earlier];

  // A reply that is resumed doesn't begin at its start, but after the one that was read before.
  const began = Math.max(lastAskedAt, now - (pos / speed) * 1_000);
  // A short reply is often over before the page hears of it.
  const ended = live ? began : Math.min(silentSince, previous ? lastAskedAt + msLeft(previous) : silentSince);
  const noted = last ? [{ ...last, ended: last.ended ?? ended }, ...earlier] : [];
  // A short reply may begin and end between two records: it waited, and no longer does. Without one that has ended by itself
  // before it, it was taken off the queue, or was read on another device.
  const wasRead = previous?.server === record.server && previous.live && !previous.paused;
  const hasEnded = wasRead && (previous.dur === undefined || msLeft(previous) <= now - lastAskedAt);
  const waits = (reply: SpeechRecord['queued'][number]) =>
    record.queued.some((one) => one.session === reply.session && one.at === reply.at);
  const gone = hasEnded ? previous.queued.filter((reply) => !waits(reply)) : [];
  if (live && gone.at(-1)?.session === session) gone.pop();
  const missed = gone.at(-1);
  if (missed) noted.unshift({ session: missed.session, began: lastAskedAt, ended });
  if (live) noted.unshift({ moment, session, began, pausedAt: paused ? began : undefined });
  return noted.slice(0, 2);
}
