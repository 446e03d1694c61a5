/*
 * Checks the rules behind mirroring without rendering anything. The first table covers what a
 * device reports about its own address, the second where a record leads a device that is somewhere
 * else. The last two tests feed sequences of records, because the outcome there depends on what
 * came before: a view already applied, or a stage the user has left.
 */
import { expect, test } from 'vitest';
import type { FollowState, StageRecord } from '~/core/api/devices/stage';
import { createMirror } from './mirror';
import { stageOf, withRecord } from './useStage';
import { viewOfPath } from './viewOfPath';

// Each row gives path, query and expected view, where `undefined` means that nothing is reported.
// A `server` parameter is missing from every expected path; naming another server, it rules out
// the document but not the thread. The last row cuts a path of 311 characters to 300 and loses the
// query.
test.each([
  ['/settings/voice', '', undefined],
  ['/welcome-note', '', undefined],
  ['/new', '?cwd=a', undefined],
  ['/news', '', { view: 'page', path: '/news' }],
  ['/chats', '?space=a', { view: 'list', path: '/chats?space=a' }],
  ['/t/a%20b/agents/1', '?at=2', { view: 'thread', session: 'a b', path: '/t/a%20b/agents/1?at=2' }],
  ['/t/%zz', '', undefined],
  ['/t/a', '?server=https%3A%2F%2Fother.test&at=2', { view: 'thread', session: 'a', path: '/t/a?at=2' }],
  ['/doc', '?path=a%20b.md&server=https%3A%2F%2Fhome.test', { view: 'page', path: '/doc?path=a%20b.md' }],
  [
    '/organiser/note',
    '?path=a&at=2&title=Call%20Mum&state=TODO',
    { view: 'page', path: '/organiser/note?path=a&at=2' },
  ],
  ['/doc', '?path=secret.md&server=https%3A%2F%2Fother.test', undefined],
  [`/${'a'.repeat(310)}`, '?b', { view: 'page', path: `/${'a'.repeat(299)}` }],
])('%s%s is reported to other devices as the right view', (path, query, view) => {
  expect(viewOfPath(path, query, 'https://home.test')).toEqual(view);
});

const record = (fields: Partial<FollowState>): FollowState => ({
  phone: 'p',
  name: 'Phone',
  view: '',
  session: '',
  path: '',
  title: '',
  stage: undefined,
  ...fields,
});

// Each row gives a label, the record's fields, the current address and the expected target, where
// `undefined` means staying put. An open thread is compared by path alone, so `?at=3` does not
// matter, while a page must match with its query.
test.each<[string, Partial<FollowState>, string, string | undefined]>([
  ['an older server names only the thread', { session: 'a/b' }, '/docs', '/t/a%2Fb'],
  ['the thread is open, further down', { view: 'thread', session: 'a' }, '/t/a?at=3', undefined],
  ['any list will do', { view: 'list' }, '/threads', undefined],
  ['a list', { view: 'list' }, '/docs', '/chats'],
  ['this very list', { view: 'list', path: '/messages' }, '/threads', '/messages'],
  ['a path that is no list', { view: 'list', path: '/docs' }, '/files', '/chats'],
  ['a page', { view: 'page', path: '/doc?path=a' }, '/docs', '/doc?path=a'],
  ['a page that is here', { view: 'page', path: '/doc?path=a' }, '/doc?path=a', undefined],
  ['a page without a path', { view: 'page' }, '/docs', undefined],
  ['a path out of the app', { view: 'page', path: '//evil.test' }, '/docs', undefined],
  ['a place of its own', { view: 'page', path: '/settings/voice' }, '/docs', undefined],
])('mirroring: %s', (_, fields, here, to) => {
  // Splits before the question mark and keeps it: `/doc?path=a` becomes `/doc` and `?path=a`.
  // Without a query the default applies.
  const [path = '', query = ''] = here.split(/(?=\?)/);
  expect(createMirror().apply(record(fields), { path, query }, false).move?.to).toBe(to);
});

test('the same view navigates only once, and the stage takes priority', () => {
  const mirror = createMirror();
  const docs = { path: '/docs', query: '' };
  const garden = record({ session: 'a', title: 'Garden' });
  // On the stage the device is taken on, but the view is not marked as applied. That is why the
  // next call, off the stage, still navigates.
  expect(mirror.apply(garden, docs, true)).toEqual({ started: 'Phone' });
  expect(mirror.apply(garden, docs, false)).toEqual({ move: { to: '/t/a', title: 'Garden' } });
  expect(mirror.apply(garden, docs, false)).toEqual({});
  // Forgets the applied view and replays the last record, so the same thread is opened again.
  expect(mirror.applyAgain(docs).move?.to).toBe('/t/a');
  // An empty `phone` ends the mirroring, so the same device counts as newly started afterwards.
  mirror.apply(record({ phone: '' }), docs, false);
  expect(mirror.device.get()).toBeNull();
  expect(mirror.apply(garden, docs, false).started).toBe('Phone');
});

test('a stage that the user has left stays closed until there is something new', () => {
  const off: StageRecord = { mode: 'off', auto: false, live: false, by: '', by_name: '', at: undefined };
  const stage = (mode: string, fields: Partial<StageRecord> = {}): StageRecord => ({ ...off, mode, ...fields });
  /** The stage after each record, when the user leaves the first one that shows. */
  const afterLeaving = (first: StageRecord, ...next: StageRecord[]) => {
    let held = { record: first, left: true } as Parameters<typeof stageOf>[0];
    return next.map((record) => {
      // Each state is the input for the next record, so the fact that the user left carries over
      // until a record clears it.
      held = withRecord(held, record);
      return stageOf(held);
    });
  };
  const sent = (at: number, live = false) => stage('on', { at, live });
  // Going live with the same `at` of 1 is nothing new and stays closed; an `at` of 2 opens the
  // stage.
  expect(afterLeaving(sent(1), sent(1, true), sent(2))).toEqual(['none', 'stage']);
  // An `off` in between clears the leaving, so even the same `at` shows again.
  expect(afterLeaving(sent(1), off, sent(1))).toEqual(['none', 'stage']);
  const auto = (live: boolean) => stage('auto', { live });
  // The end of what the user left brings no dark screen. The next start opens the stage, and only
  // its end turns the screen dark.
  expect(afterLeaving(auto(true), auto(false), auto(true), auto(false))).toEqual(['none', 'stage', 'dark']);
});
