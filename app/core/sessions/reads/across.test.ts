/*
 * Runs the reads that ask two paired servers at once and checks how the answers become one list,
 * dashboard or search result. Before each test the core starts with a fake network that looks up
 * its replies in a shared table, so a test changes what a server says by assigning to that table
 * between reads. The expectations cover which server a thread belongs to, what is kept of a server
 * that fails, and how paging goes on for each server.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';
import type { DashboardRead } from './dashboard';

/**
 * Replies by path: an object is the body, a number an HTTP status, and 'silent' a request that
 * stays without an answer.
 */
type Answers = Record<string, object | number | 'down' | 'silent'>;

/** What each server answers to a path; a test may change it on the way. */
let answers: Record<string, Answers>;
/**
 * The log of requests. Tests empty it in place with length = 0, because the fake network goes on
 * adding to this same array.
 */
let sent: Awaited<ReturnType<typeof startCore>>['sent'];

/** Asks all servers, and merges their answers. */
async function openLists() {
  // Imported here and not at the top, so that the modules are fetched after startCore has run.
  // Each call also makes new parts, which lets a test open the lists a second time.
  const { mergeStates, mergeTargets, requests } = await import('./across');
  const { serverParts } = await import('./serverParts');
  const [targets, states] = [serverParts(requests.targets), serverParts(requests.states)];
  return {
    async fetchTargets() {
      await targets.readAll();
      return mergeTargets(targets.parts.get());
    },
    async fetchSessionStates() {
      await states.readAll();
      return mergeStates(states.parts.get());
    },
  };
}

let across: Awaited<ReturnType<typeof openLists>>;

beforeEach(async () => {
  answers = { [home]: {}, [other]: {} };
  // The table is read at the time of each request, and the query is cut off before the lookup. A
  // path without an entry is answered with an empty object, not with a failure.
  ({ sent } = await startCore(pairedWithBoth(), ({ to, path }) => answers[to]?.[path.split('?')[0] ?? ''] ?? {}));
  across = await openLists();
});

const rows = (...names: string[]) => ({
  sessions: names.map((name) => {
    // A second word marks the row as frozen: 'moved frozen' becomes the session moved with a
    // frozen field, 'both' a row without one.
    const [session = '', frozen] = name.split(' ');
    return { session, title: session, ...(frozen && { frozen: { host: 'attic' } }) };
  }),
});

test('a merged list shows each thread once and records its server', async () => {
  answers[home] = { '/targets': rows('home', 'both', 'theirs', 'moved frozen', 'rest frozen') };
  answers[other] = { '/targets': rows('both', 'theirs', 'moved', 'rest frozen', 'there') };
  const { threadServer, rememberThreadServer } = await import('~/core/net/routing/threadServers');
  // Moved is recorded at home, but home lists it as frozen and the other server doesn't, so the
  // other one must win. Rest is frozen on both and so stays where it was recorded. Both has no
  // record and goes to home.
  rememberThreadServer('moved', home);
  for (const session of ['theirs', 'rest']) rememberThreadServer(session, other);
  const { sessions } = await across.fetchTargets();
  expect(sessions.map(({ session, server }) => [session, server?.base, threadServer(session)])).toEqual([
    ['home', home, null],
    ['both', home, null],
    ['theirs', other, other],
    ['moved', other, other],
    ['rest', other, other],
    ['there', other, other],
  ]);
});

test('a thread stays with the server that held it while that lists it, and shows wherever else it is then', async () => {
  const { threadServer } = await import('~/core/net/routing/threadServers');
  const shown = async (theirs: Answers) => {
    answers[other] = theirs;
    const { sessions } = await across.fetchTargets();
    const { sessions: states, unheard } = await across.fetchSessionStates();
    // Targets and states are put together, so a thread that each of them lists once gives two
    // places.
    const places = [...sessions, ...states].map(({ session, server }) => `${session} ${server?.base}`);
    return { places, unheard };
  };
  const listed = (count: number) => ({
    '/targets': rows('theirs'),
    '/sessions/state': { ...rows('theirs'), unheard: { theirs: count } },
  });
  // Only the other server lists the thread at first, which makes that one its holder before home
  // begins to list it too.
  answers[home] = { '/targets': rows(), '/sessions/state': rows() };
  await shown(listed(2));
  answers[home] = listed(1);
  const atOther = { places: Array(2).fill(`theirs ${other}`), unheard: { theirs: 2 } };
  expect(await shown(listed(2))).toEqual(atOther);
  // A failed read is not an empty list: the holder's last answer still counts, with its 2 unheard.
  // Only when the holder answers without the thread does it pass to home, whose count of 1 then
  // applies.
  expect(await shown({ '/targets': 500, '/sessions/state': 500 })).toEqual(atOther);
  expect(await shown({ '/targets': rows(), '/sessions/state': rows() })).toEqual({
    places: Array(2).fill(`theirs ${home}`),
    unheard: { theirs: 1 },
  });
  expect(threadServer('theirs')).toBe(null);
});

