/*
 * Checks which conversations a picker offers and in what order, then which of them a message on a
 * given server may refer to. The first two tests call pure functions, and the first shares the
 * four entries below. The last two start a core with two paired servers and import what they need
 * only afterwards, so cached lists and replies come from that core.
 */
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';
import { filterConversations, type PickEntry, type PickView, pickConversations, pickEntryOf } from './picker';

const entry = (title: string, fields: Partial<PickEntry> = {}): PickEntry => ({
  session: title,
  title,
  people: false,
  ...fields,
});
/**
 * Zeta is live but has the lowest time, so only the rule that live ones lead can put it first. Ada
 * has neither a project nor a `live` value.
 */
const entries = [
  entry('beta', { at: 3, live: false, project: 'Zoo' }),
  entry('Älg', { at: 1, live: false, project: 'ant' }),
  entry('Ada', { people: true, at: 2 }),
  entry('zeta', { live: true, at: 0 }),
];
const picked = (view: Partial<PickView>, query = '') =>
  pickConversations(entries, { kind: 'all', show: 'all', sort: 'recent', ...view }, query).map(({ title }) => title);

test('a picker shows the live ones first, then by its view', () => {
  expect(picked({})).toEqual(['zeta', 'beta', 'Ada', 'Älg']);
  expect(picked({ sort: 'name' })).toEqual(['zeta', 'Ada', 'Älg', 'beta']);
  // Case doesn't count, so "ant" comes before "Zoo"; Ada has no project and goes last.
  expect(picked({ sort: 'project' })).toEqual(['zeta', 'Älg', 'beta', 'Ada']);
  // Ada isn't among the closed ones: its `live` is undefined, and the filter wants exactly false.
  expect([picked({ kind: 'people' }), picked({ show: 'closed' })]).toEqual([['Ada'], ['beta', 'Älg']]);
  // Each word may match another field: "ZOO" the project, "bet" the title. A blank query keeps
  // everything, so the limit of 1 leaves the first entry as given.
  expect([picked({}, 'ZOO bet'), filterConversations(entries, ' ', 1)]).toEqual([['beta'], [entries[0]]]);
});

test('a chat has its own title, and is found by the name of its person, too', () => {
  const contact = { id: 'liv', name: 'Liv Berg' };
  const chats = ['+47 555 01', 'lberg'].map((title) => pickEntryOf({ session: title, title, contact }));
  const found = (query: string) => filterConversations(chats, query).map(({ title, detail }) => [title, detail]);
  expect(found('liv')).toEqual([
    ['+47 555 01', 'Liv Berg'],
    ['lberg', 'Liv Berg'],
  ]);
  expect(found('555')).toHaveLength(1);
});

test('older conversations can’t be read while their server is away, whatever others say', async () => {
  // Only the other server fails. That must not spoil the answer for home, but must reject when the
  // other one is asked about.
  await startCore(pairedWithBoth(), ({ to }) => (to === other ? 502 : { sessions: [{ session: 'house', title: '' }] }));
  const { referableConversations } = await import('./picker');
  expect(await referableConversations(home, true)).toMatchObject([{ session: 'house' }]);
  await expect(referableConversations(other, true)).rejects.toThrow();
});

test('a message can refer only to conversations of the server that gets it', async () => {
  await startCore({ ...pairedWithBoth(), 'mivora.chat.threadServers': JSON.stringify({ boat: other }) });
  const { cacheTargets } = await import('~/core/sessions/cachedLists');
  const { referableConversations } = await import('./picker');
  const { refsInText, refTo, withoutForeignRefs } = await import('~/core/api/conversations/refs');
  // Without `older`, the picker reads these cached lists. Only the boat is assigned to the other
  // server; the house counts as home's.
  cacheTargets({ sessions: ['boat', 'house'].map((session) => ({ session, title: '' })) } as never);
  const offeredOn = async (server: string | null) =>
    (await referableConversations(server)).map(({ session }) => session);
  expect([await offeredOn(null), await offeredOn(home), await offeredOn(other)]).toEqual([
    ['house'],
    ['house'],
    ['boat'],
  ]);

  refTo('Boats', 'boat');
  refTo('Roof', 'house');
  const text = 'See @[Boats], @[Roof] and @[unknown]';
  // The boat is known but belongs elsewhere, so its mention becomes plain text. An unknown name is
  // no reference and stays as typed.
  expect([refsInText(text, home), withoutForeignRefs(text, home)]).toEqual([
    { Roof: 'house' },
    'See Boats, @[Roof] and @[unknown]',
  ]);
});
