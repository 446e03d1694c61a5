/*
 * Checks in a rendered page that a replaced `PlayerKey` ignores clicks at first and accepts them
 * later.
 */
import { expect, test, vi } from 'vitest';
import { render } from '~/shell/ui/render';
import { InSpeechProvider } from '~/speech/store/SpeechProvider';
import { PlayerKey } from './PlayerKey';

test('a key that has just taken the place of another does nothing', async () => {
  const dislike = vi.fn();
  // The label is also the React key, so a new label remounts the button.
  const shown = (label: string, onClick: () => void) => (
    <InSpeechProvider value>
      <PlayerKey key={label} label={label} onClick={onClick} />
    </InSpeechProvider>
  );
  const draw = await render(shown('Back a sentence', () => {}));
  await draw(shown('Dislike', dislike));
  const press = () => document.querySelector('button')?.click();
  press();
  expect(dislike).not.toHaveBeenCalled();
  // `press()` returns undefined, so each poll clicks, then reads the count.
  await expect.poll(() => press() ?? dislike.mock.calls.length, { timeout: 3_000 }).toBe(1);
});
