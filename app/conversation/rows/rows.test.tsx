/*
 * Renders conversations in a browser and checks what their rows offer and what the keys call. The
 * show helper builds timeline items from a partial input, wraps them in test actions and returns a
 * way to render the next input. Tests then press keys by their exact names and look at spies on
 * the actions, at the draft box or at the page.
 */
import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ThreadActionsContext } from '~/conversation/actions/context';
import type { Participants } from '~/conversation/actions/ThreadActions';
import { createTestActions } from '~/conversation/actions/testThreadActions';
import { TimelineBuilder, type TimelineBuildInput } from '~/conversation/timeline/timeline';
import { captureNoteFromThread } from '~/core/api/organiser/org';
import type { ServerMessage } from '~/core/model/messageTypes';
import { normalizeFeatures, storeFeatures } from '~/core/net/features/features';
import { currentServerBase } from '~/core/servers/serverBase';
import { boxOf } from '~/core/sessions/drafts/box';
import type { PendingSend } from '~/core/sessions/sends/sends';
import { LiveThread } from '~/core/thread/LiveThread';
import { setLateFailures } from '~/lib/async/lateFailure';
import { leaveAndReturn } from '~/lib/testing/leaveAndReturn';
import { pressOn } from '~/shell/gestures/testPointer';
import { render } from '~/shell/ui/render';
import { AgentMessageRow } from './AgentMessageRow';
import { Messages } from './Messages';
import { ReplyStrip } from './ReplyStrip';
import { UserMessageRow } from './UserMessageRow';

// Vitest hoists this above the imports, so the reply menu gets the mocked module too and a test
// can decide how saving a note ends.
vi.mock('~/core/api/organiser/org');

/**
 * The time is in seconds, hence the division.
 */
const says = (role: ServerMessage['role'], id: string, text: string): ServerMessage => ({
  id,
  role,
  at: Date.now() / 1000,
  parts: [{ type: 'text', text }],
});
/**
 * The time is one second after the epoch, so a test in which the age of a send matters must give
 * its own.
 */
const send = (id: string, state: PendingSend['state']): PendingSend => ({
  id,
  text: `Send ${id}`,
  at: 1,
  before: [],
  state,
});

const rows = { user: UserMessageRow, assistant: AgentMessageRow };
const nothing = { session: 's', messages: [], approval: null, live: null, liveId: null, optimistic: [] };

/** Renders a conversation. */
async function show(first: Partial<TimelineBuildInput>, who?: Partial<Participants>, session = 's') {
  // One builder serves all renders of a test, as the input changes.
  const builder = new TimelineBuilder();
  const { actions, page: shown } = await createTestActions(new LiveThread(session), who);
  const conversation = (input: Partial<TimelineBuildInput>) => {
    const items = builder.build({ ...nothing, ...input });
    const element = (
      <ThreadActionsContext value={actions}>
        <Messages items={items} rows={rows} />
      </ThreadActionsContext>
    );
    return <RouterProvider router={createMemoryRouter([{ path: '*', element }])} />;
  };
  const rerender = await render(conversation(first));
  // A later input is laid over the empty one, not over the first, so whatever should persist, such
  // as inRoom, has to be passed again.
  return { actions, box: shown.box, rerender: (input: Partial<TimelineBuildInput>) => rerender(conversation(input)) };
}
/**
 * The exact match keeps "Cancel" apart from "Cancel?", and "Edit" from "Edit as new".
 */
const key = (name: string) => page.getByRole('button', { name, exact: true });

test('a failed send can be retried or discarded; one that the agent did not take can only be dismissed', async () => {
  const optimistic = [{ ...send('a', 'failed'), error: 'No way there' }, send('b', 'untaken')];
  const { actions } = await show({ optimistic });
  const retry = vi.spyOn(actions, 'retry').mockReturnValue();
  const discard = vi.spyOn(actions, 'discard').mockReturnValue(undefined);
  await expect.element(page.getByText('No way there')).toBeVisible();
  await expect.element(page.getByText('Not sent.')).toBeVisible();
  await key('Retry').click();
  await key('Discard').click();
  await key('OK').click();
  // The OK key of the untaken send goes through discard as well, which is why that has a second
  // call, with b.
  expect([retry.mock.calls, discard.mock.calls]).toEqual([[['a']], [['a'], ['b']]]);
});

