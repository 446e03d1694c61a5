import { translate } from '~/i18n/runtime';

/** Something that was heard: a reply, or what the app itself has said about a thread. Times are in ms of this device. */
export interface Utterance {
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
/** After a line such as "Not sent.", people need a moment to say "Send it". A reply that begins meanwhile isn't answered yet. */
const answerLineMs = 4_000;

/**
 * What somebody has heard last at a moment, and so answers. Nothing counts that was over by `since`. `heard` has the newest
 * reply first, and at most one line.
 */
export function lastHeard(
  heard: readonly Utterance[],
  at: number,
  since = Number.NEGATIVE_INFINITY,
): Utterance | undefined {
  const known = heard.filter(({ began, ended = at }) => at - began >= justBegunMs && ended >= since);
  const replies = known.filter(({ line }) => line === undefined);
  const last = known.find(({ line }) => line !== undefined);
  if (!last) return replies[0];
  const { ended: lineEnd = at, isAnswered } = last;
  /** While a reply is read, the user may still be about to answer the line. */
  const hasFollowed = ({ began, pausedAt = at, ended = pausedAt }: Utterance) => {
    if (began >= last.began && ended < at) return true;
    const mayAnswerUntil = lineEnd + (isAnswered ? 0 : answerLineMs);
    return began >= mayAnswerUntil || Math.min(ended, at) - Math.max(began, lineEnd) >= answerLineMs;
  };
  return replies.some(hasFollowed) ? replies[0] : last;
}

/** Whether it told the user that something of a thread was not sent, or may not have been. */
export const tellsUnsent = (heard: Pick<Utterance, 'session' | 'line'> | undefined, session?: string): boolean =>
  heard !== undefined &&
  heard.session === session &&
  [translate('thread.notSent'), translate('thread.maybeSent')].includes(heard.line ?? '');
