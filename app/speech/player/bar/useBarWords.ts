import { useSpeechTimeline } from '~/speech/follow/publishedTimelines';
import { barWords } from '~/speech/follow/sentenceLookup';
import type { SentenceSlider } from '~/speech/player/kit/useSentenceSlider';
import { useSpeech } from '~/speech/store/useSpeech';

const silence = { words: '', next: '' };

/** The sentence being spoken, or the one under a drag, and the sentence after it. */
export function useBarWords({ held }: SentenceSlider) {
  const now = useSpeech((state) => state.now);
  const timeline = useSpeechTimeline(now);
  return now?.live ? barWords(timeline, now.pos, now.sentence, held) : silence;
}