test('a message that people’s server has accepted is never sent again, one that may have got lost is', async () => {
  const sent = { ...send('a', 'sent'), text: 'Six o’clock' };
  const { actions, rerender } = await show({ optimistic: [sent], inRoom: true });
  await expect.element(page.getByText('Six o’clock')).toBeVisible();
  // While the thread isn't loaded, a missing message proves nothing, so there is no alert yet.
  expect(page.getByRole('alert').query()).toBeNull();
  // Now the thread is known, and it isn't there.
  actions.page.thread.view.set((view) => ({ ...view, loaded: true, workingAt: 1 }));
  await expect.element(key('Discard')).toBeVisible();
  expect(key('Retry').query()).toBeNull();
  await rerender({ optimistic: [{ ...sent, unanswered: true }], inRoom: true });
  await expect.element(key('Retry')).toBeVisible();
});

test('the morning after, a message isn’t called lost before the server has told the thread again', async () => {
  // Puts the real clock back even if an expectation fails midway.
  onTestFinished(() => void vi.restoreAllMocks());
  const evening = Date.now();
  const { actions } = await show({ optimistic: [{ ...send('a', 'sent'), at: evening / 1_000 }] });
  const { view } = actions.page.thread;
  const tellThread = (workingAt: number) => view.set((now) => ({ ...now, loaded: true, workingAt }));
  tellThread(1);
  // The clock moves on by nine hours, so by age alone the message would count as lost.
  leaveAndReturn(() => vi.spyOn(Date, 'now').mockReturnValue(evening + 9 * 3_600_000));
  // Waits a frame, so that a key shown too early would be there to be found.
  await new Promise(requestAnimationFrame);
  expect(key('Retry').query()).toBeNull();
  // A new workingAt stands for the server telling the thread again.
  tellThread(2);
  await expect.element(key('Retry')).toBeVisible();
  // Once that is known, it stays so.
  leaveAndReturn();
  await new Promise(requestAnimationFrame);
  expect(key('Retry').query()).not.toBeNull();
});

test('the newest message is taken back by a second press, or for editing', async () => {
  // The first try is refused with a reason; the empty string lets the second one succeed.
  const refusals = ['It has begun', ''];
  const messages = [says('user', '1', 'First'), says('user', '2', 'Second')];
  const { actions, box, rerender } = await show({ messages });
  const retract = vi.spyOn(actions, 'retract').mockImplementation(async () => refusals.shift() ?? '');
  await key('Cancel').click();
  // The first press only asks, and the key's name changes to "Cancel?".
  expect(retract).not.toHaveBeenCalled();
  await key('Cancel?').click();
  expect(retract).toHaveBeenCalledWith({ id: '2', text: 'Second' });
  await expect.element(page.getByText('It has begun')).toBeVisible();
  // A refused cancel must leave the draft box alone.
  expect(box.put).not.toHaveBeenCalled();

  // The mocked put now also fills the real box, so the writing below acts on what the edit put
  // there.
  box.put.mockImplementation((text) => boxOf('s').put({ text }));
  await key('Edit').click();
  expect(box.put).toHaveBeenCalledWith('Second');
  await expect.poll(actions.takenBack.get).not.toBeNull();
  // Emptying the box and then writing other words gives up the message that was taken back for
  // editing.
  boxOf('s').write('');
  boxOf('s').write('Something else');
  await expect.poll(actions.takenBack.get).toBeNull();
  // With message 2 retracted, message 1 becomes the newest and gets the keys.
  await rerender({ messages, retracted: new Set(['2']) });
  await expect.element(page.getByText('Taken back')).toBeVisible();
  // It now belongs to the message before.
  await key('Edit').click();
  expect(box.put).toHaveBeenLastCalledWith('First');
});

