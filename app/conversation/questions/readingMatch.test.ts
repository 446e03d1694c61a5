import { expect, test } from 'vitest';
import type { AskedQuestion } from '~/core/thread/messageTypes';
import { matchReadingSentence } from './readingMatch';
import { readToolAnswer } from './readToolAnswer';

const options = (...labels: string[]) =>
  labels.map((label, at) => ({ n: at + 1, label, description: `About ${label}` }));
const questions: AskedQuestion[] = [
  { question: 'Where do the notes go? On the phone, I think.', options: options('Phone', 'Web', 'Web server') },
  { question: '¿Qué color?', options: options('Azul', 'Yes, and don’t ask again', 'Yes') },
];

test.each([
  ['Question 2 of 3.', 1, null],
  ['Question 1 of 2. Where do the notes go?', 0, null],
  ['qué color', 1, null],
  ['Option 1: Azul.', 1, 0],
  ['Web server, which is slower', 0, 2],
  ['About Web', 0, 1],
])('%j reads question %s, option %s', (sentence, q, option) => {
  expect(matchReadingSentence(sentence, questions)).toEqual({ q, option });
});

test.each(['Web', 'Question 9 of 9', 'Something else', ''])('%j reads none of them', (sentence) => {
  expect(matchReadingSentence(sentence, questions)).toBeNull();
});

test.each([
  ['phone, with a copy', ['Phone'], 'with a copy'],
  ['Yes, and don’t ask again', ['Yes, and don’t ask again'], ''],
  ['Web, Yes,and mind the cat', ['Web', 'Yes'], 'and mind the cat'],
  ['', [], ''],
])('the answer %j names %j', (answer, chosen, own) => {
  const read = readToolAnswer(answer, questions);
  const labels = questions.flatMap((question) => question.options.map(({ label }) => label));
  expect([labels.filter(read.isChosen), read.own]).toEqual([chosen, own]);
});
