/*
 * Runs the seek line and the step key in a browser against a real `MusicPlayer`, whose
 * `fetchState` and `sendAction` are replaced by local functions. Each test starts the player
 * before it renders and stops it at the end.
 */
import { useRef } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SeekLine } from '~/shell/gestures/seek/SeekLine';
import { pressOn } from '~/shell/gestures/testPointer';
import { render } from '~/shell/ui/render';
import { InSpeechProvider } from '~/speech/store/SpeechProvider';
import { TrackStepKey, useSeek } from './controls';
import { MusicPlayer, PlayerContext } from './MusicPlayer';
import { musicState } from './testMusic';

/** One pixel for each second. */
function Bar() {
  // The bar is 200 px wide and the test song lasts 3:20, which is 200 s.
  const surface = useRef<HTMLDivElement>(null);
  return (
    <div ref={surface} style={{ width: 200 }}>
      <SeekLine surface={surface} {...useSeek().seek} />
    </div>
  );
}

test('a seek line counts in seconds, and of quick presses the last position is reached', async () => {
  const fetchState = async () => musicState({ paused: true });
  const sendAction = vi.fn(async (_action: string, { to }: { to?: number }) => {
    // The delay keeps a seek under way while further key presses arrive.
    await new Promise((resolve) => setTimeout(resolve, 100));
    return { ...musicState({ paused: true, pos_ms: Number(to) * 1_000 }), device: '' };
  });
  const player = new MusicPlayer({ fetchState, sendAction });
  const stop = player.start();
  await render(
    <PlayerContext value={player}>
      <Bar />
    </PlayerContext>,
  );
  const line = page.getByRole('slider');
  await expect.element(line).toHaveAttribute('aria-valuetext', '0:10 / 3:20');

  // The expected 75 s lies 25 px left of the bar's middle, which stands for 100 s.
  const finger = pressOn(line.element()).to(-25, 0);
  await expect.element(line).toHaveAttribute('aria-valuetext', '1:15 / 3:20');
  finger.lift();
  await expect.poll(() => sendAction.mock.calls).toEqual([['seek', { to: 75 }]]);
  // The first seek must be answered before the keyboard part, so that its steps count from 75 s.
  await expect.poll(() => player.pending.get()).toBe('');

  line.element().focus();
  // Holds the key for five presses: 10 s each, from 75 to 125.
  await userEvent.keyboard('{ArrowRight>5/}');
  await expect.element(line).toHaveAttribute('aria-valuetext', '2:05 / 3:20');
  // Looks at the last call alone, since how many seeks go out in between is not the point.
  await expect.poll(() => sendAction.mock.lastCall).toEqual(['seek', { to: 125 }]);
  stop();
});

test('Next rests for a second after its answer, and then skips another song, though the player still names the first', async () => {
  // Each answer is this same state, so the song never changes and can't be what enables the key
  // again.
  const state = { ...musicState(), awaits: ['["next",{}]'] };
  const sendAction = vi.fn(async () => state);
  const player = new MusicPlayer({ fetchState: async () => state, sendAction });
  const stop = player.start();
  await render(
    <InSpeechProvider value>
      <PlayerContext value={player}>
        <TrackStepKey to="next" />
      </PlayerContext>
    </InSpeechProvider>,
  );
  const next = page.getByRole('button');
  await expect.element(next).toBeEnabled();
  await next.click();
  // `force` skips the wait for an enabled key, so this click lands during the rest and must send
  // nothing.
  await next.click({ force: true });
  expect(sendAction).toHaveBeenCalledOnce();
  // Without `force` the click waits until the key is enabled again, so no explicit pause is
  // needed.
  await next.click();
  expect(sendAction).toHaveBeenCalledTimes(2);
  stop();
});
