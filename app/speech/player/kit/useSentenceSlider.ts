import { useSentenceMarks, useSpeechTimeline } from '~/speech/follow/publishedTimelines';
import { cancelSentenceDrag, dragSentence, endSentenceDrag, useSentenceDrag } from '~/speech/follow/sentenceDrag';
import { barWords } from '~/speech/follow/sentenceLookup';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';

/** The seek state of the reply being read. A drag snaps to sentences and holds its place until the server is there. */
export function useSentenceSlider() {
  const now = useSpeech((state) => state.now);
  const { gotoSentence } = useSpeechActions();
  const drag = useSentenceDrag();
  const marks = useSentenceMarks(now);
  const held = now?.live && drag && (drag.session ?? '') === now.session ? drag : null;
  return {
    held,
    marks,
    pos: held?.pos ?? now?.pos ?? null,
    move: (pos: number) => dragSentence(now, pos),
    end: (pos: number) => endSentenceDrag(now, pos, (sentence) => gotoSentence(now?.session ?? '', sentence)),
    cancel: cancelSentenceDrag,
  };
}

const silence = { words: '', next: '' };

/** The sentence being spoken, or the one under a drag, and the sentence after it. */
export function useBarWords({ held }: ReturnType<typeof useSentenceSlider>) {
  const now = useSpeech((state) => state.now);
  const timeline = useSpeechTimeline(now);
  return now?.live ? barWords(timeline, now.pos, now.sentence, held) : silence;
}
