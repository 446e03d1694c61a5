/*
 * Mounts approval cards in a real browser page and checks what reaches the `answer` and `decline`
 * functions passed in through `AnswerContext`. Input comes either from the page, by keyboard and
 * clicks, or from the spoken-answer functions, which find a mounted form by its approval key. Both
 * ways lead to the same picks, which go out as question indexes from 0 with option numbers from 1.
 * Speech, dictation mode and unsent picks live outside the components, so tests that change the
 * first two put them back when they finish.
 */
import { useState } from 'react';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { reportAskPart } from '~/core/api/conversations/questions';
import type { Approval } from '~/core/model/messageTypes';
import type { AnswerResult } from '~/core/thread/answers';
import { render } from '~/shell/ui/render';
import { listenForQuestion, nextQuestionPart, pickAnswer, setOwnAnswer } from '~/speech/answers/spokenAnswers';
import { currentDictationMode, setDictationMode } from '~/speech/dictation/dictationMode';
import { speech } from '~/speech/store/speech';
import { speechRecord } from '~/speech/store/testSpeech';
import { ApprovalCard, LazyQuestionForm } from './ApprovalCard';
import { AnswerContext, type Answerer } from './answerContext';
import { useOtherBoxVisible } from './form/otherBox';
import { QuestionDock } from './QuestionDock';

vi.mock('~/core/api/conversations/questions', () => ({ reportAskPart: vi.fn() }));

// Loads the form's code up front. The spoken tests call `pickAnswer` right after `show`, which
// needs a form that is already registered.
beforeAll(LazyQuestionForm.load);

/**
 * Numbers start at 1 while positions start at 0: for Red and Blue, `selected: [2]` means Blue.
 */
const options = (...labels: string[]) => labels.map((label, at) => ({ n: at + 1, label }));
const ask = (key: string, questions: Approval['questions']): Approval => ({
  key,
  id: `id of ${key}`,
  kind: 'question',
  questions,
  options: [],
});
const colour = { question: 'Which colour?', options: options('Red', 'Blue') };
/**
 * The key is part of the last question's words, so sets with different keys also differ in their
 * text, which is what `questionSetKey` compares.
 */
const set = (key: string) =>
  ask(key, [
    colour,
    { question: 'Which sizes?', multiSelect: true, options: options('Small', 'Large') },
    { question: `What name for ${key}?`, options: options('Ada') },
  ]);

/**
 * An empty `error` means success; any other text makes the form reopen its last answer.
 */
const went: AnswerResult = { error: '', key: '' };
const button = (name: string) => page.getByRole('button', { name });

/**
 * `operations` is spread last, so a test can replace the default `answer` or add `decline`,
 * without which a question can't be closed.
 */
const show = (approval: Approval, operations: Partial<Answerer>) =>
  render(
    <AnswerContext value={{ session: 's', answer: async () => went, ...operations }}>
      <QuestionDock>
        <ApprovalCard approval={approval} />
      </QuestionDock>
    </AnswerContext>,
  );

