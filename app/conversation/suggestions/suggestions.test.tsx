import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AnswerContext, type AnswerOperations } from '~/conversation/AnswerContext';
import type { ReplyAction, ReplySuggestion } from '~/core/thread/liveRecords';
import { setTipsOn } from '~/shell/tips/tips';
import { render } from '~/shell/ui/render';
import { ChipSends } from './ChipSends';
import { ReplyChips } from './ReplyChips';
import { SentChip } from './SentChip';

beforeEach(() => setTipsOn(false));

const replies: ReplySuggestion[] = [
  { text: 'Yes', source: 'model', agent: undefined },
  { text: 'Only Bergen', source: 'agent', agent: 'Claude' },
];

async function show({ onSend = vi.fn(async () => true), actions = [] as ReplyAction[] } = {}) {
  const sends = new ChipSends();
  const onAction = vi.fn();
  const operations = { answer: vi.fn(), undo: vi.fn(), fill: vi.fn() } satisfies AnswerOperations;
  const conversation = (suggestions: ReplySuggestion[]) => (
    <AnswerContext value={operations}>
      <ReplyChips suggestions={suggestions} actions={actions} sends={sends} onSend={onSend} onAction={onAction} />
      <SentChip sends={sends} />
    </AnswerContext>
  );
  const redraw = await render(conversation(replies));
  return { ...operations, onSend, onAction, offer: (next: ReplySuggestion[]) => redraw(conversation(next)) };
}
const key = (name: string) => page.getByRole('button', { name });

test('a suggested reply goes once, can be taken back, and its set is not offered again until there is another', async () => {
  const { onSend, undo, fill, offer } = await show();
  await key('Only Bergen').click();
  expect(onSend.mock.calls).toEqual([['Only Bergen', 'agent']]);
  await key('Edit').click();
  expect([undo.mock.calls, fill.mock.calls]).toEqual([[['Only Bergen']], [['Only Bergen']]]);
  await expect.element(page.getByTestId('chip-undo')).not.toBeInTheDocument();
  await expect.element(key('Only Bergen')).not.toBeInTheDocument();
  await offer([]);
  await offer(replies);
  await expect.element(key('Only Bergen')).toBeVisible();
});

test('a refused one has nothing to take back; the keyboard sends too', async () => {
  const { onSend } = await show({ onSend: vi.fn(async () => false) });
  (key('Yes').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(onSend.mock.calls).toEqual([['Yes', undefined]]);
  await expect.element(page.getByTestId('chip-undo')).not.toBeInTheDocument();
});

test('held down, a reply goes into the text box instead', async () => {
  const { fill, onSend } = await show();
  await key('Yes').click({ delay: 700 });
  expect(fill).toHaveBeenCalledWith('Yes');
  expect(onSend).not.toHaveBeenCalled();
});

test('an action that asks first runs only after a yes', async () => {
  const action = { kind: 'task', label: 'Run all tests', confirm: true } as ReplyAction;
  const { onAction } = await show({ actions: [action] });
  await key('Run all tests').click();
  await key('No').click();
  expect(onAction).not.toHaveBeenCalled();
  await key('Run all tests').click();
  await page.getByRole('alertdialog', { name: 'Run all tests?' }).getByRole('button', { name: 'Yes' }).click();
  expect(onAction).toHaveBeenCalledWith(action);
});
