/*
 * Renders two settings forms in a browser and checks what the user gets to see of them. Before
 * each test both calls that save are set to fail with one error, which the first test follows
 * until an alert is in view. The second test saves nothing and looks only at the switches that are
 * offered.
 */
import type { ContextType } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { savePersonalSettings } from '~/core/api/settings/settings';
import { fetchSttSettings, saveSttSettings } from '~/core/api/speech/speechSettings';
import { useFeature } from '~/core/net/features/featureHooks';
import { PersonalSettingsForm } from '~/settings/media/PersonalSettingsForm';
import { Microphone } from '~/settings/speech/Microphone';
import { render } from '~/shell/ui/render';
import { SettingsContext } from './settingsData';

// With `spy` the modules keep their real code; only the functions that `beforeEach` gives a result
// are replaced.
vi.mock('~/core/api/settings/settings', { spy: true });
vi.mock('~/core/api/speech/speechSettings', { spy: true });
vi.mock('~/core/net/features/featureHooks', { spy: true });

const town = { id: 'town', label: 'Town', kind: 'text' };
/**
 * Holds only a part of the context. The cast hides from the compiler what is absent, so a form
 * that starts to read another field fails only when the test runs. The setter of the edits does
 * nothing, so the town is “Hull” from the start.
 */
const settings = {
  current: 'https://home.test',
  personal: { data: { groups: [{ id: 'place', label: 'Place', available: true, fields: [town] }], sources: [] } },
  // Each answer counts as the newest, so no refusal is dropped as overtaken.
  personalOrder: () => () => true,
  personalEdits: [{ town: 'Hull' }, () => {}],
  allChoices: [false, () => {}],
} as unknown as ContextType<typeof SettingsContext>;

beforeEach(() => {
  const refusal = new Error('Not allowed.');
  vi.mocked(useFeature).mockReturnValue(true);
  vi.mocked(fetchSttSettings).mockResolvedValue({
    choices: [{ name: 'quill', label: 'Quill', model: '', has_key: false }],
    chosen: 'quill',
    provider: '',
    model: '',
  });
  vi.mocked(saveSttSettings).mockRejectedValue(refusal);
  vi.mocked(savePersonalSettings).mockRejectedValue(refusal);
});

test.each([
  ['About you', PersonalSettingsForm, 'Town'],
  ['the key of the dictation service', Microphone, 'API key for Quill'],
])('why %s was refused comes into view above the keyboard', async (_, Form, label) => {
  // A low window stands in for a screen with the keyboard open. The full height comes back even if
  // the test fails.
  await page.viewport(390, 420);
  onTestFinished(() => page.viewport(390, 844));
  await render(
    <SettingsContext value={settings}>
      <div style={{ height: 300 }} />
      <Form />
      <div style={{ height: 900 }} />
    </SettingsContext>,
  );
  const box = page.getByLabelText(label);
  await box.fill('Hull');
  // With the box at the lower edge, whatever appears below it is out of view until something
  // scrolls.
  box.element().scrollIntoView({ block: 'end' });
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toBeInViewport({ ratio: 0.9 });
});

test('a browser, which can’t block offensive words, doesn’t offer it', async () => {
  await render(
    <SettingsContext value={settings}>
      <Microphone />
    </SettingsContext>,
  );
  // Waits until the form has drawn its switches, since an empty page would pass the next check
  // too.
  await expect.element(page.getByRole('switch').first()).toBeVisible();
  expect(page.getByRole('switch', { name: 'Block offensive words' }).query()).toBeNull();
});