test('a thread that another server runs by now shows as that one says, while the one that held it is away', async () => {
  answers[home] = { '/targets': rows('mine') };
  answers[other] = { '/targets': rows('roams', 'stays') };
  const { cacheTargets } = await import('~/core/sessions/cachedLists');
  cacheTargets(await across.fetchTargets());
  // The merged list is cached and the parts are made anew before the other server fails. Roams is
  // now in home's answer and must show there, while stays is listed nowhere else and must still
  // show under the other server.
  across = await openLists();
  answers[home] = { '/targets': rows('mine', 'roams') };
  answers[other] = { '/targets': 502 };
  const { sessions } = await across.fetchTargets();
  expect(sessions.map(({ session, server }) => `${session} ${server?.base}`)).toEqual([
    `mine ${home}`,
    `roams ${home}`,
    `stays ${other}`,
  ]);
});

test('the threads of a server that moves during the read belong to its new address', async () => {
  const moved = 'https://moved.test';
  const replies: Record<string, object> = {
    [home]: rows('a'),
    'https://lookup.test': { url: moved },
    [moved]: rows('b'),
  };
  // The other server's old address gets 502, because it has no entry among the replies. The lookup
  // address then names the new one, and both the row and the remembered server must carry that.
  await startCore(pairedWithBoth({ [other]: 'https://lookup.test' }), ({ to }) => replies[to] ?? 502);
  const { fetchTargets } = await openLists();
  const { threadServer } = await import('~/core/net/routing/threadServers');
  expect((await fetchTargets()).sessions[1]?.server?.base).toBe(moved);
  expect(threadServer('b')).toBe(moved);
});

test('servers are queried in parallel', async () => {
  ({ sent } = await startCore(pairedWithBoth(), () => 'silent'));
  const { fetchTargets, fetchSessionStates } = await openLists();
  const { dashboards } = await import('./dashboard');
  const { fetchSearch } = await import('~/core/search/search');
  // No server ever answers here, so a read that waited for one before asking the next would send a
  // single request. The reads are not awaited, since they would hold up the test.
  for (const read of [fetchTargets, fetchSessionStates, dashboards.read, () => fetchSearch('a')]) {
    sent.length = 0;
    void read();
    await expect.poll(() => sent.map(({ to }) => to).sort()).toEqual([home, other]);
  }
});

test('a server that is slow holds up no other, and its part shows once it comes', async () => {
  const { cachedTargets } = await import('~/core/sessions/cachedLists');
  const { sessionsFeed } = await import('~/core/sessions/sessions');
  const names = () => cachedTargets()?.sessions.map(({ session }) => session);
  let release = () => {};
  const isReleased = new Promise<void>((resolve) => (release = resolve));
  // The fetch in place is taken before it is replaced; otherwise the stub would call itself
  // without end.
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.startsWith(other)) await isReleased;
    return fetch(url, init);
  });
  answers = { [home]: { '/targets': rows('a') }, [other]: { '/targets': rows('b') } };
  const { start, view } = sessionsFeed();
  const stop = start(false);
  await expect.poll(names).toEqual(['a']);
  // The list counts as loaded once one server has answered, and the one still awaited is named as
  // missing until its part comes.
  expect(view.get()).toMatchObject({ loading: false, missing: [{ base: other, isAwaited: true }] });
  release();
  await expect.poll(names).toEqual(['a', 'b']);
  expect(view.get().missing).toEqual([]);
  stop();
});

