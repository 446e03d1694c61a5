/*
 * Checks in a browser that the speech chip appears only for a chosen level that differs from the
 * usual one.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fetchSpeechDefault } from '~/core/api/speech/speechSettings';
import { pairPage } from '~/core/pairing/testPairing';
import { render } from '~/shell/ui/render';
import { SpeechDefaultChip } from './SpeechDefaultChip';

// Spying keeps the module's real functions, so only the one mocked below is replaced.
vi.mock('~/core/api/speech/speechSettings', { spy: true });

// Each row holds the level, whether it was chosen, and the chip's text, where undefined means no
// chip.
test.each([
  ['pocket', true, undefined],
  ['quiet', false, undefined],
  ['quiet', true, 'Quiet'],
])('the read-aloud level %s, chosen: %s', async (level, set, shown) => {
  // Clears the calls of the row before, or the count below would pass 1.
  vi.mocked(fetchSpeechDefault).mockClear().mockResolvedValue({ level, set });
  pairPage({ base: `https://${level}-${set}.test` });
  await render(
    <MemoryRouter>
      <SpeechDefaultChip />
    </MemoryRouter>,
  );
  await expect.poll(() => vi.mocked(fetchSpeechDefault).mock.calls.length).toBe(1);
  const chip = page.getByTestId('speech-default-chip');
  await expect.poll(() => chip.query()?.textContent).toBe(shown);
  if (shown) await expect.element(chip).toHaveAccessibleName('Default speech priority: Quiet. Tap to change');
});