test('what was asked of a reply is told elsewhere if it fails once the reply is out of the page', async () => {
  const tell = vi.fn();
  setLateFailures({ tell, retried() {} });
  // A placeholder until the promise below hands out its reject, which lets the test choose when
  // saving fails.
  let refuse = (_why: Error) => {};
  vi.mocked(captureNoteFromThread).mockReturnValue(
    new Promise((_, reject) => {
      refuse = reject;
    }),
  );
  const { rerender } = await show({ messages: [says('assistant', '1', 'Milk, eggs')] });
  await key('More for this reply').click();
  await page.getByRole('menuitem', { name: 'Save as a note' }).click();
  // The reply has to leave the page before the promise is rejected, or the failure would be shown
  // beside its keys.
  await rerender({ messages: [] });
  refuse(new Error('No notes here'));
  await expect.poll(() => tell.mock.calls).toEqual([[new Error('No notes here'), expect.anything()]]);
  expect(tell.mock.lastCall?.[1]).toMatchObject({ tried: 'Save as a note' });
});

test.each([
  ['/review', 'the pier', '/review the pier'],
  ['/review the pier', 'the pier', '/review the pier'],
  ['/review', '/review the pier', '/review the pier'],
  ['/review the pier - north', 'the pier\n- north', '/review the pier\n- north'],
  ['/review a.txt', 'a.txt\nShared file: /home/a.txt', '/review a.txt\n\nShared file: /home/a.txt'],
  [
    '/review a.txt Shared file: /home/a.txt',
    'a.txt\nShared file: /home/a.txt',
    '/review a.txt\n\nShared file: /home/a.txt',
  ],
  ['/compact', '', '/compact'],
])('the command %j with the words %j can be sent anew as it was typed', async (text, words, typed) => {
  // The second message makes the first an earlier one, which is what offers "Edit as new". For the
  // command "/review the pier - north", typedText finds the collapsed words at its end, cuts those
  // 16 characters and the space before them to leave "/review", and adds the words with their own
  // line break.
  const messages = [{ ...says('user', '1', words), command: { text } }, says('user', '2', 'Thanks')];
  const { box } = await show({ messages });
  await key('Edit as new').click();
  expect(box.put).toHaveBeenCalledWith(typed);
});

test('a photo with words can move to another chat, but not to a new one, which would get the words alone', async () => {
  const photo = { type: 'media' as const, kind: 'image' as const };
  const said = says('user', '1', 'At the pier');
  await show({ messages: [{ ...said, parts: [photo, ...said.parts] }], inRoom: true }, { isRoom: true });
  await page.getByTestId('my-move').click();
  // Waits for the lazily loaded sheet, since the missing entry for a new chat would prove nothing
  // before it is there.
  await expect.element(page.getByTestId('forward-find')).toBeVisible();
  expect(page.getByTestId('move-new').query()).toBeNull();
});

test('what was written in a chat that nobody can write in from here can’t be changed', async () => {
  const { actions } = await show({ messages: [says('user', '1', 'At six')] }, { isRoom: true }, 'local:1');
  // The reaction key shows that the row is rendered, so the absence of the others counts.
  await expect.element(page.getByTestId('my-react')).toBeVisible();
  expect(page.getByTestId(/^my-(cancel|edit|move)$/).all()).toEqual([]);
  // The sheet has its own keys to edit and unsend, and these must be missing too.
  actions.reactions.sheet.set('1');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  expect(page.getByTestId(/^(edit|unsend)-own$/).all()).toEqual([]);
});

test('a message that people have is edited where it stands', async () => {
  const { actions } = await show({ messages: [says('user', '1', 'At six')] }, { isRoom: true });
  // The spy lets the real method through; in a room, editing must not call it at all.
  const retract = vi.spyOn(actions, 'retract');
  await key('Edit').click();
  expect(boxOf('s').content()).toMatchObject({ words: 'At six', target: { id: '1', edit: true } });
  expect(retract).not.toHaveBeenCalled();
});

test('an own message without words can be cancelled, but not edited or moved', async () => {
  // Two messages without words cover both the newest and an earlier one. The pattern below has no
  // end mark, so it also catches my-edit-again.
  const messages = [says('user', '1', ''), says('user', '2', '')];
  await show({ messages });
  await expect.element(key('Cancel')).toBeVisible();
  expect(page.getByTestId(/^my-(edit|move|branch)/).all()).toEqual([]);
});

