/*
 * Mounts the hook in a tiny component and records the skew after each effect. Records put into the
 * speech store stand for polls, and the list of recorded values shows how often the component was
 * really drawn again.
 */
import { useEffect } from 'react';
import { expect, test, vi } from 'vitest';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { render } from '~/lib/testing/render';
import { speech } from '~/speech/store/speech';
import { speechRecord } from '~/speech/store/testSpeech';
import { useElapsedSkew } from './useElapsedSkew';

const drawn = vi.fn();

function Skew({ timeline }: { timeline: SentenceTimeline }) {
  const { skew } = useElapsedSkew('a', timeline, () => {});
  useEffect(() => void drawn(skew));
  return null;
}

test('a poll redraws the page only when it changes the skew, and another reply starts without one', async () => {
  const poll = (nowAskedAt: number, pos: number) =>
    speech.state.set((state) => ({ ...state, nowAskedAt, now: speechRecord({ live: true, session: 'a', pos }) }));
  const first = { sentences: ['One.'], offsets: [], sentence: null, elapsed: 0, delay: 0, paused: false, anchorMs: 0 };
  const draw = await render(<Skew timeline={first} />);
  // The local clock stands at 3 s and the player at 1 s, so the sample is 2; less the margin of
  // 0.1 this gives 1.9.
  poll(3_000, 1);
  await expect.poll(() => drawn.mock.lastCall).toEqual([1.9]);
  poll(4_000, 2);
  await new Promise(requestAnimationFrame);
  await draw(<Skew timeline={{ ...first, sentences: ['Two.'] }} />);
  expect(drawn.mock.calls.flat()).toEqual([0, 1.9, 0]);
});
