/*
 * Checks matchReadingSentence and readToolAnswer against one shared pair of questions. The first
 * two tables give spoken sentences with the question and option they should find, or none. The
 * third divides stored answers into labels and own words, and the last test asks one question with
 * and without `multiSelect`.
 */
import { expect, test } from 'vitest';
import type { AskedQuestion } from '~/core/model/messageTypes';
import { matchReadingSentence } from './readingMatch';
import { readToolAnswer } from './readToolAnswer';

/**
 * `n` counts from 1, while the option that a match returns counts from 0.
 */
const options = (...labels: string[]) =>
  labels.map((label, at) => ({ n: at + 1, label, description: `About ${label}` }));
/**
 * The labels overlap on purpose: "Web" begins "Web server", and "Yes" begins a label that holds a
 * comma itself.
 */
const questions: AskedQuestion[] = [
  { question: 'Where do the notes go? On the phone, I think.', options: options('Phone', 'Web', 'Web server') },
  { question: '¿Qué color?', options: options('Azul', 'Yes, and don’t ask again', 'Yes') },
];

test.each([
  ['Question 2 of 3.', 1, null],
  ['Question 1 of 2. Where do the notes go?', 0, null],
  ['qué color', 1, null],
  ['Option 1: Azul.', 1, 0],
  ['Option 1: Phone.', 0, 0],
  ['Option 2: Web.', 0, 1],
  ['Option 3: Web server, which is slower', 0, 2],
  ['Web server, which is slower', 0, 2],
  ['About Web', 0, 1],
])('%j reads question %s, option %s', (sentence, q, option) => {
  expect(matchReadingSentence(sentence, questions)).toEqual({ q, option });
});

// "Web" has three letters, one too few without "Option 2:" before it. Question 9 doesn't exist, so
// its sentence has no words left to match.
test.each(['Web', 'Question 9 of 9', 'Something else', ''])('%j reads none of them', (sentence) => {
  expect(matchReadingSentence(sentence, questions)).toBeNull();
});

test.each([
  ['phone, with a copy', ['Phone'], 'with a copy'],
  ['Yes, and don’t ask again', ['Yes, and don’t ask again'], ''],
  ['Web, Yes,and mind the cat', ['Web'], 'Yes,and mind the cat'],
  ['a server, or 1,500 of them, Yes', ['Yes'], 'a server, or 1,500 of them'],
  ['', [], ''],
])('the answer %j names %j', (answer, chosen, own) => {
  const read = readToolAnswer(answer, questions);
  const labels = questions.flatMap((question, at) =>
    question.options.flatMap(({ label }) => (read.isChosen(at, label) ? label : [])),
  );
  expect([labels, read.own]).toEqual([chosen, own]);
});

// A single answer must use up the whole text, so "Much" can't be split off. With `multiSelect` the
// same question may take a further part after the label.
test('own words that begin like an option choose it only where both can be the answer', () => {
  const answer = 'Much, much less than 1,500 kr';
  const asked = { question: 'How much?', options: options('Much', 'Little') };
  const single = readToolAnswer(answer, [asked]);
  expect([single.isChosen(0, 'Much'), single.own]).toEqual([false, answer]);
  const several = readToolAnswer(answer, [{ ...asked, multiSelect: true }]);
  expect([several.isChosen(0, 'Much'), several.own]).toEqual([true, 'much less than 1,500 kr']);
});
