/*
 * Tests the chips and the undo row together in a browser, joined by the real useSuggestions hook.
 * Conversation renders both around one set of thread actions, and show mounts it with spies for
 * posting, undoing and editing. Tests click, hold or type as a user would, then check the spies
 * and what is visible. Patterns come from mocks, so each test decides what a rewrite returns and
 * when.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ThreadActionsContext } from '~/conversation/actions/context';
import type { ThreadActions } from '~/conversation/actions/ThreadActions';
import { createTestActions } from '~/conversation/actions/testThreadActions';
import { type PatternResult, runPattern } from '~/core/api/conversations/patterns';
import { LiveThread } from '~/core/thread/LiveThread';
import type { ReplyAction, ReplySuggestion } from '~/core/thread/state';
import { sleep } from '~/lib/time';
import { setTipsOn } from '~/shell/tips/tips';
import { render } from '~/shell/ui/render';
import { usePatterns } from '~/speech/player/chips/patterns';
import { ReplyChips } from './ReplyChips';
import { SentChip } from './SentChip';
import { useSuggestions } from './useSuggestions';

// With spy the real module stays in place but its functions can be watched and overridden per
// test.
vi.mock('~/core/api/conversations/patterns', { spy: true });
vi.mock('~/speech/player/chips/patterns', { spy: true });

/**
 * One pattern of each kind, which is enough for a hold to open the menu.
 */
const patterns = [
  { name: 'polite', label: 'Polite', kind: 'tone' },
  { name: 'others', label: 'Other answers', kind: 'answers' },
];
const replies: ReplySuggestion[] = [
  { text: 'Yes', source: 'model' },
  { text: 'Only Bergen', source: 'agent', agent: 'Claude' },
];
/**
 * With the draft off, replies and actions alone decide whether the block appears.
 */
const noDraft = { on: false, replies: [], busy: false, note: undefined, draft: () => {} };
const context = () => 'Which port?';

// Set anew each time, since one test turns tips on and another empties the patterns.
beforeEach(() => {
  setTipsOn(false);
  vi.mocked(usePatterns).mockReturnValue(patterns);
});

interface ConversationProps {
  suggestions: ReplySuggestion[];
  thread: ThreadActions;
  post: () => Promise<boolean>;
  actions: ReplyAction[];
  onAction: () => Promise<void>;
}

/**
 * The undo row is keyed by the time of the undo, so a second sent suggestion mounts a new row with
 * its own countdown and a closed tone list.
 */
function Conversation({ suggestions, thread, post, actions, onAction }: ConversationProps) {
  const chips = useSuggestions({ suggestions, asking: false, post, fill: thread.fill });
  return (
    <ThreadActionsContext value={thread}>
      <ReplyChips chips={chips} draft={noDraft} actions={actions} onAction={onAction} context={context} />
      {/* Away from the chips: a click near a tapped chip is swallowed for a moment. */}
      <div style={{ marginTop: 200 }}>
        {chips.undo && <SentChip key={chips.undo.at} sent={chips.undo} chips={chips} context={context} />}
      </div>
    </ThreadActionsContext>
  );
}

async function show({ post = vi.fn(async () => true), actions = [] as ReplyAction[] } = {}) {
  const onAction = vi.fn();
  const { actions: thread, page } = await createTestActions(new LiveThread('s'));
  const undo = vi.spyOn(thread, 'undo').mockResolvedValue('');
  const changeSent = vi.spyOn(thread, 'changeSent').mockResolvedValue('');
  const props = { thread, post, actions, onAction };
  const rerender = await render(<Conversation {...props} suggestions={replies} />);
  // A tap that comes at once was aimed at what stood there before.
  await sleep(850);
  // Stands for the next reply arriving: same thread and spies, other suggestions. The actions stay
  // as they were unless new ones are given.
  const offer = (next: ReplySuggestion[], nextActions = actions) =>
    rerender(<Conversation {...props} suggestions={next} actions={nextActions} />);
  return { undo, changeSent, fill: page.box.put, post, onAction, offer };
}
const key = (name: string) => page.getByRole('button', { name });
const item = (name: string) => page.getByRole('menuitem', { name });
/**
 * The pointer stays down for 700 ms, long enough to count as a hold and not as a tap.
 */
const hold = (name: string) => key(name).click({ delay: 700 });
const undoRow = page.getByTestId('chip-undo');

test('a suggestion is sent once and can be edited; its set is not offered again until there was another', async () => {
  const { post, changeSent, offer } = await show();
  await key('Only Bergen').click();
  expect(post.mock.calls).toEqual([['Only Bergen', 'agent']]);
  await key('Edit').click();
  expect(changeSent.mock.calls).toEqual([['Only Bergen']]);
  await expect.element(undoRow).not.toBeInTheDocument();
  await expect.element(key('Only Bergen')).not.toBeInTheDocument();
  // The empty set in between is what makes the same two replies count as a new offer.
  await offer([]);
  await offer(replies);
  await expect.element(key('Only Bergen')).toBeVisible();
});