test('a server that fails keeps its last list, the current one too; only when all fail does the read', async () => {
  const { serverStatus } = await import('~/core/net/routing/serverStatus');
  answers[home] = { '/targets': rows('a'), '/sessions/state': { ...rows('a'), unheard: { a: 1, c: 1 } } };
  answers[other] = { '/targets': rows('b'), '/sessions/state': { ...rows('b'), unheard: { b: 2, c: 3 } } };
  await across.fetchTargets();
  // Both servers count c, and home's 1 is expected: the counts are neither added up to 4 nor is
  // the higher 3 taken.
  expect(await across.fetchSessionStates()).toMatchObject({ unheard: { a: 1, b: 2, c: 1 } });

  answers[other] = { '/targets': 403, '/sessions/state': 502 };
  const names = async (read: Promise<{ sessions: { session: string }[] }>) =>
    (await read).sessions.map(({ session }) => session);
  expect(await names(across.fetchTargets())).toEqual(['a', 'b']);
  expect(serverStatus(other)).toBe('closed');
  expect(await names(across.fetchSessionStates())).toEqual(['a', 'b']);
  // One broken path doesn't make a server count as away.
  expect(serverStatus(other)).toBe('closed');
  // The second failure in a row on this path is what turns the status to offline.
  await across.fetchSessionStates();
  expect(serverStatus(other)).toBe('offline');

  // After a change of server, none of its cached rows may reappear.
  const { resetAllServerStores } = await import('~/core/servers/serverStore');
  resetAllServerStores();
  expect(await names(across.fetchTargets())).toEqual(['a']);

  answers[home] = { '/targets': 502 };
  answers[other] = { '/targets': rows('b') };
  // The string has two characters, so this reads twice, which is enough failures for home to count
  // as offline. Its row a still shows, kept from the read just before.
  for (const _ of '12') expect(await names(across.fetchTargets())).toEqual(['a', 'b']);
  expect([home, other].map(serverStatus)).toEqual(['offline', null]);

  // A body with an error fails the read as a status does, and its text becomes the message. Home
  // has answered, though, so it no longer counts as offline, and a single 500 leaves the other
  // server's status as it was.
  answers = { [home]: { '/targets': { error: 'No.' } }, [other]: { '/targets': 500 } };
  await expect(across.fetchTargets()).rejects.toThrow('No.');
  expect([home, other].map(serverStatus)).toEqual([null, null]);
});

test('home keeps what a server that is away has shown, and offers to begin chats on one that is there', async () => {
  const { dashboards, onDashboard } = await import('./dashboard');
  let read: DashboardRead | undefined;
  onDashboard((next) => (read = next));
  const asks = (session: string) => ({
    '/dashboard': { needs_you: [{ session }], places: [{ name: session, path: `/${session}` }] },
  });
  answers = { [home]: asks('a'), [other]: asks('b') };
  await dashboards.read();
  answers[home] = { '/dashboard': 502 };
  // Each try reads again, so the check doesn't depend on how many failures it takes until home's
  // place is dropped. The array must match in length, so no place of home may be left.
  await expect
    .poll(async () => {
      await dashboards.read();
      return read?.dashboard.places;
    })
    .toMatchObject([{ path: '/b', server: { base: other } }]);
  expect(read?.dashboard.needs_you.map(({ session }) => session)).toEqual(['a', 'b']);
});

test('projects and their mail are those of all servers, also of one that was away since the start', async () => {
  const project = (name: string) => ({ id: `project:${name}`, kind: 'project', name });
  const facts = (name: string, mail: number) => ({
    ...rows(),
    places: [{ name, path: `/${name}` }],
    spaces: [project('both'), project(name)],
    project_mail: { both: mail },
  });
  // The project that both servers have is expected once, and its mail is the sum 1 + 2 = 3.
  answers = { [home]: { '/targets': facts('here', 1) }, [other]: { '/targets': facts('there', 2) } };
  const list = await across.fetchTargets();
  expect(list.places.map(({ path, server }) => [path, server?.base])).toEqual([
    ['/here', home],
    ['/there', other],
  ]);
  expect(list.spaces.map(({ name }) => name)).toEqual(['both', 'here', 'there']);
  expect(list.project_mail).toEqual({ both: 3 });

  // With the stores reset and the list cached, the failing server has given no answer since, so
  // its place and project have to come from the cache.
  (await import('~/core/servers/serverStore')).resetAllServerStores();
  (await import('~/core/sessions/cachedLists')).cacheTargets(list);
  answers[other] = { '/targets': 502 };
  const { places, spaces } = await across.fetchTargets();
  expect({ places, spaces }).toEqual({ places: list.places, spaces: list.spaces });
});

const found = (next: string | undefined, ...ats: number[]) => ({
  next,
  messages: ats.map((at) => ({ session: 's', message: String(at), at })),
});

