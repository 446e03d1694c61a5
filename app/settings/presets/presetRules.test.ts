/*
 * Changes `model` here and `prompt` elsewhere and expects both to survive; with no other version
 * left, the edited preset must come back whole.
 */
import { expect, test } from 'vitest';
import { blankPreset, presetEdit } from './presetRules';

test('of an edited preset only the changed fields replace what another device has written', () => {
  const old = { ...blankPreset, name: 'Review', prompt: 'Look.' };
  const theirs = { ...old, prompt: 'Look twice.' };
  const edited = { ...old, model: 'opus' };
  expect(presetEdit(old, edited)(theirs)).toEqual({ ...theirs, model: 'opus' });
  expect(presetEdit(old, edited)(undefined)).toEqual(edited);
});
