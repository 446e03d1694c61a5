/*
 * Runs the message operations against a started test core whose server gives canned answers,
 * covering move, forward and undo. Each test opens a thread through one helper, calls an
 * operation, and then compares the requests to the home server, the messages marked as retracted,
 * and the notes or navigation that followed. The view is a real store, so messages can be put into
 * it while an operation is still waiting.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';
import type { ThreadDeps } from './threadDeps';

// The undo test switches to fake timers; they are put back here so that this happens even when an
// assertion throws.
afterEach(() => vi.useRealTimers());

const said = (id: string, text: string) => ({ id, role: 'user', at: 1, parts: [{ type: 'text', text }] });

/** The operations of a thread with these messages, whose server responds with `answers`, by path. */
async function openThread(answers: Record<string, object | number>, isRoom = false) {
  const { sent } = await startCore(pairedWithBoth(), ({ path }) => answers[path] ?? {});
  const { createStore } = await import('~/lib/store');
  const { messageOperations } = await import('./messageOperations');
  const view = createStore<{ messages: object[]; retracted: Set<string> }>({ messages: [], retracted: new Set() });
  const marked: string[] = [];
  const deps = { showNote: vi.fn(), hideMessage: vi.fn(), navigate: vi.fn(), isRoom };
  const thread = { view, markRetracted: ({ id = '' }) => marked.push(id) };
  // Holds just the fields that the operations under test read, hence the cast.
  const operations = messageOperations({ ...deps, session: 't', thread } as unknown as ThreadDeps);
  const requests = () => sent.filter(({ to }) => to === home).map(({ path, body }) => [path, body]);
  return { operations, deps, view, marked, requests };
}

test('a message moves only when the other thread has taken it', async () => {
  const message = { id: 'm', text: 'Not here' };
  const refused = await openThread({ '/session/forward': { sent: [], failed: [{ error: 'It is full' }] } });
  expect(await refused.operations.move?.(message, 'other')).toBe('It is full');
  // A refused forward must stop before the retraction, or the message would be gone from both
  // threads.
  expect([refused.marked, refused.deps.navigate.mock.calls]).toEqual([[], []]);

  const taken = await openThread({ '/session/forward': { sent: ['other'], failed: [] } });
  expect(await taken.operations.move?.(message, 'other')).toBe('');
  expect(taken.requests()).toEqual([
    ['/session/forward', { session: 't', id: 'm', text: 'Not here', to: ['other'], move: true }],
    ['/session/retract', { session: 't', id: 'm', text: 'Not here' }],
  ]);
  expect(taken.marked).toEqual(['m']);
  expect(taken.deps.navigate.mock.calls[0]?.[0]).toBe('/t/other');
});

test('forwarding reports how many chats could not take the message', async () => {
  const { operations, deps } = await openThread({
    '/session/forward': { sent: ['a', 'b'], failed: [{ error: 'No' }] },
  });
  expect(await operations.forward?.({ id: 'm', text: 'News' }, ['a', 'b', 'c'])).toBe('');
  expect(deps.showNote).toHaveBeenCalledWith({ text: 'Forwarded to 2; 1 could not take it.', failed: true });
});

test('undo finds the message by its text; in a room it unsends it once it is echoed', async () => {
  const agent = await openThread({});
  // Message 2 matches because spaces are collapsed, and it wins over 1 because the search runs
  // from the end. Message 3 is newer but has another text.
  agent.view.set((now) => ({ ...now, messages: [said('1', 'Yes'), said('2', ' Yes '), said('3', 'No')] }));
  await agent.operations.undo?.('Yes');
  expect(agent.marked).toEqual(['2']);

  vi.useFakeTimers();
  const room = await openThread({}, true);
  const undone = room.operations.undo?.('Yes');
  // The echo is looked for every 200 ms, so several lookups have failed by now, well before the
  // wait of about 5 seconds runs out.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(room.requests()).toEqual([]);
  room.view.set((now) => ({ ...now, messages: [said('4', 'Yes')] }));
  await vi.advanceTimersByTimeAsync(200);
  await undone;
  expect(room.requests()).toEqual([['/session/unsend', { session: 't', id: '4' }]]);
  expect(room.deps.hideMessage).toHaveBeenCalledWith('4');
});
