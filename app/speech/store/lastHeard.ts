import type { SpeechRecord } from '~/core/speech/speechState';
import { translate } from '~/i18n/runtime';
import { msLeft, speechMoment } from '~/speech/player/stepTargets';

/** Something that was heard: a reply, or what the app itself has said about a thread. Times are in ms of this device. */
export interface Heard {
  session: string;
  /** What the app itself has said, such as "Not sent."; absent for a reply. */
  line?: string;
  /** Something was sent by voice since the line. */
  isAnswered?: boolean;
  began: number;
  /** When it was paused, until it goes on. */
  pausedAt?: number;
  ended?: number;
}

/** What has begun this shortly before a press isn't heard yet: the press is meant for what was heard before. */
export const justBegunMs = 500;
/** After a line such as "Not sent.", people need a moment to say "Send it". */
const answerLineMs = 4_000;

/**
 * What somebody has heard last at a moment, and so answers. Nothing counts that was over by `since`. `heard` has the newest
 * reply first, and at most one line.
 */
export function lastHeard(heard: readonly Heard[], at: number, since = Number.NEGATIVE_INFINITY): Heard | undefined {
  const known = heard.filter(({ began, ended = at }) => at - began >= justBegunMs && ended >= since);
  const replies = known.filter(({ line }) => line === undefined);
  const last = known.find(({ line }) => line !== undefined);
  if (!last) return replies[0];
  const { ended: lineEnd = at, isAnswered } = last;
  const hasFollowed = ({ began, pausedAt = at, ended = pausedAt }: Heard) =>
    (began >= lineEnd && (isAnswered || ended < at)) || Math.min(ended, at) - Math.max(began, lineEnd) >= answerLineMs;
  return replies.some(hasFollowed) ? replies[0] : last;
}

/** Whether it told the user that something of a thread was not sent, or may not have been. */
export const tellsUnsent = (heard: Pick<Heard, 'session' | 'line'> | undefined, session?: string): boolean =>
  heard !== undefined &&
  heard.session === session &&
  [translate('thread.notSent'), translate('thread.maybeSent')].includes(heard.line ?? '');

export interface HeardReply extends Heard {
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
  const moment = speechMoment({ now: record, finished: null });
  const [last, ...earlier] = replies;
  if (live && last?.moment === moment && last.ended === undefined)
    return [{ ...last, pausedAt: paused ? (last.pausedAt ?? silentSince) : undefined }, ...earlier];

  // A reply that is resumed doesn't begin at its start, but after the one that was read before.
  const began = Math.max(lastAskedAt, now - (pos / speed) * 1_000);
  const ended = live ? began : silentSince;
  const noted = last ? [{ ...last, ended: last.ended ?? ended }, ...earlier] : [];
  // A short reply may begin and end between two records: it waited, and no longer does. After one that was broken off, the
  // others may have been taken off the queue.
  const isSameServer = previous?.server === record.server;
  const hasEnded = isSameServer && (previous.dur === undefined || msLeft(previous) <= now - lastAskedAt);
  const waits = (reply: SpeechRecord['queued'][number]) =>
    record.queued.some((one) => one.session === reply.session && one.at === reply.at);
  const gone = hasEnded ? previous.queued.filter((reply) => !waits(reply)) : [];
  if (live && gone.at(-1)?.session === session) gone.pop();
  const missed = gone.at(-1);
  if (missed) noted.unshift({ session: missed.session, began: lastAskedAt, ended });
  if (live) noted.unshift({ moment, session, began, pausedAt: paused ? began : undefined });
  return noted.slice(0, 2);
}
