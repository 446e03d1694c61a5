import { describe, expect, it } from 'vitest';
import type { Language } from '~/i18n/languages';
import { spokenPhrases } from '~/i18n/spokenPhrases';
import { tidyChoice, yesNoAnswer } from './confirmations';
import { isEcho } from './echo';
import { matchAnswer, matchChip } from './matchAnswer';

const options = (labels: string) => labels.split('|').map((label, index) => ({ n: index + 1, label }));
const colours = 'Red|Blue|Green';

function answer(text: string, labels: string, { multiSelect = false, lang = 'en' as Language } = {}) {
  const match = matchAnswer(text, { options: options(labels), multiSelect }, { lang });
  return match && `${match.selected} ${match.how}`;
}

describe('matchAnswer', () => {
  it.each([
    ['Blue.', colours, '2 label'],
    ['the blue one', colours, '2 label'],
    ['the second one', colours, '2 number'],
    ['#2', colours, '2 number'],
    ['no. 3', colours, '3 number'],
    ['option too', colours, '2 number'],
    ['to', colours, '2 number'],
    ['the top one', colours, '1 number'],
    ['the last one', colours, '3 number'],
    ['the middle one', colours, '2 number'],
    ['the second one, blue', colours, '2 number'],
    ['the first one, blue', colours, null],
    ['the middle one', 'A1|B1|C1|D1', null],
    ['four', colours, null],
    ['zero', colours, null],
    ['0', colours, null],
    ['one and three', colours, null],
    ['not blue', colours, null],
    ['blue or green', colours, null],
    ['I want to go', colours, null],
    ['paint the whole wall blue', colours, null],
    ['constructor', colours, null],
    ['whatever you recommend', 'Red|Blue (Recommended)', '2 recommended'],
    ['whatever you recommend', 'Red (recommended)|Blue (recommended)', null],
    ['yes please do it', 'Yes, go ahead|No', '1 yesno'],
    ['nope, thank you', 'Yes, go ahead|No, wait', '2 yesno'],
    ['deploy staging', 'Deploy to staging|Deploy to production staging', null],
    ['run the migrasions', 'Skip it|Running migration', '2 label'],
    ['use two factor', 'Two factor|Password only', '1 label'],
  ])('single choice: “%s” of %s', (text, labels, expected) => {
    expect(answer(text, labels)).toBe(expected);
  });

  it.each([
    ['the first and the third', colours, '1,3 number'],
    ['all of them', colours, '1,2,3 all'],
    ['green, red, please', colours, '1,3 label'],
    ['red and purple', colours, null],
    ['all but red', colours, null],
    ['both', 'Red|Blue', '1,2 all'],
    ['both', colours, null],
    ['salt and pepper', 'Salt|Salt and pepper', '2 label'],
  ])('several choices: “%s” of %s', (text, labels, expected) => {
    expect(answer(text, labels, { multiSelect: true })).toBe(expected);
  });

  it.each<[Language, string, string, string | null]>([
    ['es', 'la segunda, por favor', colours, '2 number'],
    ['fr', 'la deuxième option, s’il vous plaît', colours, '2 number'],
    ['de', 'nicht die zweite', colours, null],
    ['de', 'die Tests starten', 'Die Tests starten|Warten', '1 label'],
    ['it', 'l’ultima', colours, '3 number'],
    ['ja', '2番目でお願いします', colours, '2 number'],
    ['ja', '12番目', colours, null],
    ['ja', 'そのままで', 'そのままで|やり直す', '1 label'],
    ['zh', '我选第三个', colours, '3 number'],
  ])('in %s: “%s”', (lang, text, labels, expected) => {
    expect(answer(text, labels, { lang })).toBe(expected);
  });

  it('counts positions by order and answers with the options’ own numbers', () => {
    const shuffled = [7, 4].map((n) => ({ n, label: `Plan ${'x'.repeat(n)}` }));
    expect(matchAnswer('the second', { options: shuffled })?.selected).toEqual([4]);
  });
});

it.each([
  ['reply two', 1],
  ['Quick reply #1', 0],
  ['R2', 1],
  ['are two.', 1],
  ['not now', 1],
  ['sounds good', 0],
  ['3 more', 2],
  ['two', null],
  ['r 5', null],
  ['are two of them broken', null],
  ['reply two hours later', null],
])('matchChip: “%s”', (text, index) => {
  expect(matchChip(text, ['Sounds good', 'Not now', 'Three more'])).toBe(index);
});

it.each([
  ['Yeah.', 'yes', 'tidy'],
  ['That’s right', 'yes', 'tidy'],
  ['Yes, yes!', 'yes', 'tidy'],
  ["that's not it", 'no', 'mine'],
  ['no no no', 'no', 'mine'],
  ['send mine as is', null, 'mine'],
  ['L’originale', null, 'mine'],
  ['yes but', null, null],
  ['…', null, null],
])('confirming with “%s”', (text, yesNo, choice) => {
  expect([yesNoAnswer(text), tidyChoice(text)]).toEqual([yesNo, choice]);
});

it.each(Object.keys(spokenPhrases) as Language[])('understands what the app tells the user to say in %s', (lang) => {
  const phrases = spokenPhrases[lang];
  const chipOf = (text: string) => matchChip(text, ['Sounds good', 'Not now'], lang);
  expect(phrases['composer.handsFree.didYouMean']?.map(yesNoAnswer)).toEqual(['yes', 'no']);
  expect(phrases['composer.tidy.sendThis']?.map(tidyChoice)).toEqual(['tidy', 'mine']);
  expect(phrases['composer.handsFree.chipsByVoice']?.map(chipOf)).toEqual([0, 1]);
  expect(phrases['composer.chipsTip']?.map(chipOf)).toEqual([1]);
});

it.each([
  ['The deploy is finished now', 3, true],
  ['deploy is finished', 3, true],
  ['deploy is finished', 4, false],
  ['the deploy', 1, false],
  ['is the deploy really finished now', 3, false],
])('isEcho: “%s” with at least %i words', (heard, minWords, expected) => {
  expect(isEcho(heard, ['', 'The deploy is finished now, and the site is up'], minWords)).toBe(expected);
});
