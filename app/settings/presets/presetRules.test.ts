import { expect, test } from 'vitest';
import { blankPreset, editedPreset, withPreset } from './presetRules';

const preset = (name: string, model = '') => ({ ...blankPreset, name, model });

test.each([
  ['a', 'c', ['c new', 'b']],
  ['a', 'b', ['b new']],
  ['b', 'b', ['a', 'b new']],
  ['', 'c', ['a', 'b', 'c new']],
  ['', 'a', ['b', 'a new']],
])('“%s” saved as “%s” leaves %j', (oldName, name, left) => {
  const presets = withPreset([preset('a'), preset('b')], oldName, preset(name, ' new'));
  expect(presets.map((one) => one.name + one.model)).toEqual(left);
});

test('of an edited preset only the changed fields replace what another device has written', () => {
  const old = { ...blankPreset, name: 'Review', prompt: 'Look.' };
  const theirs = { ...old, prompt: 'Look twice.' };
  const edited = { ...old, model: 'opus' };
  expect(editedPreset(old, edited, [theirs])).toEqual({ ...theirs, model: 'opus' });
  expect(editedPreset(old, edited, [])).toEqual(edited);
});
