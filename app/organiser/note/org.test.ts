/*
 * Covers the rules by which task states, planning stamps, inline markup and list items are read.
 * The configuration half builds a setup as a server would answer it and asks what may be marked
 * done and with which state. The rest runs the patterns and parsers on single lines or short
 * entries.
 */
import { expect, test } from 'vitest';
import { canMarkDone, defaultOrgConfig, doneStateFor, setOrgConfig } from './orgConfig';
import { orgInlinePattern, orgListItemPattern, parsePlanning, planningLine } from './orgText';

test('a file’s own states count everywhere, and a setup without states gives the defaults', () => {
  const views = [
    { kind: 'file', path: 'boat.org', name: '', label: '', states: { open: ['OPEN'], done: ['FINISHED', 'DROPPED'] } },
  ];
  const setup = { profile: null, capture_file: '', refile_targets: [], capture_kinds: [], views };
  // Without states the shared default object itself comes back, hence the identity check.
  expect(setOrgConfig('', setup)).toBe(defaultOrgConfig);

  const config = setOrgConfig('', { ...setup, states: { open: ['TODO'], done: ['GONE', 'DONE'] } });
  const items = [
    { state: 'OPEN', path: 'boat.org' },
    { state: 'TODO', path: 'inbox.org' },
    { state: 'DROPPED', path: 'inbox.org' },
    { state: 'TODO', path: 'foreign.org' },
    { state: '', path: 'boat.org' },
  ];
  // DROPPED is declared by boat.org alone, yet it counts as done in inbox.org. The empty capture
  // file falls back to inbox.org, which makes that editable, while foreign.org is in neither
  // place.
  expect(items.map((item) => canMarkDone(config, item))).toEqual([true, true, false, false, false]);
  // DONE wins even when it is not listed first, as in inbox.org; boat.org has no DONE, so its
  // first done state is taken.
  expect(['boat.org', 'inbox.org'].map((path) => doneStateFor(config, path))).toEqual(['FINISHED', 'DONE']);
});

test('planning stamps are read from the line under the heading', () => {
  const entry = '* Paint\n  CLOSED: [2025-03-05 Wed] SCHEDULED: <2025-03-04  Tue 9:05>\nDEADLINE: <2025-04-01>';
  // Only `time` is padded to 09:05; `shown` keeps 9:05 and just collapses the double space. The
  // DEADLINE is one line too low to count.
  expect(parsePlanning(planningLine(entry))).toEqual([
    { kind: 'CLOSED', date: '2025-03-05', time: '', shown: 'CLOSED: 2025-03-05 Wed' },
    { kind: 'SCHEDULED', date: '2025-03-04', time: '09:05', shown: 'SCHEDULED: 2025-03-04 Tue 9:05' },
  ]);
  expect(planningLine('* Paint\nText\nDEADLINE: <2025-04-01>')).toBe('');
});

test.each([
  ['a*b*c and * not this *', []],
  ['(=code=), *a* *two words*.', ['code', 'a', 'two words']],
  ['[[id:1][Boat]] /and/ [[https://a.test/b/]]', ['id:1', 'and', 'https://a.test/b/']],
  ['Backups are in /srv/backup/, *and/or* =A=b=', ['and/or', 'A=b']],
  ['/see [[https://a.test/b/][it]]/ **now**', ['see [[https://a.test/b/][it]]', '*now*']],
])('the markup of "%s" is %j', (line, found) => {
  expect([...line.matchAll(orgInlinePattern)].map(({ groups }) => groups?.run ?? groups?.target)).toEqual(found);
});

test('a list item may have a number and a check box', () => {
  const groups = orgListItemPattern.exec('  3) [X] done thing')?.groups;
  expect({ ...groups }).toEqual({ indent: '  ', bullet: '3)', check: 'X', text: 'done thing' });
});
