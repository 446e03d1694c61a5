import type { RecentReply } from '~/core/api/speech/speech';
import type { SpeechRecord, SpeechState } from '~/core/speech/speechState';
import type { Id } from '~/lib/data/fields';

/** Times closer than this, in seconds, name the same reply. */
const sameTime = 0.01;
/** Without sentence starts, the first sentence is taken to last this many seconds. */
const firstSentenceSeconds = 3;
const earliestSecondSentence = 0.05;

/** A spoken reply, as far as the player knows it. */
export interface ReplyReference {
  session: string;
  turn?: { id?: Id; at: number };
}

export const isSameTime = (one: number | undefined, other: number | undefined) =>
  one !== undefined && other !== undefined && Math.abs(one - other) < sameTime;

export function isReply(item: RecentReply, { session, turn }: ReplyReference): boolean {
  if (turn?.id !== undefined) return String(item.id) === String(turn.id);
  return item.session === session && isSameTime(item.at, turn?.at);
}

export const referenceTo = ({ session, id, at }: RecentReply): ReplyReference => ({ session, turn: { id, at } });

/** Changes whenever the list of recent replies may have: with each new turn, and when one ends. */
export function speechMoment({ now, finished }: Pick<SpeechState, 'now' | 'finished'>): string {
  if (now?.live) return ['live', now.session, now.turn?.id, now.turn?.at].join(':');
  return finished ? `done:${finished.endedAt}` : 'quiet';
}

/** How long a reply goes on by itself. */
export const msLeft = ({ live, paused, pos, dur, speed }: SpeechRecord): number =>
  !live || paused || pos === undefined || dur === undefined ? Infinity : ((dur - pos) / speed) * 1_000;

/** How many sentences follow the one that is read, some ms after the record was. */
export function sentencesLeft(now: SpeechRecord | null, ms: number): number {
  if (!now?.live || !now.offsets.length) return Infinity;
  const { pos = 0, speed, offsets, paused } = now;
  const reached = pos + (paused ? 0 : (ms / 1_000) * speed);
  return offsets.filter((offset) => offset > reached).length;
}

/** The reply read before another one. The list is newest first. */
export function replyBefore(list: RecentReply[], reference: ReplyReference): RecentReply | undefined {
  const index = list.findIndex((item) => isReply(item, reference));
  if (index >= 0) return list[index + 1];
  const at = reference.turn?.at;
  return list.find((item) => (at ? item.at < at - sameTime : item.session !== reference.session));
}

function placeOf(list: RecentReply[], reference: ReplyReference) {
  return list.find((item) => isReply(item, reference)) ?? { session: reference.session, at: reference.turn?.at };
}

const oldestFirst = (list: RecentReply[]) => list.toSorted((one, other) => one.at - other.at);

/** The reply read after another one, in any thread. */
export function replyAfter(list: RecentReply[], reference: ReplyReference): RecentReply | undefined {
  const { at } = placeOf(list, reference);
  return at ? oldestFirst(list).find((item) => item.at > at + sameTime) : undefined;
}

/** The last reply of another thread that was read before this one. */
export function threadBefore(list: RecentReply[], reference: ReplyReference): RecentReply | undefined {
  const { session, at } = placeOf(list, reference);
  return at ? oldestFirst(list).findLast((item) => item.session !== session && item.at < at - sameTime) : undefined;
}

/** While this holds, the start key steps to the reply before. */
export const isInFirstSentence = (pos: number | null, marks: number[]): boolean =>
  pos !== null && pos < (marks.find((mark) => mark > earliestSecondSentence) ?? firstSentenceSeconds);
