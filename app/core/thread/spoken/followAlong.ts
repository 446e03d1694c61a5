import * as v from 'valibot';
import { storedFlag, storedStore, useStore } from '~/lib/store';
import type { SentenceTimeline } from './sentenceTimeline';

/** The assumed speaking rate when sentence offsets are missing. */
const charsPerSecond = 14;

export const followLeadMin = 0;
export const followLeadMax = 2;
export const followLeadStep = 0.1;
export const followLeadDefault = 0.3;

const clampLead = (seconds: number) => Math.min(followLeadMax, Math.max(followLeadMin, seconds));

/** How many seconds the marked sentence runs ahead of the voice. */
const lead = storedStore(
  'mivora.chat.followLead',
  v.pipe(v.number(), v.finite(), v.transform(clampLead)),
  followLeadDefault,
  { read: Number.parseFloat, write: String },
);
export const followLead = lead.get;
export const setFollowLead = (seconds: number) => lead.set(Math.round(clampLead(seconds) * 10) / 10);
export const useFollowLead = () => useStore(lead);

const followOff = storedFlag('mivora.chat.followOff');

/** Whether the screen keeps pace with the sentence being spoken. */
export const setFollowAlongOn = (on: boolean) => followOff.set(!on);
export const useFollowAlongOn = () => !useStore(followOff);

function estimate(sentences: string[], seconds: number): number {
  let budget = seconds * charsPerSecond;
  const at = sentences.findIndex((sentence) => {
    budget -= sentence.length + 1;
    return budget < 0;
  });
  return at < 0 ? sentences.length - 1 : at;
}

/** The sentence at a second of the audio; -1 without sentences. */
export function sentenceAt(
  { sentences, offsets, sentence }: Pick<SentenceTimeline, 'sentences' | 'offsets' | 'sentence'>,
  seconds: number,
): number {
  if (!sentences.length) return -1;
  if (offsets.length) {
    return Math.max(
      0,
      offsets.findLastIndex((offset) => offset <= seconds + 0.001),
    );
  }
  const named = typeof sentence === 'number' && Number.isInteger(sentence) && sentence >= 0;
  return named ? Math.min(sentence, sentences.length - 1) : estimate(sentences, seconds);
}

/** The sentence being spoken at a given device time. */
export function currentSentence(timeline: SentenceTimeline, nowMs: number): number {
  const { elapsed, paused, anchorMs, delay, uplinkS = 0 } = timeline;
  const position = paused ? elapsed : elapsed + (nowMs - anchorMs) / 1000;
  return sentenceAt(timeline, position - delay + followLead() + uplinkS);
}
