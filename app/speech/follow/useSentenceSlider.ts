import {
  loadTimeline,
  useSentenceMarks,
  useSpeechTimeline,
  useSpokenSentence,
} from '~/core/thread/spoken/publishedTimelines';
import { barWords, sentenceStarts } from '~/core/thread/spoken/sentenceTimeline';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { cancelSentenceDrag, dragSentence, endSentenceDrag, useSentenceDrag } from './sentenceDrag';

/** The seek state of the reply being read. A drag snaps to sentences and holds its place until the server is there. */
export function useSentenceSlider() {
  const now = useSpeech((state) => state.now);
  const { ctl, gotoSentence } = useSpeechActions();
  const drag = useSentenceDrag();
  const marks = useSentenceMarks(now);
  const held = now?.live ? drag : null;
  const pos = held?.pos ?? now?.pos ?? null;

  return {
    held,
    pos,
    marks,
    snap: true,
    loadMarks: async () => {
      const timeline = await loadTimeline(now);
      return timeline ? sentenceStarts(timeline) : [];
    },
    onMove: (to: number) => dragSentence(now, to),
    onEnd: (to: number) => {
      const isLast = pos !== null && pos >= (marks.at(-1) ?? Number.POSITIVE_INFINITY);
      // The sentence nearest to the reply's end is the one being read, which would begin again.
      const isEnd = isLast && now?.dur && to >= now.dur;
      void endSentenceDrag(now, to, async (sentence) =>
        isEnd ? (await ctl('jump-end')) !== null : gotoSentence(now?.session ?? '', sentence),
      );
    },
    onCancel: cancelSentenceDrag,
  };
}

const silence = { words: '', next: '' };

/** The sentence being spoken, or the one under a drag, and the sentence after it. */
export function useBarWords({ held }: ReturnType<typeof useSentenceSlider>) {
  const now = useSpeech((state) => state.now);
  const timeline = useSpeechTimeline(now);
  const spoken = useSpokenSentence(now?.session ?? '');
  if (!now?.live) return silence;
  // What an open conversation marks; else the server's own word, which is a moment old.
  const words = timeline?.sentences[spoken] ?? now.sentence;
  return barWords(timeline, timeline?.offsets[spoken] ?? now.pos, words, held);
}
