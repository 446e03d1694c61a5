/*
 * Runs a thread's actions against a simulated server and checks three things: the requests that
 * went out, what the thread's view and stored sends then say, and what is left in the composer's
 * box. `openThread` starts the core, then loads the thread and builds its actions. The tests
 * import further core modules themselves after that, so that they work on the same state as the
 * actions. An action's outcome is an empty string on success and otherwise the error to show.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import type { ServerMessage } from '~/core/model/messageTypes';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';
import { createTestActions } from './testThreadActions';

afterEach(() => vi.useRealTimers());

const said = (id: string, text: string): ServerMessage => ({
  id,
  role: 'user',
  at: 1,
  parts: [{ type: 'text', text }],
});

/** The actions of a thread with these messages, whose server responds with `answers`, by path. */
async function openThread(answers: Record<string, object | number>, isRoom = false) {
  // A path without an entry gets an empty object, which passes for success. The entry is looked up
  // at each request, so a test can change an answer between two calls.
  const { sent } = await startCore(pairedWithBoth(), ({ path }) => answers[path] ?? {});
  const { LiveThread } = await import('~/core/thread/LiveThread');
  const thread = new LiveThread('t');
  const { actions, page, followed } = await createTestActions(thread, { isRoom });
  return {
    actions,
    page,
    followed,
    // Replaces the thread's messages and doesn't add to them.
    says: (...messages: ServerMessage[]) => thread.view.set((view) => ({ ...view, messages })),
    retracted: () => [...thread.view.get().retracted],
    unsent: () => [...thread.view.get().unsent],
    // Leaves out what was sent to any server but `home`.
    requests: () => sent.filter(({ to }) => to === home).map(({ path, body }) => [path, body]),
  };
}

test('a message moves only when the other thread has taken it', async () => {
  const message = { id: 'm', text: 'Not here' };
  // The request itself succeeds here. The failure is in its list, and its text becomes the
  // outcome.
  const refused = await openThread({ '/session/forward': { sent: [], failed: [{ error: 'It is full' }] } });
  expect(await refused.actions.move(message, 'other', refused.followed)).toBe('It is full');
  expect([refused.retracted(), refused.followed.goTo.mock.calls]).toEqual([[], []]);

  const taken = await openThread({ '/session/forward': { sent: ['other'], failed: [] } });
  expect(await taken.actions.move(message, 'other', taken.followed)).toBe('');
  // The order matters: the message is taken back here only after the other thread has it, so a
  // failure in between leaves it in both rather than in neither.
  expect(taken.requests()).toEqual([
    ['/session/forward', { session: 't', id: 'm', text: 'Not here', to: ['other'], move: true }],
    ['/session/retract', { session: 't', id: 'm', text: 'Not here' }],
  ]);
  expect(taken.retracted()).toEqual(['m']);
  expect(taken.followed.goTo.mock.calls[0]?.[0]).toMatchObject({ path: '/t/other' });
});

test('a move that is tried again does not forward the message twice', async () => {
  const answers = { '/session/forward': { sent: ['other'], failed: [] }, '/session/retract': 500 as object | number };
  const { actions, followed, requests } = await openThread(answers);
  const move = () => actions.move({ id: 'm', text: 'Not here' }, 'other', followed);
  expect(await move()).not.toBe('');
  // The second try finds a server that can retract. It has to remember that the forward went
  // through, hence one forward and two retractions.
  answers['/session/retract'] = {};
  expect(await move()).toBe('');
  expect(requests().map(([path]) => path)).toEqual(['/session/forward', '/session/retract', '/session/retract']);
});

test.each([true, false])('a new chat begins beside the thread, whether the user waits for it: %s', async (waits) => {
  const { actions, page, followed } = await openThread({});
  const { newChatDraftKey, readDraft } = await import('~/core/sessions/drafts/drafts');
  // The thread belongs to `other`, so the new chat has to begin on that server too.
  (await import('~/core/net/routing/threadServers')).rememberThreadServer('t', other);
  page.thread.view.set((view) => ({ ...view, cwd: '/boat' }));
  await actions.move({ id: 'm', text: 'Not here' }, 'new', { ...followed, isAwaited: () => waits });
  const { text, choices } = readDraft(newChatDraftKey);
  // For a user who waits, folder and server travel in the address, with '/boat' encoded as
  // '%2Fboat'. Otherwise the address is bare and the stored draft holds them.
  const path = waits ? `/new?cwd=%2Fboat&server=${encodeURIComponent(other)}` : '/new';
  expect(followed.goTo.mock.lastCall?.[0]).toMatchObject({ path });
  if (!waits) expect([text, choices]).toMatchObject(['Not here', { server: other, form: { folder: '/boat' } }]);
});

