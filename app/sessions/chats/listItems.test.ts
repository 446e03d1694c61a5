import { beforeEach, expect, test } from 'vitest';
import type { SessionRow } from '~/core/model/sessionRow';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';

const now = 1_000;
const groups = { api: { group: 'Shop', name: 'API' }, web: { group: 'Shop', name: 'Web' } };

let lists: typeof import('./listItems');
let projects: typeof import('~/core/sessions/projectLists');

beforeEach(async () => {
  await startCore({});
  lists = await import('./listItems');
  projects = await import('~/core/sessions/projectLists');
});

const row = (session: string, fields: Partial<SessionRow> = {}): SessionRow => ({ session, title: session, ...fields });

/** A list on one line: rows by their id, headings with their count, groups in brackets. */
const line = (items: import('./listItems').ListItem[]) =>
  items
    .map((item) => {
      if (item.kind === 'row') return item.row.session;
      return item.kind === 'group' ? `[${item.name} ${item.count}]` : `${item.name}:${item.count}`;
    })
    .join(' ');

test('threads sort by last activity, and those on hold keep their position', () => {
  const rows = [
    row('old', { at: 10 }),
    row('quiet', { at: 990, quiet: { until: null, at: 20 } }),
    row('back', { at: 5, remind: { at: 500, held: 5 } }),
    row('live', { live: true, recap: { text: '', at: 1 } }),
    row('livelier', { live: true, recap: { text: '', at: 2 } }),
    row('asks', { live: true, quiet: { until: null, at: 1 } }),
    row('works', { live: true, at: 3, quiet: { until: null, at: 2 } }),
    row('pinned', { at: 1, pinned: true }),
  ];
  const states = { asks: 'approval', works: 'working', livelier: 'working' };
  const sorted = (sort: string, unread: string[] = []) => {
    const items = lists.sortThreads(rows, sort === 'recent' ? sort : 'smart', now, {});
    return line(
      lists.orderByState(items, sort, states, new Set(rows.filter(({ session }) => unread.includes(session))), now),
    );
  };
  expect(sorted('recent')).toBe('livelier live back quiet old works asks pinned');
  expect(sorted('smart')).toBe('asks livelier pinned live back quiet old works');
  expect(sorted('needs', ['old'])).toBe('old asks pinned livelier live back quiet works');
});

test('projects of a group stay together, and threads without a project come last', () => {
  const rows = [
    row('loose', { at: 9 }),
    row('api', { at: 8, project: 'api' }),
    row('alone', { at: 7, project: 'alone' }),
    row('web', { at: 6, project: 'web' }),
    row('top', { at: 5, project: 'web', top: 3 }),
    row('moved', { at: 4, project: 'api' }),
    row('room', { at: 3, harness: 'matrix', project: 'api' }),
  ];
  const threads = rows.slice(0, -1);
  const items = lists.sortThreads(threads, 'project', now, groups);
  expect(line(items)).toBe('[Shop 4] api:2 api moved web:2 web top alone:1 alone Other:1 loose');
  expect(line(lists.floatTopRows(items))).toBe('[Shop 4] api:2 api moved web:2 top web alone:1 alone Other:1 loose');
  expect(line(lists.hideClosedGroups(items, new Set(['group:Shop', 'Other'])))).toBe('[Shop 4] alone:1 alone Other:1');
  expect(line(lists.hideClosedGroups(items, new Set(['web'])))).toBe(
    '[Shop 4] api:2 api moved web:2 alone:1 alone Other:1 loose',
  );
  const chats = lists.sortChats(rows, 'project', ({ title }) => title, 'People', now);
  expect(line(chats)).toBe('api:2 api moved alone:1 alone web:2 web top Other:1 loose People:1 room');
  expect(projects.projectTallies(rows, now).map(({ name }) => name)).toEqual(['api', 'alone', 'web', 'Other']);
});

test('a new chat starts in a known root that the project uses', () => {
  const used = (...folders: string[]) => folders.map((cwd, at) => row(String(at), { cwd, project: 'p' }));
  const roots = [
    { name: 'p', path: '/named' },
    { name: 'x', path: '/root' },
  ];
  const folder = (rows: SessionRow[]) => projects.projectFolderFor(rows, roots, 'p');
  expect(folder(used('/tmp', '/tmp', '/root'))).toBe('/root');
  expect(folder(used('/once', '/tmp', '/tmp'))).toBe('/tmp');
  expect(folder([])).toBe('/named');
  expect(projects.projectFolderFor(used('/tmp'), roots, 'Other')).toBeUndefined();
});

test('a person’s row keeps its name when another of their chats becomes the newest', async () => {
  const { groupByPerson } = await import('./people');
  const keyWhen = (signalAt: number) => {
    const contact = { id: 'noor', name: 'Noor' };
    const { people } = groupByPerson([row('signal', { contact, at: signalAt }), row('sms', { contact, at: 5 })]);
    return [...people].map(([newest, { key }]) => [newest, key]);
  };
  expect([keyWhen(1), keyWhen(9)]).toEqual([[['sms', 'signal']], [['signal', 'signal']]]);
});

test('two servers that number their contacts alike have different people', async () => {
  await startCore(pairedWithBoth());
  const { setThreadServer } = await import('~/core/net/routing/threadServers');
  const { groupByPerson } = await import('./people');
  setThreadServer('bob', other);
  const rows = [row('ann', { contact: { id: 7, name: 'Ann' } }), row('bob', { contact: { id: 7, name: 'Bob' } })];
  expect(groupByPerson(rows)).toEqual({ rows, people: new Map() });
});
