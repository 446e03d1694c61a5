/*
 * Runs first messages against stubbed servers to check when the words count as sent, when they
 * return to their box, and when the pending message gives way to the thread. A request without a
 * person goes through /ask; one with a person finds the chat at /contacts/bo/text first, then
 * sends the words through /reply. The outcome is read back from the pending sends and the draft
 * box that sendFirstMessage works on. Its modules are imported inside the tests, after startCore
 * has set up the stored pairings.
 */
import { expect, test } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';
import { nowSeconds } from '~/lib/time';

const form = { tags: [] };
/**
 * The way names no room, so the chat has to be looked up before the text can leave.
 */
const toBo = {
  choices: { server: home, person: { id: 'bo', name: 'Bo' }, form },
  way: { service: 'sms', address: '1' },
};
const toAgent = { choices: { server: home, form } };

// If the lookup fails, nothing has left and the words go back to the box. A failing /reply comes
// after onLeave, so the words stay with the pending send, marked unanswered, and the box is empty.
test.each([
  ['the chat could not be made', '/contacts/bo/text', undefined],
  ['its answer was lost', '/reply', true],
])('a first text to a person is uncertain only once it has left: %s', async (_, lost, unanswered) => {
  await startCore(pairedWithBoth(), ({ path }) => (path === lost ? 'down' : { session: 's' }));
  const { sendFirstMessage } = await import('./startChat');
  const { loadPendingSends } = await import('~/core/sessions/sends/sends');
  const { boxOf } = await import('~/core/sessions/drafts/box');
  await expect(sendFirstMessage('Dinner?', toBo as never, { showStatus() {} })).rejects.toThrow();
  const [failed] = loadPendingSends('(new chat)');
  expect([failed?.unanswered, boxOf('(new chat)').text()]).toEqual([unanswered, unanswered ? '' : 'Dinner?']);
});

test('a text that is cancelled while its chat is still being found is not sent', async () => {
  let cancel = () => {};
  const { sent } = await startCore(pairedWithBoth(), () => {
    cancel();
    return { session: 's' };
  });
  const { sendFirstMessage } = await import('./startChat');
  const { discardSend, loadPendingSends } = await import('~/core/sessions/sends/sends');
  // The stub runs this during the lookup. onLeave then finds no send with that id and aborts, so
  // /reply is never requested.
  cancel = () => discardSend('(new chat)', loadPendingSends('(new chat)')[0]?.id ?? '');
  expect(await sendFirstMessage('Dinner?', toBo as never, { showStatus() {} })).toBeNull();
  expect(sent.map(({ path }) => path)).toEqual(['/contacts/bo/text']);
});

const minute = 60;
const week = 7 * 24 * 60 * minute;
/** The messages of a thread: their words, and how long ago they were written, in seconds. */
type Thread = [string, number][];

// An agent's chat is handed over with begins, so a lone new message counts as the first one even
// if its words differ. A person may have got the same words before, so there they must match and
// be recent: the Hi of a minute ago doesn't count, the one of 0 seconds ago does.
test.each<[string, typeof toAgent, string, Thread, boolean]>([
  ['that the server has put into its own words', toAgent, 'Hi', [['Looking at: Home. Hello', 0]], false],
  ['that the server has written', toAgent, '', [['Write the AGENTS.md', 0]], false],
  [
    'that was added to an older thread',
    toAgent,
    'Hi',
    [
      ['Go on', minute],
      ['Line 3:\nHi', 0],
    ],
    false,
  ],
  [
    'that an older thread doesn’t show yet',
    toAgent,
    'Hi',
    [
      ['Hi', minute],
      ['Go on', 0],
    ],
    true,
  ],
  [
    'to a person who got the same before',
    toBo,
    'Hi',
    [
      ['Hi', week],
      ['Hi', minute],
    ],
    true,
  ],
  [
    'to a person who has it',
    toBo,
    'Hi',
    [
      ['Hi', minute],
      ['Hi', 0],
    ],
    false,
  ],
  ['to a person who got another one from elsewhere', toBo, 'Hi', [['Hi, it’s me', 0]], true],
])('a first message stands in its thread until that shows it: one %s', async (_, request, text, thread, stands) => {
  await startCore(pairedWithBoth(), () => ({ session: 's' }));
  const { sendFirstMessage } = await import('./startChat');
  const { loadPendingSends, takeEchoes } = await import('~/core/sessions/sends/sends');
  await sendFirstMessage(text, { ...request, options: {} } as never, { showStatus() {} });
  const messages = thread.map(([words, ago], id) => ({
    id: String(id),
    role: 'user' as const,
    at: nowSeconds() - ago,
    parts: [{ type: 'text' as const, text: words }],
  }));
  takeEchoes('s', messages);
  expect(loadPendingSends('s')).toHaveLength(stands ? 1 : 0);
});

test('words that are taken up while a chat starts don’t move it to their own place', async () => {
  const { sent } = await startCore(pairedWithBoth(), ({ path }) => {
    if (path === '/ask') takeUp();
    return { session: 's' };
  });
  const { sendFirstMessage } = await import('./startChat');
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const box = boxOf('(new chat)');
  let latest = { ...toAgent, options: { cwd: '/boat' } };
  // Other words give the box another draft id, so sendFirstMessage stops following the latest
  // options. Otherwise /garden, which differs from /boat on the same server, would discard the
  // session and ask again.
  const takeUp = () => {
    box.show(box.keep({ text: 'Water the plants' }));
    latest = { ...toAgent, options: { cwd: '/garden' } };
  };
  box.write('Check the moorings');
  const deps = { showStatus() {}, latest: () => latest as never };
  await sendFirstMessage('Check the moorings', latest as never, deps, { fromBox: true });
  const asked = sent.filter(({ path }) => path === '/ask').map(({ body }) => body);
  expect(asked).toMatchObject([{ cwd: '/boat' }]);
  expect(box.text()).toBe('Water the plants');
});