test('forwarding reports how many chats could not take the message', async () => {
  const { actions, page } = await openThread({
    '/session/forward': { sent: ['a', 'b'], failed: [{ error: 'No' }] },
  });
  // The outcome is empty although one chat failed, because the note already tells of it: two were
  // sent and one was not.
  expect(await actions.forward({ id: 'm', text: 'News' }, ['a', 'b', 'c'])).toBe('');
  expect(page.showNote).toHaveBeenCalledWith({
    text: expect.stringContaining('Forwarded to 2; 1 could not take it.'),
    failed: true,
  });
});

test('undo finds the newest message with its text', async () => {
  const agent = await openThread({});
  // '1' and '2' both match, since the spaces around ' Yes ' don't count. The later one is taken.
  agent.says(said('1', 'Yes'), said('2', ' Yes '), said('3', 'No'));
  await agent.actions.undo('Yes');
  expect(agent.retracted()).toEqual(['2']);
});

test('a message on its way shows as taken back at once, and one that never left needs no request', async () => {
  const { actions, requests } = await openThread({});
  const { addSend, loadPendingSends, markFailed } = await import('~/core/sessions/sends/sends');
  // A send that is marked as failed is simply dropped from the pending ones.
  markFailed('t', addSend('t', { text: 'No' }), { error: 'Full' });
  await actions.undo('No');
  const retractions = () => requests().filter(([path]) => path === '/session/retract');
  expect([retractions(), loadPendingSends('t')]).toEqual([[], []]);
  addSend('t', { text: 'Yes' });
  const undone = actions.undo('Yes');
  // Checked before the action is awaited: the mark must be there while the request is still under
  // way.
  expect(loadPendingSends('t')).toMatchObject([{ takenBack: true }]);
  expect(await undone).toBe('');
  // The request has no id, because the thread has not echoed the message yet.
  expect(retractions()).toEqual([['/session/retract', { session: 't', text: 'Yes' }]]);
});

test('if a message can’t be taken back for editing, what was in the box returns there', async () => {
  const { actions, page } = await openThread({ '/session/retract': 500 });
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const box = boxOf('t');
  box.write('Half written');
  // The page's box is a mock. Passing its `put` on to the real box lets the test read what the
  // action leaves there.
  page.box.put.mockImplementation((text: string) => box.put({ text }));
  expect(await actions.changeOwn({ id: '1', text: 'Yes' })).not.toBe('');
  expect(box.text()).toBe('Half written');
});

test('a reply closes the thread that is docked over the page, which would get the words', async () => {
  const { actions } = await openThread({});
  const { dockedThread, openTalkDock } = await import('~/speech/player/playerSlots');
  vi.stubGlobal('document', { querySelector: () => null });
  // Without this, the stubbed `document` could still be there in the tests that follow.
  onTestFinished(() => void vi.stubGlobal('document', undefined));
  openTalkDock({ session: 'docked' });
  actions.replyTo({ id: '1', text: 'Coming?' });
  expect(dockedThread()).toBe('');
});

test('an old message that is written anew joins no words for another one', async () => {
  const { actions, page } = await openThread({});
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const { waitingStore } = await import('~/core/sessions/drafts/drafts');
  const box = boxOf('t');
  page.box.put.mockImplementation((text: string) => box.put({ text }));
  box.setTarget({ id: '9', text: 'Delete it?' });
  box.write('Yes');
  actions.writeAnew('Run the tests');
  expect([box.text(), box.target()]).toEqual(['Run the tests', null]);
  // The half-written answer waits together with the message it replies to, so it neither gets lost
  // nor mixes with the new text.
  expect(waitingStore('t').get()).toMatchObject([{ text: 'Yes', replyTo: { id: '9' } }]);
  // Unchanged, it is no draft.
  vi.stubGlobal('document', { querySelector: () => null });
  onTestFinished(() => void vi.stubGlobal('document', undefined));
  actions.writeAnew('Run the tests');
  // This moves the box on from text that nobody has edited. Such text must not join the waiting
  // drafts, so 'Yes' stays the only one.
  actions.replyTo({ id: '3', text: 'Run the tests', branch: 'before' });
  actions.writeFor(null);
  const texts = waitingStore('t')
    .get()
    .map(({ text }) => text);
  expect([box.text(), texts.filter(Boolean)]).toEqual(['', ['Yes']]);
});

