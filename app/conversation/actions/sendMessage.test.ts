/*
 * Runs the send action against a fake server and checks what the user is left with. For each table
 * row, `send` starts a fresh core, thread and set of actions, then flattens the outcome into one
 * object that the row matches in part. The last test instead interrupts a send of three files
 * halfway. In both, the thread and store modules are imported dynamically, after startCore has
 * run.
 */
import { expect, test } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';
import type { SendOptions } from './sendMessage';
import { createTestActions } from './testThreadActions';

/**
 * A Response body can be read only once, so every refused row builds its own.
 */
const refusal = (status: number, body: object) => Response.json({ ok: false, ...body }, { status });

/** Sends a text into a fresh thread whose server responds to every POST with `answer`. */
async function send(text: string, options: SendOptions, answer: object | 'down') {
  // Draft requests succeed whatever the row says, so a refusal or an outage hits only the others.
  const { sent } = await startCore(pairedWithBoth(), ({ path }) => (path === '/draft' ? {} : answer));
  const { LiveThread } = await import('~/core/thread/LiveThread');
  const { loadPendingSends } = await import('~/core/sessions/sends/sends');
  const { threadServer } = await import('~/core/net/routing/threadServers');
  const { actions, page, followed } = await createTestActions(new LiveThread('t'));
  const ok = await actions.send(text, options);
  // A waiting reason hides the state, so a held message reads 'busy'. A last showNote(null) gives
  // an undefined note, the same as no note at all.
  return {
    ok,
    path: sent.find(({ method }) => method === 'POST')?.path,
    pending: loadPendingSends('t').map(({ state, waiting }) => waiting ?? state),
    note: page.showNote.mock.lastCall?.[0]?.text,
    opened: followed.goTo.mock.lastCall?.[0].path,
    nextGoesTo: threadServer('t'),
  };
}

const edit = { replyTo: { id: 'm', text: 'Old', edit: true } };
const branch = { replyTo: { id: 'm', text: 'Old', branch: 'history' as const } };

test.each<[string, string, SendOptions, object | 'down', Partial<Awaited<ReturnType<typeof send>>>]>([
  ['a message', 'Hi', {}, {}, { ok: true, path: '/reply', pending: ['sent'], note: undefined }],
  ['a message that must wait', 'Hi', {}, { held: true, busy: true }, { ok: true, pending: ['busy'] }],
  ['a refused message', 'Hi', {}, refusal(500, {}), { ok: false, pending: ['failed'] }],
  ['an unanswered message', 'Hi', {}, 'down', { ok: false, pending: ['failed'] }],
  ['words that the agent did not take', 'Hi', {}, refusal(502, { submitted: false }), { pending: ['untaken'] }],
  ['a thread that goes on elsewhere', 'Hi', {}, { forwarded: { server: other } }, { ok: true, nextGoesTo: other }],
  ['a frozen thread', 'Hi', {}, refusal(409, { code: 'frozen', owner_error: 'Moved' }), { ok: false, note: 'Moved' }],
  ['a rename', '/rename  My   name', {}, { title: 'My name' }, { ok: true, path: '/rename', pending: [] }],
  ['a bare rename command', '/rename', {}, {}, { path: '/reply' }],
  ['a refused rename', '/rename X', {}, refusal(500, {}), { ok: false, pending: [] }],
  ['an edit', 'New', edit, {}, { ok: true, path: '/session/edit', pending: [] }],
  ['a refused edit', 'New', edit, refusal(500, { error: 'no' }), { ok: false, note: 'Not changed — no.', pending: [] }],
  ['a branch', 'Try', branch, { session: 'n' }, { ok: true, path: '/session/branch', opened: '/t/n' }],
  ['a refused branch', 'Try', branch, refusal(500, {}), { ok: false, pending: [], opened: undefined }],
])('%s', async (_name, text, options, answer, expected) => {
  // Fields a row omits go unchecked, but an explicit undefined must match, and arrays must agree
  // in length: `pending: []` means nothing is left.
  expect(await send(text, options, answer)).toMatchObject(expected);
});

test('of files that leave one after another, one that was taken back meanwhile stays here', async () => {
  await startCore(pairedWithBoth());
  const { LiveThread } = await import('~/core/thread/LiveThread');
  const { loadPendingSends } = await import('~/core/sessions/sends/sends');
  const { actions } = await createTestActions(new LiveThread('phone.ann'), { isRoom: true });
  // Not awaited: all three sends are stored before the first request is answered, so index 1 below
  // is already b.png.
  const sending = actions.send('Shared file: /a.png\nShared file: /b.png\nShared file: /c.png');
  const tried = () => loadPendingSends('phone.ann').map(({ text }) => text);
  expect(await actions.retract({ sendId: loadPendingSends('phone.ann')[1]?.id, text: '' })).toBe('');
  // The loop looks up each waiting id again before its turn, so it skips b.png and still sends
  // c.png.
  await sending;
  expect(tried()).toEqual(['Shared file: /a.png', 'Shared file: /c.png']);
});
