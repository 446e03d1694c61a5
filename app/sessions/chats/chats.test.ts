/*
 * Runs the chat list's stored view, filters, menu rows, hidden accounts and project checkouts
 * against small hand-made rows. Most tests call `start` first, which sets up the core with stored
 * values and only then imports the modules under test. That is why those modules are imported
 * dynamically, while only types and test helpers stand at the top.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SessionRow } from '~/core/model/sessionRow';
import { startCore } from '~/core/net/testCore';
import { room, thread } from '~/core/sessions/rows/testRows';
import type { ChatsView } from './chatsView';

/**
 * Joins the ids into one string, so a comparison checks the order as well as the members; '' means
 * that no row was left.
 */
const names = (rows: { session: string }[]) => rows.map(({ session }) => session).join(' ');

/**
 * The core has to be started before `chatsView` is imported, so that the stored text is in place
 * when the view is read. The helpers it returns lay the changed fields over the default view, so
 * each test names only what differs.
 */
async function start(stored: Record<string, string> = {}) {
  await startCore(stored);
  const view = await import('./chatsView');
  const { filterChats } = await import('./filterChats');
  const { chatRowTests } = await import('~/core/sessions/rows/rowTests');
  const { menuChats } = await import('./menuRows');
  const of = (changed: Partial<ChatsView>) => ({ ...view.defaultChatsView, ...changed });
  return {
    ...view,
    filtered: (rows: SessionRow[], changed: Partial<ChatsView>, query = '', states = {}) =>
      filterChats(rows, of(changed), query, chatRowTests(states)),
    menu: (rows: SessionRow[], changed: Partial<ChatsView> = {}, query = '', states = {}) =>
      menuChats(rows, new Set(), states, of(changed), query).rows,
  };
}

// Only `Date` is faked and stands still at 2,000,000 ms; real timers keep running, so the awaited
// imports are not held up.
beforeEach(() => vi.useFakeTimers({ now: 2_000_000, toFake: ['Date'] }));

// Each case gives a stored text and only the fields that differ from the default. Unknown words
// are dropped one by one, and a model does not survive without a known harness. Where both forms
// are stored, `spaces` wins over `space` and loses its empty entries. States lose duplicates and
// take a fixed order. An empty `net` is a value of its own and is not turned into null.
test.each([
  ['nothing', '', {}],
  ['no JSON', '{', {}],
  ['another record', '[1]', {}],
  ['words that it does not know', '{"kind":"x","show":"gone","sort":1,"harness":"matrix","model":"m"}', {}],
  ['an older view of one space', '{"space":"group:1"}', { spaces: ['group:1'] }],
  ['both forms', '{"space":"a","spaces":["b",""]}', { spaces: ['b'] }],
  ['states in any order', '{"states":["waiting","approval","x","approval"]}', { states: ['approval', 'waiting'] }],
  ['a model', '{"harness":"codex","model":"m","net":""}', { harness: 'codex', model: 'm', net: '' }],
])('a stored view with %s is parsed completely', async (_, text, changed) => {
  const { chatsView, defaultChatsView } = await start({ 'mivora.chat.chatsView': text });
  // Comparing the whole view also proves that every field not named in the case fell back to its
  // default.
  expect(chatsView.get()).toEqual({ ...defaultChatsView, ...changed });
});