// Each row gives what the box holds when the retraction fails, what must be left, and the id of
// the message it still answers. The untouched old text goes, and a new paragraph behind it stays
// without the reply target. Old text that was edited stays whole and keeps its target.
test.each([
  ['Yes', '', undefined],
  ['Yes\n\nMilk', 'Milk', undefined],
  ['Yes, at six', 'Yes, at six', '9'],
])('if an answer can’t be taken back for editing, of “%s” only “%s” is left', async (typed, words, answered) => {
  const { actions, page } = await openThread({ '/session/retract': 500 });
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const box = boxOf('t');
  page.box.put.mockImplementation((text: string) => box.put({ text }));
  const changing = actions.changeOwn({ id: '1', text: 'Yes', replyTo: { id: '9', text: 'Coming?' } });
  // Written while the retraction is still under way, as by a user who types on at once.
  box.write(typed);
  expect(await changing).not.toBe('');
  expect([box.text(), box.target()?.id]).toEqual([words, answered]);
});

test('a message that people have is deleted for all of them', async () => {
  // `true` makes the thread a room. There the message is unsent rather than retracted, and the
  // view keeps it in a separate list.
  const { actions, requests, unsent, retracted } = await openThread({}, true);
  expect(await actions.retract({ id: '1', text: 'At six' })).toBe('');
  expect(requests()).toEqual([['/session/unsend', { session: 't', id: '1' }]]);
  expect([unsent(), retracted()]).toEqual([['1'], []]);
});

// The second column is laid over a view that waits for the agent. The message is taken back only
// in the first row, where the agent has neither started to work nor asked anything.
test.each([
  ['has not begun', {}, ['/session/stop', '/session/retract']],
  ['works', { state: 'working' }, ['/session/stop']],
  ['asks something', { approval: { key: 'k', kind: 'question', options: [], questions: [] } }, ['/session/stop']],
] as const)('a Stop while the agent %s', async (_, view, expected) => {
  const { actions, page, requests } = await openThread({});
  const { addSend, markSent } = await import('~/core/sessions/sends/sends');
  markSent('t', addSend('t', { text: 'And the tides' }));
  page.thread.view.set((now) => ({ ...now, transport: 'stream', state: 'waiting', ...view }) as typeof now);
  await actions.stopTurn('auto');
  expect(requests().map(([path]) => path)).toEqual(expected);
});

test('a Stop counts although the server keeps the message that the agent was about to take up', async () => {
  const { actions } = await openThread({ '/session/retract': 409 });
  const { addSend, loadPendingSends, markSent } = await import('~/core/sessions/sends/sends');
  markSent('t', addSend('t', { text: 'And the tides' }));
  await actions.stopTurn('auto');
  // The refused retraction must not leave the message marked as taken back, since the server still
  // has it.
  expect(loadPendingSends('t')).toMatchObject([{ text: 'And the tides', takenBack: undefined }]);
});

test('“Send now” counts once, so that it never stops the turn that has begun with the message', async () => {
  const { actions, requests } = await openThread({});
  const { addSend, findSend, markSent } = await import('~/core/sessions/sends/sends');
  const { stepOf } = await import('~/core/sessions/sends/echoes');
  // Only the date is faked. Real timers go on, which `expect.poll` needs.
  vi.useFakeTimers({ toFake: ['Date'] });
  const id = addSend('t', { text: 'And the tides' });
  markSent('t', id, 'queued');
  vi.setSystemTime(Date.now() + 3_600_000);
  actions.sendNow();
  // The second call comes before the first request can have been answered, so the action has to
  // know by itself that it has already run.
  actions.sendNow();
  await expect.poll(() => findSend('t', id)?.waiting).toBeUndefined();
  const send = findSend('t', id);
  expect(send && stepOf(send)).toBe('accepted');
  expect(requests()).toEqual([['/session/stop', { session: 't', speech: 'keep' }]]);
});
