/*
 * Exercises the bubble modules against a stubbed location and sessionStorage, with the native
 * bubble calls mocked. Each case goes through load, which sets up the stubs, starts the core and
 * only then imports the modules, since bubble.ts fixes its target while it is being evaluated. The
 * tests then check what counts as a bubble, which places it owns and where everything else opens.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

const openBubble = vi.fn(async (..._: unknown[]) => 'ok');
const openInFullApp = vi.fn(async (_: string) => true);
vi.mock('~/core/native/notify/bubbles', () => ({ openBubble, openInFullApp }));

/**
 * Backs the stubbed sessionStorage. It outlives a single load, so a test can load twice as if
 * reloading the same tab; it is emptied between tests.
 */
const tab = new Map<string, string>();
beforeEach(() => {
  tab.clear();
  openBubble.mockClear();
  openInFullApp.mockClear();
});

/** Loads the page at a URL, in the same tab as before. */
async function load(address: string, answer = () => ({}), stored = {}) {
  vi.stubGlobal('location', new URL(address, 'https://app.test'));
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => tab.get(key) ?? null,
    setItem: (key: string, text: string) => tab.set(key, text),
  });
  const { sent } = await startCore({ ...pairedWithBoth(), ...stored }, answer);
  const [bubble, outside, choice] = await Promise.all([import('./bubble'), import('./outside'), import('./byDefault')]);
  // Writes the target to the tab, as the mounted guard would, so that a later load can find it
  // without bubble=1 in its URL.
  bubble.rememberBubble();
  return { ...bubble, ...outside, ...choice, sent };
}
const place = (path: string) => new URL(path, 'https://app.test');

test('a page is a bubble when its URL or its session storage says so', async () => {
  expect((await load('/t/abc')).isBubble()).toBe(false);
  // The last percent escape is cut short and can't be decoded; the page must then count as no
  // bubble.
  expect((await load('/t/%E0%A4%A?bubble=1')).isBubble()).toBe(false);
  expect((await load('/threads?bubble=1')).isBubble()).toBe(false);
  // An empty session fails the nonEmpty check, so the stored value is dropped.
  tab.set('mivora.bubble', '{"session":""}');
  expect((await load('/t/abc')).isBubble()).toBe(false);

  expect((await load('/t/a%20b/?bubble=1&server=s')).currentBubble()).toEqual({ session: 'a b', server: 's' });
  // Without bubble=1 the target comes from the tab, where the load above left it.
  expect((await load('/t/a%20b?server=s')).currentBubble()).toEqual({ session: 'a b', server: 's' });
});

test('a bubble stays on its thread and server', async () => {
  const owned = async (bubble: string, places: string[]) => {
    const { bubbleOwns } = await load(bubble);
    return places.map((path) => bubbleOwns(place(path).pathname, place(path).search));
  };
  const places = ['/t/abc', '/t/abc/agents/x?server=s', '/t/abc?server=t', '/t/abcd', '/settings'];
  // A place that names no server belongs to the bubble, as does one naming s; t is another server
  // and abcd another thread.
  expect(await owned('/t/abc?bubble=1&server=s', places)).toEqual([true, true, false, false, false]);
  // This bubble has no server, so even the agents page is foreign once it names s.
  expect(await owned('/t/abc?bubble=1', places)).toEqual([true, false, false, false, false]);
});

const listed = () => ({ sessions: [{ session: 'def', title: 'Garden', harness: 'matrix' }] });

test('another thread opens as a bubble with its title, or in the full app where there are no bubbles', async () => {
  const { openOutsideBubble, sent } = await load('/t/abc?bubble=1', listed);
  await openOutsideBubble(place('/t/def'));
  expect(openBubble.mock.lastCall).toEqual(['def', 'Garden', true]);
  expect(openInFullApp).not.toHaveBeenCalled();
  // A refusal from the system must fall through to the full app.
  openBubble.mockResolvedValueOnce('not_allowed');
  const asked = sent.length;
  await openOutsideBubble(place('/t/def#end'));
  // The title is known from the first opening, so no further request was sent.
  expect([openInFullApp.mock.calls, sent.length]).toEqual([[['/t/def#end']], asked]);
});

// One case for each reason to skip a bubble: no thread, a page below the thread, a server in the
// link, a server on the bubble itself.
test.each([
  ['/t/abc?bubble=1', '/settings?tab=1#x'],
  ['/t/abc?bubble=1', '/t/def/agents/1'],
  ['/t/abc?bubble=1', '/t/def?server=t'],
  ['/t/abc?bubble=1&server=s', '/t/def'],
])('from the bubble %s the full app opens %s', async (bubble, path) => {
  const { openOutsideBubble } = await load(bubble, listed);
  await openOutsideBubble(place(path));
  expect([openInFullApp.mock.calls, openBubble.mock.calls]).toEqual([[[path]], []]);
});

test('a new chat from a bubble becomes one, too, with the words that it was given', async () => {
  const { openOutsideBubble } = await load('/t/abc?bubble=1');
  const { newChatDraftKey, readDraft } = await import('~/core/sessions/drafts/drafts');
  const newChat = { pathname: '/new', search: '', hash: '', state: null };
  const state = { carry: { text: 'Plant the beans', at: 1 } };
  await openOutsideBubble({ ...newChat, search: '?cwd=%2Fhome', state });
  await openOutsideBubble(newChat);
  // The marker joins an existing query with & and otherwise starts one with ?.
  expect(openInFullApp.mock.calls).toEqual([['/new?cwd=%2Fhome&bubble=new'], ['/new?bubble=new']]);
  expect(readDraft(newChatDraftKey).text).toBe('Plant the beans');
});

// The last column holds the results for a chat with a person and for any other chat.
test.each([
  ['', 'full', [false, false]],
  ['1', 'full', [true, true]],
  ['people', 'light', [true, false]],
  ['1', 'conv', [false, false]],
])('with the choice "%s" on a phone with %s bubbles', async (choice, shape, opens) => {
  const stored = { 'mivora.bubble.byDefault': choice, 'mivora.bubbles.shape': shape };
  const { opensInBubbleByDefault } = await load('/', undefined, stored);
  expect([opensInBubbleByDefault(true), opensInBubbleByDefault(false)]).toEqual(opens);
});