test('a view keeps only the matching rows', async () => {
  const { filtered } = await start();
  const rows = [
    thread('talks', { tags: ['sea'], speech: 'quiet', spaces: ['project:a'], recap: { text: 'Über Häfen', at: 9 } }),
    thread('ended', {
      live: false,
      harness: 'codex',
      model_label: 'm',
      you_at: 4,
      title: 'Fix #123: …',
      title_whole: 'Fix #123: login',
    }),
    thread('old', { archived: true, changes: { files: 1, commits: 0, at: 3 }, title: 'the sea' }),
    room('ada', { network: { id: 'n' }, contact: { id: 'c', name: 'Ada' }, marked_unread: true }),
    room('bo', { server: { base: 'https://other.test', name: 'Other' } }),
  ];
  // `ended` is given the state 'working' although it is not live, which the states filter below
  // relies on.
  const main = (changed: Partial<ChatsView>, query = '') =>
    names(filtered(rows, changed, query, { talks: 'working', ended: 'working' }).main);
  // An archived row is folded under the default view, yet `show: 'changes'` further down brings
  // the same row into the main part.
  expect(names(filtered(rows, {}).folded)).toBe('old');
  expect(main({})).toBe('talks ended ada bo');
  expect(main({ show: 'live' })).toBe('talks');
  expect(main({ show: 'closed' })).toBe('ended');
  expect(main({ show: 'unread' })).toBe('ada');
  expect(main({ show: 'changes' })).toBe('old');
  expect(main({ show: 'sent' })).toBe('ended');
  expect(main({ show: 'all', kind: 'people' })).toBe('ada bo');
  // `ended` has this state too but drops out, because the filter counts a state only on a live
  // row.
  expect(main({ states: ['working'] })).toBe('talks');
  expect(main({ net: 'n' })).toBe('ada');
  expect(main({ net: 'n', show: 'live' })).toBe('');
  expect(main({ harness: 'codex', model: 'm' })).toBe('ended');
  expect(main({ harness: 'codex', model: 'other' })).toBe('');
  expect(main({ speech: ['quiet'] })).toBe('talks');
  expect(main({ spaces: ['project:a'] })).toBe('talks');
  // Rows without a server of their own count for the home server; only `bo` names another one.
  expect(main({ server: 'https://home.test' })).toBe('talks ended ada');
  expect(main({ server: 'phone:bridges' })).toBe('');
  // With a hash the word matches tags, so `old` with "the sea" in its title is not found; without
  // it, in any case, both rows are.
  expect(main({ show: 'all' }, ' #sea ')).toBe('talks');
  expect(main({ show: 'all' }, 'SEA')).toBe('talks old');
  // Word order, capitals and diacritics do not matter: this finds "Über Häfen".
  expect(main({}, 'hafen uber')).toBe('talks');
  // "login" stands only in `title_whole`, so the search has to read more than the shortened title;
  // "#123" is found there although it is no tag.
  expect(main({}, '#123 login')).toBe('ended');
  expect(main({}, 'ada')).toBe('ada');
});

test('the menu shows the first rows, also of each kind', async () => {
  const { menu } = await start();
  const rows = Array.from({ length: 50 }, (_, at) =>
    (at < 25 ? room : thread)(`s${at}`, { at: 1_000 - at, live: false }),
  );
  // The 25 rooms are newer than the 25 threads. If the menu cut to 20 rows before it filtered by
  // kind, 'agents' would come out empty.
  const kinds = (kind: ChatsView['kind']) => menu(rows, { sort: 'recent', kind }).map(({ people }) => people);
  expect(kinds('all')).toEqual(Array(20).fill(true));
  expect(kinds('agents')).toEqual(Array(20).fill(false));
});

test('the menu merges a person’s rooms into the unread one, and shows mail between agents only on request', async () => {
  const { menu } = await start();
  const contact = { id: 'c', name: 'Ada' };
  const rows = [
    room('new', { contact, recap: { text: '', at: 50 } }),
    thread('mail', { mail_from: true }),
    thread('asks', { mail_from: true }),
    room('old', { contact, recap: { text: '', at: 40 }, marked_unread: true }),
  ];
  // `asks` stays because it waits for approval, while `mail` is left out. Ada's two rooms become
  // one row that opens `old`, the unread room, although `new` has the later message.
  const listed = menu(rows, { sort: 'recent' }, '', { asks: 'approval' });
  expect(listed).toEqual([
    { session: 'asks', title: 'asks', people: false, live: true, state: 'approval', unread: false },
    { session: 'old', title: 'Ada', people: true, live: false, state: undefined, unread: true },
  ]);
  // Sorting by service keeps a person's rooms apart, and without a state `asks` is left out like
  // other mail.
  expect(names(menu(rows, { sort: 'service' }))).toBe('new old');
  expect(menu(rows, { show: 'all', people: false })).toHaveLength(4);
});

