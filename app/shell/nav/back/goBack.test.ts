/*
 * Checks parentRoute for home, threads, grouped settings pages and unknown sections.
 */
import { expect, test } from 'vitest';
import { parentRoute } from './goBack';

// The constructor row needs the group lookup to ignore inherited object members, as a Map does.
test.each([
  ['/', undefined],
  ['', undefined],
  ['/t/abc', '/'],
  ['/t/a%2Fb/agents/x', '/t/a%2Fb'],
  ['/t/abc/agents/x/y', '/'],
  ['/organiser/note', '/organiser'],
  ['/settings', '/'],
  ['/settings/voice/', '/settings/speech'],
  ['/settings/speech', '/settings'],
  ['/settings/models-view', '/settings'],
  ['/settings/constructor', '/settings'],
  ['/people/7', '/people'],
  ['/people', '/'],
  ['/trip/token', '/'],
])('above %s lies %s', (path, parent) => {
  expect(parentRoute(path)).toBe(parent);
});