test('a set is answered with the keyboard, and remembered until it was sent', async () => {
  const answer = vi.fn(async () => went);
  const approval = { ...set('keyboard'), tool_use_id: 'tool' };
  const rerender = await show(approval, { answer, session: 's' });
  // Focus is set directly because a click would already choose the option.
  (page.getByRole('radio', { name: 'Blue' }).element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await expect.element(page.getByRole('radio', { name: 'Blue' })).toBeChecked();
  // Large is chosen before Small, yet the answer below holds `[1, 2]`, as selected numbers are
  // kept in ascending order.
  await page.getByRole('checkbox', { name: 'Large' }).click();
  await page.getByRole('checkbox', { name: 'Small' }).click();
  await expect.element(button('Send')).toBeDisabled();
  // Three choices give two reports: Small changes a question that already had an answer.
  expect(vi.mocked(reportAskPart).mock.calls).toEqual([
    ['s', 'tool', 1],
    ['s', 'tool', 2],
  ]);

  // Rendering null unmounts the card, so the picks found after the next `show` can't come from
  // component state.
  await rerender(null);
  await show(approval, { answer, session: 's' });
  await expect.element(page.getByRole('checkbox', { name: 'Small' })).toBeChecked();
  const name = page.getByRole('textbox', { name: 'What name' });
  await name.fill(' Grace ');
  // By now each question has an answer, but Enter sends only from the last question's box.
  await page.getByRole('textbox', { name: 'Which sizes' }).click();
  await userEvent.keyboard('{Enter}');
  expect(answer).not.toHaveBeenCalled();
  await name.click();
  await userEvent.keyboard('{Enter}');
  // `other_text` is undefined for the first two questions, which this matcher treats like a
  // missing property. The spaces around Grace are trimmed on sending.
  expect(answer).toHaveBeenCalledExactlyOnceWith(approval, [
    { question_index: 0, selected: [2] },
    { question_index: 1, selected: [1, 2] },
    { question_index: 2, selected: [], other_text: 'Grace' },
  ]);
});

test('one choice is sent by the tap; own words wait for Send', async () => {
  const answer = vi.fn(async () => ({ error: 'No network', key: 'one' }));
  await show(ask('one', [colour]), { answer });
  await expect.element(button('Send')).not.toBeInTheDocument();
  await page.getByRole('radio', { name: 'Red' }).click();
  expect(answer).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No network');
  // Own words replace the choice in a single-choice question, and they bring up Send because no
  // tap completes them.
  await page.getByRole('textbox').fill('Green');
  await expect.element(page.getByRole('radio', { name: 'Red' })).not.toBeChecked();
  await expect.element(button('Send')).toBeEnabled();
});

function Changing({ first, next }: { first: Approval; next: Approval }) {
  const [approval, setApproval] = useState(first);
  // The approval is swapped before the result is returned, so the error arrives when the old
  // card's question is already gone. Its `key` is that of the new question, where the message has
  // to appear.
  const answer = async () => {
    setApproval(next);
    return { error: 'The question changed', key: next.key };
  };
  return (
    <AnswerContext value={{ session: 's', answer }}>
      <ApprovalCard approval={approval} />
    </AnswerContext>
  );
}

test('a question that changed meanwhile takes the place of the old one, and says so', async () => {
  const next: Approval = { key: 'new', kind: 'permission', question: 'May I?', options: options('Yes'), questions: [] };
  await render(<Changing first={ask('old', [colour])} next={next} />);
  await page.getByRole('radio', { name: 'Red' }).click();
  await expect.element(page.getByRole('heading', { name: 'May I?' })).toBeVisible();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The question changed');
  await expect.element(button('Yes')).toBeEnabled();
});

test('a permission is answered once, by its number', async () => {
  let end = (_: AnswerResult) => {};
  // The promise stays open until the test calls `end`, which holds the card in its busy state.
  const answer = vi.fn(
    () =>
      new Promise<AnswerResult>((resolve) => {
        end = resolve;
      }),
  );
  const approval = { ...ask('may', []), kind: 'permission', question: 'May I?', options: options('Yes', 'No') };
  await show({ ...approval, partial: true }, { answer });
  await expect.element(page.getByText('Some options scrolled off')).toBeVisible();
  await button('No').click();
  await expect.element(button('answering No')).toHaveFocus();
  // `force` skips the wait for an enabled button, so the click is really tried while the first
  // answer is pending.
  await button('Yes').click({ force: true });
  end({ error: 'Too late', key: 'may' });
  await expect.element(page.getByRole('alert')).toHaveTextContent('Too late');
  expect(answer.mock.calls).toEqual([[expect.objectContaining({ key: 'may' }), 2]]);
});

test('a script and its details keep their indents', async () => {
  const script = 'if old:\n    print(f)\nos.remove(f)';
  const option = { n: 1, label: 'Yes', detail: script };
  // The same script is both question and detail, so one comparison covers both places. Collapsed
  // line breaks or indents would change `innerText`.
  await show({ ...ask('script', []), kind: 'permission', question: script, options: [option] }, {});
  const shown = [page.getByRole('heading').element(), document.querySelector('.answer-option small')];
  // biome-ignore lint/performance/useDomNodeTextContent: only this has the text as it is laid out
  expect(shown.map((element) => (element as HTMLElement).innerText)).toEqual([script, script]);
});

test('a question can be closed, or left for the next message', async () => {
  const decline = vi.fn(async () => went);
  await show(set('decline'), { decline });
  await button('Type instead').click();
  await button('Cancel').click();
  expect(decline.mock.calls).toEqual([
    [expect.anything(), expect.stringContaining('in their own words'), true],
    [expect.anything(), expect.stringContaining('without answering'), false],
  ]);
});

test('the last spoken answer sends the set', async () => {
  const answer = vi.fn(async () => went);
  const rerender = await show(set('spoken'), { answer });
  expect(pickAnswer('spoken', 0, [2])).toBe(true);
  expect(pickAnswer('spoken', 1, [1])).toBe(true);
  // Blank words are not taken as an answer, so part 2 stays open and nothing is sent.
  expect(setOwnAnswer('spoken', 2, ' ', true)).toBe(false);
  expect([nextQuestionPart('spoken'), answer.mock.calls.length]).toEqual([2, 0]);
  expect(setOwnAnswer('spoken', 2, 'Grace', true)).toBe(true);
  expect(answer).toHaveBeenCalledOnce();
  await rerender(null);
  // Unmounting removes the registration: no next part is -1, and a pick is refused.
  expect([nextQuestionPart('spoken'), pickAnswer('spoken', 0, [1])]).toEqual([-1, false]);
});

test('after a failure, only the answer that was given last can be repeated by voice', async () => {
  const answer = vi.fn(async (): Promise<AnswerResult> => went);
  // Only the first call fails; the repeated answer gets the default success.
  answer.mockResolvedValueOnce({ error: 'offline', key: 'repeated' });
  await show(ask('repeated', [colour, { question: 'Which shape?', options: options('Round', 'Square') }]), { answer });
  pickAnswer('repeated', 0, [2]);
  pickAnswer('repeated', 1, [1]);
  await expect.element(page.getByText('offline')).toBeVisible();
  // The failure reopens the last answer, part 1, while Blue in part 0 is kept for the second
  // sending.
  expect(nextQuestionPart('repeated')).toBe(1);
  expect(pickAnswer('repeated', 1, [2])).toBe(true);
  expect(answer).toHaveBeenLastCalledWith(expect.anything(), [
    { question_index: 0, selected: [2] },
    { question_index: 1, selected: [2] },
  ]);
});

test('with dictation by keyboard, the mic key puts the caret into the next open question', async () => {
  const before = currentDictationMode();
  onTestFinished(() => setDictationMode(before));
  setDictationMode('keyboard');
  await show(ask('caret', [colour, { question: 'Which shape?', options: options('Round') }]), {});
  pickAnswer('caret', 0, [1]);
  // True here means that listening was taken on, though in this mode only the focus moves and no
  // microphone opens.
  expect(listenForQuestion('caret')).toBe(true);
  await expect.element(page.getByRole('textbox', { name: 'Which shape?' })).toHaveFocus();
});

const Visible = () => <output data-testid="visible">{String(useOtherBoxVisible(true))}</output>;

test('the box for own words counts as visible only while it is on screen', async () => {
  const screenWith = (top?: string) => (
    <AnswerContext value={{ session: 's', answer: async () => went }}>
      <Visible />
      <div style={{ position: 'fixed', top }}>{top && <ApprovalCard approval={ask('visible', [colour])} />}</div>
    </AnswerContext>
  );
  const rerender = await render(screenWith());
  // The steps cover a card in view, one mounted but two screen heights down, its return, and its
  // removal, which must also clear the report.
  for (const [top, visible] of [
    ['0', true],
    ['200vh', false],
    ['0', true],
    [undefined, false],
  ] as const) {
    await rerender(screenWith(top));
    await expect.element(page.getByTestId('visible')).toHaveTextContent(String(visible));
  }
});

test('the option being read, and the pill that returns to it, stay clear of the sticky keys', async () => {
  const read = (sentence: string) =>
    speech.state.set((state) => ({ ...state, now: speechRecord({ session: 's', live: true, sentence }) }));
  onTestFinished(() => read(''));
  await show(set('follow'), {});
  await expect.element(button('Send')).toBeInTheDocument();
  const find = (selector: string) => document.querySelector<HTMLElement>(selector);
  // A missing element gives NaN, and comparing with NaN is false, so `isClear` can't pass before
  // the element exists.
  const bottomOf = (element: Element | null) => element?.getBoundingClientRect().bottom ?? Number.NaN;
  const isClear = (selector: string) =>
    bottomOf(find(selector)) <= (find('.question-keys')?.getBoundingClientRect().top ?? 0);

  // The dock ends just below this option, so the keys cover it.
  const dock = find('.ask-dock');
  // With the option's bottom at 400 and the dock's top at 100, the height is 340, so the dock ends
  // 40 pixels below the option.
  const height = bottomOf(page.getByText('Large').element()) + 40 - (dock?.getBoundingClientRect().top ?? 0);
  dock?.style.setProperty('max-height', `${height}px`);
  read('Option 2: Large.');
  await expect.poll(() => isClear('.reading'), { timeout: 10_000 }).toBe(true);

  // After a wheel event on the dock, the pill that leads back to the option must clear the keys
  // too.
  dock?.dispatchEvent(new WheelEvent('wheel'));
  await expect.poll(() => isClear('.card-follow'), { timeout: 10_000 }).toBe(true);
});
