/*
 * Checks how rows become the lines of each list, and how views are stored, repaired and moved to
 * another server. The first tests pass views and states in by hand, so they depend on no stored
 * change. The later ones write to the stores of `listSettings`, which live as long as the module,
 * so what one test leaves there is what the next one starts from.
 */
import * as v from 'valibot';
import { describe, expect, test, vi } from 'vitest';
import type { SessionRow } from '~/core/model/sessionRow';
import { moveStoredAddresses } from '~/core/net/routing/storedAddresses';
import type { StateMap } from '~/core/sessions/reads/states';
import { room, thread } from '~/core/sessions/rows/testRows';
import { readStored } from '~/lib/storage';
import { arrangeList, decidingStates, listEntries } from '~/sessions/chats/arrangeList';
import { defaultChatsView } from '~/sessions/chats/chatsView';
import { countHidden } from '~/sessions/chats/leftOut';
import { type ListMode, type ListView, listSettings, sortsFor } from './listView';
import { sameSavedView, savedViewList, saveSavedViews } from './savedViews';
import { chooseProject, threadFilterSchema } from './threadFilter';

/**
 * Read while the module loads, before a test changes a store, so these are the starting views.
 */
const defaults = {
  threads: listSettings.threads.view.get(),
  chats: listSettings.chats.view.get(),
  messages: listSettings.messages.view.get(),
};

/** The lines of a list, each as its session or its heading with the count. */
function lines(mode: ListMode, rows: SessionRow[], fields: Partial<ListView> = {}, states: StateMap = {}): string {
  // The fields go over a finished view and skip `change` and the derived store, so a case must
  // also give what those would work out, such as `kind: 'all'` beside a harness.
  const view = { ...defaults[mode], ...fields };
  const mailRows = rows.filter(({ mail_from }) => mail_from);
  // Arranging sees only the deciding states, while `listEntries` below gets all of them to order
  // the rows.
  const list = arrangeList(rows, view, '', decidingStates(view, mailRows, states));
  return listEntries(list, view, states, { openSections: [], closedHeads: [] })
    .map((entry) => (entry.kind === 'row' ? entry.row.session : `${entry.name}(${entry.count})`))
    .join(' ');
}

describe('the lines of a list', () => {
  const signal = { id: 'signal', name: 'Signal' };
  const noor = { id: 'noor', name: 'Noor' };
  const rows = [
    thread('idle', { project: 'site' }),
    thread('busy', { project: 'site' }),
    thread('asks'),
    thread('top', { live: false, at: 1, top: 5, project: 'site' }),
    thread('mail', { mail_from: true, live: false, at: 2 }),
    thread('gone', { live: false, archived: true, at: 3 }),
    room('new', { at: 900, contact: noor, network: signal }),
    room('old', { at: 800, contact: noor, marked_unread: true }),
    room('club', { at: 950, network: signal }),
  ];
  const states = { idle: 'waiting', busy: 'working', asks: 'approval', top: 'working' };

  // In the first case 'top' is pinned, 'asks' needs the user, 'busy' is at work and 'idle' comes
  // last; sorting by project ignores those states below the pinned row. In chats, 'new' rises
  // beside 'asks' because it also stands for Noor's unread 'old'. Sorting messages by service
  // undoes that fold, since her two rooms lie under different headings.
  test.each<[ListMode, Partial<ListView>, string]>([
    ['threads', {}, 'mail(1) top asks busy idle archived(1)'],
    ['threads', { show: 'all' }, 'top asks busy idle gone mail'],
    ['threads', { sort: 'project' }, 'mail(1) site(3) top idle busy Other(1) asks archived(1)'],
    ['threads', { project: 'Other' }, 'mail(1) asks archived(1)'],
    ['threads', { states: ['working'] }, 'busy'],
    ['threads', { harness: 'matrix', kind: 'all' }, 'club new old'],
    ['chats', {}, 'mail(1) top asks new idle busy club archived(1)'],
    ['chats', { net: 'signal', show: 'live' }, ''],
    ['messages', {}, 'club new'],
    ['messages', { sort: 'unread' }, 'new club'],
    ['messages', { sort: 'service' }, 'Signal(2) club new Matrix(1) old'],
    ['messages', { net: '' }, 'old'],
  ])('%s with %j', (mode, fields, expected) => expect(lines(mode, rows, fields, states)).toBe(expected));

  // Without the approval the row would be counted under a closed heading, as 'mail(1)', and the
  // question would stay out of sight.
  test('agent mail that asks something leaves its folded section', () => {
    expect(lines('threads', [thread('mail', { mail_from: true })], {}, { mail: 'approval' })).toBe('mail');
  });
});

