/*
 * Checks which badge and key a folder’s state leads to, how several folders read in one line, and
 * how an added folder is named. The texts come from the real `translate`, so a change of wording
 * there can fail these tests.
 */
import { expect, test } from 'vitest';
import type { ProjectRoot } from '~/core/api/settings/presets';
import { type Translate, translate } from '~/i18n/runtime';
import { addedText, folderProblem, foldersSummary } from './projectFolderRules';

const t = translate as Translate;
/**
 * The label differs from the path by its `~`, so a result shows which of them was used.
 */
const folder = (path: string, state: Partial<ProjectRoot> = {}): ProjectRoot => ({
  path,
  label: `~${path}`,
  default: false,
  missing: false,
  unmounted: undefined,
  ...state,
});

// Each row holds the state, the number of folders, and the ends of the expected text keys.
test.each([
  ['there', {}, 2, undefined, undefined],
  ['on a drive that is back', { unmounted: true }, 2, undefined, undefined],
  ['on a missing drive', { missing: true, unmounted: true, default: true }, 1, 'unmounted', undefined],
  ['the only one, and never made', { missing: true, default: true }, 1, 'notYet', 'create'],
  ['the default of several, and gone', { missing: true, default: true }, 2, 'missing', 'recreate'],
  ['the only one, and gone', { missing: true }, 1, 'missing', 'recreate'],
])('a folder that is %s', (_, state, count, badge, make) => {
  // `undefined` stays `undefined`, to match a folder without a problem or without a key.
  const key = (name?: string) => name && `projectRoots.${name}`;
  const problem = folderProblem(folder('/a', state), count);
  expect([problem?.badge, problem?.make]).toEqual([key(badge), key(make)]);
});

test('the summary names each path with what holds of it', () => {
  const folders = [folder('/a', { default: true }), folder('/b', { missing: true }), folder('/c')];
  expect(foldersSummary(t, folders)).toBe('/a (default), /b (missing), /c');
});

// `/a` is there before in each row, so only a last root of `/b` counts as new.
test.each([
  ['as the server labels it', [folder('/a'), folder('/b')], [], 'Added ~/b.'],
  ['with what was made', [folder('/a'), folder('/b')], ['/x', '/x/b'], 'Made /x, /x/b and added ~/b.'],
  ['as it was typed, if it was on the list', [folder('/a')], [], 'Added b.'],
])('an added folder is named %s', (_, roots, made, text) => {
  expect(addedText(t, 'b', [folder('/a')], { roots, made })).toBe(text);
});
