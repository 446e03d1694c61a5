/*
 * Exercises `AnswerDraft` with input by hand (`tap`, `write`) and by voice (`pick`, `own`, `add`),
 * checking the picks, which question comes next and which words move to the thread's box. Picks
 * are kept per session and question set, so a second draft built from the same two carries on from
 * the first.
 */
import { expect, test } from 'vitest';
import { boxOf } from '~/core/sessions/drafts/box';
import { waitingStore } from '~/core/sessions/drafts/drafts';
import { AnswerDraft, answersOf } from './AnswerDraft';

const options = [
  { n: 3, label: 'One' },
  { n: 5, label: 'Two', checked: true },
];
/**
 * The first question's text sets each test's questions apart; otherwise picks kept under session
 * `s` would carry over between tests.
 */
const asked = (question: string) => [
  { question, options },
  { question: 'Several', multiSelect: true, options },
  { question: 'Closed', free_text: false, options },
];

test('spoken answers are taken only where they fit', () => {
  const draft = new AnswerDraft('s', asked('spoken'));
  // A single choice needs exactly one number, the options are numbered 3 and 5, there is no
  // question 9, and question 2 takes no own words. Final but blank words settle nothing.
  const refused = [
    draft.pick(0, [3, 5]),
    draft.pick(0, []),
    draft.pick(0, [1]),
    draft.pick(9, [3]),
    draft.own(2, 'words', true),
    draft.own(0, ' ', true),
  ];
  expect(refused).toEqual(refused.map(() => false));
  expect(draft.nextPart()).toBe(0);

  expect(draft.own(0, 'still being he', false)).toBe(true);
  expect(draft.nextPart()).toBe(0);
  expect(draft.own(0, 'heard', true)).toBe(true);
  expect(draft.pick(1, [5, 3])).toBe(true);
  // Only question 2 is still open, and it takes no own words, hence −1.
  expect([draft.nextPart(), draft.nextOwn()]).toEqual([2, -1]);
  draft.pick(2, [3]);
  expect(answersOf(draft.picks.get())).toEqual([
    { question_index: 0, selected: [], other_text: 'heard' },
    { question_index: 1, selected: [3, 5] },
    { question_index: 2, selected: [3] },
  ]);
});

test('own words replace a single choice, and add to a multiple one', () => {
  const draft = new AnswerDraft('s', asked('by hand'));
  // The checked option 5 starts out selected only in the multiple choice.
  expect(draft.picks.get().map(({ selected }) => selected)).toEqual([[], [5], []]);
  for (const at of [0, 1]) {
    draft.tap(at, 3);
    draft.write(at, 'mine ');
    draft.add(at, 'and more');
  }
  expect(draft.picks.get().slice(0, 2)).toMatchObject([
    { selected: [], other: 'mine and more' },
    { selected: [3, 5], other: 'mine and more' },
  ]);
  draft.tap(0, 5);
  expect(draft.picks.get()[0]).toMatchObject({ selected: [5], other: '' });
});

test('own words that an option takes the place of go to the box of the thread, beside what stands there', () => {
  const draft = new AnswerDraft('replaced', asked('replaced'));
  draft.write(0, 'Neither, because ');
  draft.own(0, 'number fi', false);
  draft.pick(0, [5]);
  draft.write(1, 'Stays beside the options');
  draft.tap(1, 3);
  draft.own(1, 'and this', true);
  // Only the sure words move: `number fi` was still being heard when option 5 took its place.
  expect(boxOf('replaced').text()).toBe('Neither, because');
  // Unlike `tap`, `pick` clears own words even in a multiple choice. The box is occupied by now,
  // so these wait beside it.
  draft.pick(1, [5]);
  expect([
    boxOf('replaced').text(),
    waitingStore('replaced')
      .get()
      .map(({ text }) => text),
  ]).toEqual(['Neither, because', ['Stays beside the options and this']]);
});

test('after the page was left, the next answer goes to the next question', () => {
  const questions = asked('left');
  new AnswerDraft('s', questions).pick(0, [3]);
  const returned = new AnswerDraft('s', questions);
  expect(returned.nextPart()).toBe(1);
  for (const at of [1, 2]) returned.pick(at, [5]);
  // The set was not sent, so its last answer can be given again.
  expect(new AnswerDraft('s', questions).nextPart()).toBe(2);
});

test('hands-free goes on with own words that were dictated or typed, and says a lost answer again', () => {
  const questions = [{ question: 'Where?', options }];
  const draft = new AnswerDraft('s', questions);
  const words = () => draft.picks.get()[0]?.other;
  draft.add(0, 'In a folder');
  expect([draft.nextPart(), draft.nextOwn()]).toEqual([0, 0]);
  draft.own(0, 'next to', false);
  // This replaces `next to` instead of following it, since both are appended to the remembered `In
  // a folder`.
  draft.own(0, 'next to the old', false);
  expect(words()).toBe('In a folder next to the old');
  draft.own(0, '', false);
  expect(words()).toBe('In a folder');
  for (const _ of ['first', 'again']) {
    // Reopening keeps that remembered start, so the repeated words are not appended twice.
    expect(draft.own(0, 'next to the old ones', true)).toBe(true);
    expect([words(), draft.nextPart()]).toEqual(['In a folder next to the old ones', -1]);
    draft.reopenLast();
  }
  draft.write(0, 'At home');
  // Typed words settle the question, yet it is still returned so that speech can extend them.
  expect(draft.nextPart()).toBe(0);
});

test('an answer that is given again after the thread was left stands there once', () => {
  const questions = asked('given again');
  for (const _ of ['first', 'again']) {
    const draft = new AnswerDraft('s', questions);
    draft.reopenLast();
    // A new draft remembers no start; the repeat adds nothing because it equals the kept words.
    expect(draft.own(0, 'The old ones', true)).toBe(true);
    expect(draft.picks.get()[0]?.other).toBe('The old ones');
  }
});

test('words that a form hears after it has gone join what was written in the next one', () => {
  const questions = asked('two forms');
  const [gone, shown] = [new AnswerDraft('s', questions), new AnswerDraft('s', questions)];
  const stop = shown.follow();
  shown.write(0, 'Home');
  // `add` first catches up with the kept `Home`, then stores the joined words, which reach `shown`
  // through `follow`.
  gone.add(0, 'by train');
  expect(shown.picks.get()[0]).toMatchObject({ other: 'Home by train' });
  stop();
});
