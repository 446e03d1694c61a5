/*
 * Tests which sentence the highlight shows between a jump and the clock that confirms it. A small
 * component renders the hook's result, and a click on it jumps to sentence 3. The tests then tell
 * clocks and hold back the server's answer to set the order of events.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { publishTimeline } from '~/core/thread/spoken/publishedTimelines';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { render } from '~/shell/ui/render';
import { endSentenceDrag } from '~/speech/follow/sentenceDrag';
import { speech } from '~/speech/store/speech';
import { speechRecord } from '~/speech/store/testSpeech';
import { useShownSentence } from './sentences';

afterEach(() => void vi.restoreAllMocks());

const session = 'tides';
const now = speechRecord({ live: true, session });

function Reply({ clock }: { clock: SentenceTimeline }) {
  const { shown, jumpTo } = useShownSentence(session, clock);
  return (
    <button type="button" onClick={() => jumpTo(3)}>
      {shown}
    </button>
  );
}

/** The clock of a thread that has just told which sentence is read. The last one begins half a second after the one before. */
const clockAt = (sentence: number): SentenceTimeline => {
  const offsets = [0, 10, 20, 30, 30.5];
  const [elapsed = 0, uplinkS] = [offsets[sentence], 0.25];
  // The anchor is set back by the uplink time, which `hasArrived` adds again, so the clock counts
  // as told just now.
  const anchorMs = Date.now() - uplinkS * 1_000;
  return {
    sentences: ['a', 'b', 'c', 'd', 'e'],
    offsets,
    sentence,
    elapsed,
    delay: 0,
    paused: false,
    anchorMs,
    uplinkS,
  };
};

/** Shows the reply of a thread that has told a sentence. Returns a function that tells another one. */
async function show(sentence: number) {
  const redraw = await render(<Reply clock={clockAt(0)} />);
  const tell = async (next: number) => {
    const clock = clockAt(next);
    // The hook takes the spoken sentence from the published timeline and the clock from its
    // argument, so both must get the same one.
    publishTimeline(session, clock);
    await redraw(<Reply clock={clock} />);
  };
  await tell(sentence);
  return tell;
}

test.each(['tap', 'drag'])(
  'after a %s, the mark goes on with the voice, also if the thread was faster than the answer',
  async (how) => {
    let answer = (_: boolean) => {};
    const answered = new Promise<boolean>((resolve) => {
      answer = resolve;
    });
    vi.spyOn(speech, 'gotoSentence').mockReturnValue(answered);
    speech.state.set((state) => ({ ...state, now, nowAskedAt: 0 }));
    const tell = await show(0);
    const shown = page.getByRole('button');
    if (how === 'tap') await shown.click();
    else void endSentenceDrag(now, 30, () => answered);
    await expect.element(shown).toHaveTextContent('3');
    // The clock reaches the target before the answer. After a tap from 0 to 3 this already clears
    // the pending jump, and the late answer must not set it again.
    await tell(3);
    answer(true);
    await new Promise(requestAnimationFrame);
    speech.state.set((state) => ({ ...state, nowAskedAt: Date.now() + 1_000 }));
    // The wait is shorter than the six seconds after which a pending jump is dropped anyway, so a
    // mark stuck at 3 fails here.
    await expect.element(shown, { timeout: 3_000 }).toHaveTextContent('4');
  },
);

test.each([4, 2])(
  'after a tap on a sentence beside it, the mark stays there while the voice goes on from %d',
  async (from) => {
    // The promise never settles, so the jump stays unconfirmed and keeps the sentence it started
    // from.
    vi.spyOn(speech, 'gotoSentence').mockReturnValue(new Promise(() => {}));
    const tell = await show(from);
    const shown = page.getByRole('button');
    await expect.element(shown).toHaveTextContent(String(from));
    await shown.click();
    // Sentence 4 lies within the overshoot of target 3, but the voice could have come there by
    // itself from 4 or 2, so it doesn't prove the jump.
    await tell(4);
    await expect.element(shown).toHaveTextContent('3');
  },
);
