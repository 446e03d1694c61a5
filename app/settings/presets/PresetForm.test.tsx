/*
 * Checks the preset form through what a user types: which names it lets through, and that unsaved
 * words outlast a change of the server's address. The page is paired with a made-up server first,
 * and `save` records what the form would send.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { NewChatChoices } from '~/core/api/settings/presets';
import { applyServerMoved } from '~/core/net/routing/moved';
import { pairPage } from '~/core/pairing/testPairing';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { PresetForm } from './PresetForm';
import { blankPreset } from './presetRules';

test('the name of another preset is refused, but not one that differs in its capitals', async () => {
  pairPage({ base: 'https://a.test' });
  const save = vi.fn();
  // The form draws its choices from these two lists; with both empty it shows no row for a persona
  // or a role.
  const choices = { personas: [], roles: [] } as unknown as NewChatChoices;
  const presets = [{ ...blankPreset, name: 'Review' }];
  const form = { initial: blankPreset, choices, busy: false, presets, onSave: save, onClose: () => {} };
  await render(<PresetForm server="https://a.test" {...form} />);
  const name = page.getByLabelText('Name', { exact: true });
  // The space at the end is trimmed before the names are compared, so this is still 'Review'.
  await name.fill('Review ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('That name is already used.')).toBeVisible();
  expect(save).not.toHaveBeenCalled();
  // Names are compared with their capitals, so 'review' is free.
  await name.fill('review');
  await userEvent.keyboard('{Enter}');
  expect(save).toHaveBeenCalledOnce();
});

test('what is being written stays whole while its server moves, twice', async () => {
  wireCore();
  const [first, second, third] = ['https://a.test', 'https://b.test', 'https://c.test'] as const;
  pairPage({ base: first });
  const save = vi.fn();
  const choices = { personas: [], roles: [] } as unknown as NewChatChoices;
  const preset = { ...blankPreset, name: 'Review', prompt: 'Look at it.' };
  const form = { initial: preset, choices, busy: false, presets: [preset], onSave: save, onClose: () => {} };
  await render(<PresetForm server={first} {...form} />);
  await page.getByLabelText('Opening words').fill('Look');
  for (const [from, to] of [
    [first, second],
    [second, third],
  ] as const) {
    // The draft is kept under its server, so the move must take it along. The second round starts
    // from a draft that has moved already.
    expect(await applyServerMoved(from, to)).toBe(to);
    // Types into whatever has the focus, so the words arrive only if the box kept its focus and
    // cursor through the move.
    await userEvent.keyboard(' twice');
  }
  await page.getByRole('button', { name: 'Save' }).click();
  // The whole preset goes out, not just the changed field, and its own unchanged name is not
  // refused.
  expect(save).toHaveBeenCalledWith({ ...preset, prompt: 'Look twice twice' });
});