test('the keyboard sends too; a send that throws leaves no undo row and puts the text into the box', async () => {
  const { post, fill } = await show({ post: vi.fn(() => Promise.reject(new Error('down'))) });
  // Enter on a focused button causes a click without a pointer press, which takes the onClick path
  // of the chip and not the one for taps.
  (key('Yes').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(post.mock.calls).toEqual([['Yes', undefined]]);
  await expect.element(undoRow).not.toBeInTheDocument();
  expect(fill).toHaveBeenCalledWith('Yes');
});

test('without patterns, holding a chip puts its text into the box', async () => {
  // Without tones and answers, a hold has no menu to open and falls back to filling the box.
  vi.mocked(usePatterns).mockReturnValue([]);
  const { fill, post } = await show();
  await hold('Yes');
  expect(fill).toHaveBeenCalledWith('Yes');
  expect(post).not.toHaveBeenCalled();
});

test('the menu of a held chip shows a failure, offers other answers, and leads back to the first set', async () => {
  // Answers are used up in order: the first pattern run fails, the second brings other replies.
  vi.mocked(runPattern)
    .mockResolvedValueOnce({ error: 'busy' })
    .mockResolvedValueOnce({ replies: ['Oslo'] });
  const { post } = await show();
  await hold('Yes');
  await item('Polite').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not: busy');
  await item('Other answers').click();
  await expect.element(key('Oslo')).toBeVisible();
  // The pattern gets the text of the held chip and, as context, the reply that the chips answer.
  expect(runPattern).toHaveBeenLastCalledWith({ session: 's', pattern: 'others', text: 'Yes', context: 'Which port?' });
  await key('First set').click();
  await expect.element(key('Only Bergen')).toBeVisible();
  expect(post).not.toHaveBeenCalled();
});

test('a rewrite that arrives after the menu was closed is not sent', async () => {
  // A placeholder until the promise below puts its resolve function here. That happens at once, so
  // the test can choose the moment when the rewrite arrives.
  let finish = (_result: PatternResult) => {};
  const late = new Promise<PatternResult>((resolve) => {
    finish = resolve;
  });
  vi.mocked(runPattern).mockReturnValue(late);
  const { post } = await show();
  await hold('Yes');
  await item('Polite').click();
  // Closes the menu while the rewrite is still pending; the result that comes afterwards must find
  // no one to send it.
  await userEvent.keyboard('{Escape}');
  await expect.element(key('Only Bergen')).toBeVisible();
  finish({ text: 'Yes, please' });
  await late;
  expect(post).not.toHaveBeenCalled();
});

test('the undo row stays while it is open, sends another tone instead, and then goes after five seconds', async () => {
  vi.mocked(runPattern).mockResolvedValue({ text: 'Only Bergen, please' });
  const { post, undo } = await show();
  // Only the two timeout functions are faked. The fake clock also moves along with real time, so
  // clicks and waiting expectations that rely on timeouts do not hang.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  await key('Only Bergen').click();
  await key('More ways to send it').click();
  // Twice the row's lifetime passes with the tone list open, which shows that no countdown runs
  // meanwhile.
  await vi.advanceTimersByTimeAsync(10_000);
  await key('Polite instead').click();
  await expect.element(undoRow).toHaveTextContent('Sent “Only Bergen, please”');
  // The old text is taken back once, and the new one is posted with the origin of the first.
  expect([undo.mock.calls, post.mock.lastCall]).toEqual([[['Only Bergen']], ['Only Bergen, please', 'agent']]);
  await vi.advanceTimersByTimeAsync(5_000);
  await expect.element(undoRow).not.toBeInTheDocument();
});

test('an action that asks first runs only after a yes', async () => {
  const action = { kind: 'task', label: 'Run all tests', confirm: true } as ReplyAction;
  const { onAction } = await show({ actions: [action] });
  await key('Run all tests').click();
  // A no brings the chips back, so the same action can be tapped again below.
  await key('No').click();
  expect(onAction).not.toHaveBeenCalled();
  await key('Run all tests').click();
  await page.getByRole('alertdialog', { name: 'Run all tests?' }).getByRole('button', { name: 'Yes' }).click();
  expect(onAction).toHaveBeenCalledWith(action);
});

test('whoever writes something else instead of a yes is not asked again when the next reply offers the same', async () => {
  const { offer } = await show({ actions: [{ kind: 'task', label: 'Run all tests', confirm: true } as ReplyAction] });
  await key('Run all tests').click();
  // With no actions the stored set no longer matches, which drops the open question. When the same
  // action returns, its chip appears and not the question.
  await offer([], []);
  await offer(replies);
  await expect.element(key('Only Bergen')).toBeVisible();
});

test('once the tip about replies is closed, the one about actions comes', async () => {
  // Clears the stored state of the tip, so that an earlier run in this browser cannot keep it from
  // showing.
  localStorage.removeItem('mivora.chipsTip');
  setTipsOn(true);
  await show({ actions: [{ kind: 'open', label: 'Open the log' } as ReplyAction] });
  await expect.element(page.getByTestId('chips-tip')).toBeVisible();
  await page.getByTestId('chips-tip').getByRole('button', { name: 'Close' }).click();
  await expect.element(page.getByTestId('action-tip')).toBeVisible();
});