test('a photo without words is quoted as one, and can’t be edited', async () => {
  // Only the kind "file" is shown by its name, so this one is ignored and the label is "Photo".
  const parts = [{ type: 'media' as const, kind: 'image' as const, name: 'IMG-20260103-WA0004.jpg' }];
  const messages = [{ ...says('user', '1', ''), parts }];
  const { actions } = await show({ messages, inRoom: true }, { isRoom: true });
  actions.reactions.sheet.set('1');
  await expect.element(page.getByRole('dialog').getByText('Photo', { exact: true })).toBeVisible();
  await expect.element(page.getByRole('menuitem', { name: 'Unsend' })).toBeVisible();
  expect(page.getByTestId('edit-own').query()).toBeNull();
});

test('a program’s output shows without codes, and rewritten lines as they ended', async () => {
  const shell = {
    command: 'npm i',
    stdout: '9%\r100%\r\n\u001b[32m✓\u001b[39m \u001b]8;;https://a.test\u0007ok\u001b]8;;\u0007\n[done]',
    stderr: undefined,
  };
  await show({ messages: [{ ...says('user', '1', ''), shell }] });
  await expect.element(page.getByText('✓ ok')).toBeVisible();
  // A lone carriage return drops the "9%" before it, while one before a line feed stays. The
  // colour and link codes go, but "[done]" has no escape character and is kept.
  expect(page.getByText('✓ ok').element().textContent).toBe('100%\r\n✓ ok\n[done]');
});

/** Drags a finger to the right over a message, in these steps. Returns how the row looked before the release. */
function swipe(message: string, ...steps: number[]) {
  const row = document.querySelector(`[data-mid="${message}"]`) as Element;
  const finger = pressOn(row);
  for (const step of steps) finger.to(step, 0);
  // Read before the release, while the classes of the drag are still on the row.
  const look = row.className;
  finger.lift();
  return look;
}

test('swiping a message far enough to the right starts a reply', async () => {
  const messages = [says('user', '1', 'Words'), says('assistant', '2', 'See [it](https://a.test)')];
  const { actions } = await show({ messages, optimistic: [send('a', 'sending')] });
  const replyTo = vi.spyOn(actions, 'replyTo').mockReturnValue();
  // The finger passes the arming distance of 64 and comes back to 50, so the row is no longer
  // armed and its release starts nothing.
  expect(swipe('1', 20, 70, 50)).toMatch(/ swiping$/);
  // A send still under way can't be replied to, however far it is dragged.
  expect(swipe('s:local:a', 80)).not.toMatch(/swiping/);
  expect(replyTo).not.toHaveBeenCalled();
  expect(swipe('2', 20, 70)).toMatch(/swipe-armed/);
  // The quote holds the reply's plain words, with the link's address written out behind its text.
  expect(replyTo.mock.calls).toEqual([[{ id: '2', text: 'See it (https://a.test)', name: undefined }]]);
});

test('a mail is folded to its first words', async () => {
  await show({ messages: [says('user', '1', '[From Billing]\n\nHello there\nand more')] });
  const mail = page.getByTestId('mail-fold');
  // The sender and the first words are separate elements, so their texts join without a space.
  await expect.element(mail).toHaveTextContent('✉ Mail from BillingHello there');
  expect(page.getByText('and more').query()).toBeNull();
  await mail.click();
  await expect.element(page.getByText('and more')).toBeVisible();
});

test('choosing the chat’s own agent again removes the agent from the branch target', async () => {
  // The strip offers other agents only as the server's stored features allow, so these are set
  // before it renders.
  storeFeatures(currentServerBase(), normalizeFeatures({ convert: true, convert_targets: ['claude', 'codex'] }));
  const { actions } = await createTestActions(new LiveThread('s'), { agent: 'claude' });
  const writeFor = vi.spyOn(actions, 'writeFor').mockReturnValue();
  const to = { id: '1', text: 'Words', branch: 'history' as const, agent: 'codex' };
  await render(
    <ThreadActionsContext value={actions}>
      <ReplyStrip to={to} onClose={() => {}} />
    </ThreadActionsContext>,
  );
  await page.getByText('Claude', { exact: true }).click();
  // The key is passed with undefined to clear the earlier choice; toEqual would accept a target
  // without the key as well.
  expect(writeFor.mock.calls).toEqual([[{ ...to, agent: undefined }]]);
});