test('a search resumes from each server’s own cursor', async () => {
  const { fetchSearch } = await import('~/core/search/search');
  const search = async (options: Parameters<typeof fetchSearch>[1]) => {
    sent.length = 0;
    const { messages, next } = await fetchSearch('a b', options);
    return {
      messages: messages.map(({ message }) => message).join(),
      next,
      asked: sent.map(({ to, path }) => to + path),
    };
  };
  answers[home] = { '/search': found('h1', 9, 5, 1) };
  answers[other] = { '/search': found(undefined, 7) };
  expect(await search({ sort: 'best' })).toMatchObject({ messages: '9,7,5,1', next: 1 });
  expect(await search({ sort: 'oldest' })).toMatchObject({ messages: '1,5,7,9' });
  // The numbers handed out as next count the searches, here the third; they are not the servers'
  // cursors. Going on from it asks home alone with h1, because the other server gave no cursor and
  // so has no more.
  const first = await search({});
  expect(first).toMatchObject({ messages: '9,7,5,1', next: 3 });
  expect((await search({ next: first.next })).asked).toEqual([`${home}/search?q=a%20b&before=h1`]);
  // After twenty more searches the cursors behind the earlier number are gone, so using it asks
  // both servers from the start.
  for (let times = 0; times < 20; times += 1) await search({});
  expect((await search({ next: first.next })).asked).toHaveLength(2);

  answers[other] = { '/search': found('o1', 7) };
  const { next } = await search({});
  // A server that fails while a search goes on must keep its cursor: the page after that asks it
  // with o1 again. A failure is left out of the result as long as another server answers, but is
  // thrown when the search is for that server alone.
  answers[other] = { '/search': 500 };
  const { next: again } = await search({ next });
  expect((await search({ next: again })).asked).toContain(`${other}/search?q=a%20b&before=o1`);
  expect(await search({})).toMatchObject({ messages: '9,5,1' });
  await expect(search({ server: other })).rejects.toThrow('HTTP 500');
});

test('the order of a search doesn’t depend on the length of its pages', async () => {
  const times = (length: number, step: number) => Array.from({ length }, (_, at) => 1_000 - at * step);
  // With pages of 30, home's first page reaches down to 971 and the other's to 884. The other's
  // hits below 971 have to wait for home's next page, or they would come before home's 970.
  const all: Record<string, number[]> = { [home]: times(150, 1), [other]: times(70, 4) };
  const searchAll = async (limit: number) => {
    await startCore(pairedWithBoth(), ({ to, path }) => {
      // The cursor is an index into the list. The first request has none, and Number(null) is 0,
      // so it starts at the first hit.
      const start = Number(new URL(path, to).searchParams.get('before'));
      const rest = all[to]?.slice(start) ?? [];
      return found(rest.length > limit ? String(start + limit) : undefined, ...rest.slice(0, limit));
    });
    const { fetchSearch } = await import('~/core/search/search');
    const hits: number[] = [];
    for (let next: Parameters<typeof fetchSearch>[1] | undefined = {}; next; ) {
      const page = await fetchSearch('a', next);
      hits.push(...page.messages.map(({ at }) => at));
      next = page.next === undefined ? undefined : { next: page.next };
    }
    return hits;
  };
  const inOrder = Object.values(all)
    .flat()
    .sort((one, last) => last - one);
  for (const limit of [30, 100]) expect(await searchAll(limit)).toEqual(inOrder);
});

test('a search shows what is found while another server is silent, and then names that server', async () => {
  const { fetchSearch } = await import('~/core/search/search');
  vi.useFakeTimers();
  answers = { [home]: { '/search': found(undefined, 5) }, [other]: { '/search': 'silent' } };
  const onPart = vi.fn();
  const onAll = vi.fn();
  // Not awaited, because the search ends only when the fake clock is moved on below.
  void fetchSearch('a', {}, undefined, onPart).then(onAll);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(onPart).toHaveBeenCalledWith(expect.objectContaining({ messages: [expect.anything()] }));
  expect(onAll).not.toHaveBeenCalled();
  // This makes 20 seconds in all, after which the search gives up on the silent server and
  // resolves with the one hit from home.
  await vi.advanceTimersByTimeAsync(19_000);
  expect(onAll).toHaveBeenCalledWith(
    expect.objectContaining({
      messages: [expect.anything()],
      missing: [expect.objectContaining({ name: 'other.test' })],
    }),
  );
  vi.useRealTimers();
});