test('hiding an account also hides the rows that can only be its own', async () => {
  const { accountsOfRooms, dropHiddenAccounts } = await import('./accounts');
  const on = (id: string, account?: string, name?: string) => ({
    network: { id, name: id.toUpperCase(), account: account ? { id: account, name } : undefined },
  });
  const rows = [
    room('named', on('n', 'a')),
    room('unnamed', on('n')),
    room('one', on('m', 'a')),
    room('two', on('m', 'b', 'Work')),
    room('either', on('m')),
  ];
  // Network `n` has only account `a`, so `unnamed` goes with it. Network `m` has two accounts, so
  // `either` cannot be assigned and stays.
  expect(names(dropHiddenAccounts(rows, new Set(['a'])))).toBe('two either');
  // `a` is labelled by the first network it appears on and numbered because it has no name. `gone`
  // has no rows, so its id serves as the label.
  expect(accountsOfRooms(rows, new Set(['b', 'gone']))).toEqual([
    { id: 'a', label: 'N · Account 1' },
    { id: 'b', label: 'M · Work' },
    { id: 'gone', label: 'gone' },
  ]);
});

test('a checkout counts for the project that it was made of', async () => {
  await start();
  const { checkoutOrigin } = await import('./checkouts');
  const { spacesForNewChat, tallySpaces } = await import('~/sessions/spaces/spaces');
  const made = (of: string) => ({ of, how: 'worktree', branch: '' });
  // Two checkouts that name each other must not loop forever; each then counts as its own origin.
  expect(['a', 'b'].map((name) => checkoutOrigin(name, { a: made('b'), b: made('a') }))).toEqual(['a', 'b']);

  const project = (name: string) => ({ id: `project:${name}`, kind: 'project', name });
  const group = { id: 'g', kind: 'group', name: 'Family' };
  const rows = [
    thread('both', { spaces: ['project:fix', 'project:site'], marked_unread: true }),
    thread('fix', { spaces: ['project:fix'], marked_unread: true }),
    thread('sealed', { spaces: ['g'], sealed: true }),
  ];
  const tests = { isArchived: () => false, stateOf: () => 'working' };
  // `both` is in the checkout and in its origin but counts once, so `site` has 2 rows and not 3.
  // The sealed row adds nothing to its group.
  const chips = tallySpaces([project('fix'), group], rows, tests, { fix: made('site') });
  expect(chips.map(({ space, tally }) => [space.name, tally.total, tally.working, tally.unread])).toEqual([
    ['site', 2, 2, 2],
    ['Family', 0, 0, 0],
  ]);
  const spaces = [project('home/site'), project('b'), group];
  // A single project becomes the new chat's project and the group a tag. With two projects neither
  // is chosen, and both become tags by the last part of their names.
  expect(spacesForNewChat(['g', 'project:b'], spaces)).toEqual({ project: 'b', tags: ['Family'] });
  expect(spacesForNewChat(['project:home/site', 'project:b'], spaces)).toEqual({ tags: ['site', 'b'] });
});

test('a project lists its checkouts, also those of a checkout, by what tells them from it', async () => {
  await start();
  const { checkoutLabel, checkoutsOf } = await import('./checkouts');
  const made = (of: string) => ({ of, how: 'clone', branch: '' });
  const checkouts = { 'proj-site-fix': made('p-site'), 'site-': made('proj-site-fix'), 'p-site2': made('p-site') };
  const labels = checkoutsOf('p-site', { ...checkouts, ledger: made('books') }).map((name) =>
    checkoutLabel(name, 'p-site'),
  );
  // `site-` is included through `proj-site-fix`, and `ledger` is left out because it comes from
  // another project. The label of `p-site2` is cut only at a whole word, giving "site2" and not
  // "2".
  expect(labels).toEqual(['site2', 'fix', 'site-']);
});
