/*
 * Checks default agents, model patterns and project names for new chats.
 */
import { expect, test } from 'vitest';
import { agentForFolder, isProjectName, matchesTrustedModel } from './newChat';

// '/work/app' beats '/work/' as the longer match, and the slash added to both sides keeps
// '/work/application' out of '/work/app'.
test.each([
  ['/work/app/src', 'pi'],
  ['/work/app/', 'pi'],
  ['/work/application', 'codex'],
  ['/workshop', 'claude'],
  ['', 'claude'],
])('the default agent in %j is %s', (folder, agent) => {
  expect(agentForFolder({ effective: 'claude', folders: { '/work/': 'codex', '/work/app': 'pi' } }, folder)).toBe(
    agent,
  );
});

// Dots and brackets are literal, and a pattern must cover the whole id.
test.each([
  ['opus-4.1', 'opus*', true],
  ['opus-4', 'opus-?', true],
  ['my-opus', 'opus*', false],
  ['v4x1', 'v4.1', false],
  ['a[1]', 'a[1]', true],
  ['', '*', false],
])('the model %j matches %j: %s', (model, pattern, matches) => {
  expect(matchesTrustedModel(model, [pattern])).toBe(matches);
});

test('a project name is a plain folder name', () => {
  // Lengths 64 and 65 straddle `maxProjectNameLength`.
  const valid = ['tides', '2.x_y-z', 'a'.repeat(64)];
  const invalid = ['', '.hidden', '-flag', 'a/b', 'tides.git', 'über', 'a'.repeat(65)];
  expect([...valid, ...invalid].filter(isProjectName)).toEqual(valid);
});