test('a person’s row stands for all their chats that pass the filters, whatever is searched, and the list knows what it leaves out', () => {
  const noor = { id: 'noor', name: 'Noor' };
  const rows = [
    room('signal', { contact: noor, title: 'Keys' }),
    room('sms', { contact: noor, at: 2_000 }),
    room('filed', { contact: noor, archived: true }),
    room('elsewhere', { contact: noor, network: { id: 'irc' } }),
    room('keys of the club', { network: { id: 'irc' } }),
  ];
  // An empty `net` keeps the rooms without a network, so 'elsewhere' is missing from Noor's rooms,
  // as is the archived 'filed'. Only 'signal' has the searched word in its given title, yet 'sms'
  // still counts among her rooms.
  const view = { ...defaults.messages, net: '' };
  const list = arrangeList(rows, view, 'keys', {});
  const people = [...list.people].map(([row, { rooms }]) => [row, rooms.map(({ session }) => session)]);
  expect(people).toEqual([['signal', ['sms', 'signal']]]);
  expect(countHidden(list, { allRows: rows, rows }, view, 'keys')).toBe(1);
});

test('a list in an order of its own has no headings, and its sort key says so', () => {
  // Thread views are kept per project, so the test first settles on having none chosen.
  chooseProject(null);
  listSettings.threads.change({ show: 'archived', sort: 'project' });
  const view = listSettings.threads.view.get();
  expect([view.sort, ...sortsFor(view).values()]).toEqual(['own', 'threads.showArchived']);
  // Only `show` changes here, so the 'project' expected next proves that the stored sort survived
  // while 'own' was in force.
  listSettings.threads.change({ show: 'active' });
  expect(listSettings.threads.view.get().sort).toBe('project');
  listSettings.threads.change({ sort: 'smart' });
});

test('a stored thread filter is repaired field by field', () => {
  const stored = {
    show: 'unread',
    states: ['waiting', 'approval', 'x', 'approval'],
    harness: 'matrix',
    tag: '',
    older: 1,
  };
  // 'unread' is no choice for threads, 'x' is no state, and the repeated 'approval' is dropped
  // while the rest take a fixed order. The valid harness comes through untouched.
  expect(v.parse(threadFilterSchema, stored)).toMatchObject({
    show: 'active',
    states: ['approval', 'waiting'],
    harness: 'matrix',
    tag: null,
    older: false,
  });
});

test('each project keeps its view, a new one inherits the view in force, and the server stays', () => {
  const { view, change } = listSettings.threads;
  chooseProject('a');
  change({ sort: 'project', tag: 'work' });
  chooseProject('b');
  // Nothing was stored for 'b' yet, so it shows what was set for 'a'.
  expect(view.get()).toMatchObject({ project: 'b', sort: 'project', tag: 'work' });
  // The server is set while 'b' is in view and is expected under 'a' too, whereas the new sort and
  // the cleared tag must stay with 'b'.
  change({ sort: 'recent', tag: null, server: 'https://desk.test' });
  chooseProject('a');
  expect(view.get()).toMatchObject({ project: 'a', sort: 'project', tag: 'work', server: 'https://desk.test' });
});

test('every stored view follows a server that has moved', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const server = 'https://old.test';
  listSettings.threads.change({ server });
  listSettings.chats.change({ server });
  saveSavedViews([{ id: '1', name: 'Old', view: { ...defaultChatsView, server }, query: '' }]);
  moveStoredAddresses(server, 'https://new.test');
  // Reads the raw stored text instead of the stores, so the check covers what a later start would
  // load.
  for (const key of ['threadFilter', 'projectViews', 'chatsView', 'savedViews.v1']) {
    expect(readStored(`mivora.chat.${key}`)).toContain('"server":"https://new.test"');
  }
});

test('saved views drop blank names and repeated ids, and compare spaces in any order', () => {
  // Both sizes exceed a limit: 60 views against the 50 that are kept, and names of 100 characters
  // against 80.
  const many = Array.from({ length: 60 }, (_, at) => ({
    id: `${at}`,
    name: 'x'.repeat(100),
    view: { spaces: ['a', 'b'] },
  }));
  // Of these 62 entries the blank name and the second '0' go first, and the cap then leaves ids
  // '0' to '49'. Had the cap counted the dropped entries, fewer than 50 would remain.
  const views = v.parse(savedViewList, [{ id: 'blank', name: ' ' }, many[0], ...many]);
  expect(views.map(({ id }) => id)).toEqual(many.slice(0, 50).map(({ id }) => id));
  expect(views[0]?.name).toHaveLength(80);
  const view = { ...defaultChatsView, spaces: ['b', 'a'] };
  // The reversed spaces must still match, while a different search text alone makes the view
  // another one.
  expect(views.every((saved) => sameSavedView(saved, view, '') && !sameSavedView(saved, view, 'word'))).toBe(true);
});
