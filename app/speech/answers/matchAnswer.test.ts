/*
 * Runs phrases as a speech recogniser might deliver them through matchAnswer, matchChip and
 * isEcho, and compares what each one picks. Most tests are tables whose rows hold a phrase, the
 * labels on offer and the expected result, so a new case is usually one more row. Rows that expect
 * null matter as much as the others: they pin down phrases that resemble a choice but must not be
 * taken as one. Answers count options from 1, while quick replies are returned as indexes from 0.
 */
import { describe, expect, it } from 'vitest';
import type { Language } from '~/i18n/languages';
import { isEcho } from '~/speech/heard/readHeard';
import { matchAnswer, matchChip } from './matchAnswer';

/**
 * Splits without trimming, so the bars in a label list must have no spaces around them. Labels may
 * contain commas, as "Delete the old branch, keep the tag" does.
 */
const options = (labels: string) => labels.split('|').map((label, index) => ({ n: index + 1, label }));
/**
 * Three options is an odd count, which gives "the middle one" a meaning: (3 + 1) / 2 = 2. The
 * position tables further down also rely on there being exactly three.
 */
const colours = 'Red|Blue|Green';

/**
 * The cast types the parameter as Language instead of string, so that callers can pass other
 * languages and matchAnswer accepts the value.
 */
function answer(text: string, labels: string, { multiSelect = false, lang = 'en' as Language } = {}) {
  const match = matchAnswer(text, { options: options(labels), multiSelect }, { lang });
  // A null match passes through unchanged, so it can be compared with null in a row. Otherwise the
  // template joins the numbers with commas: [1, 3] with "label" becomes "1,3 label".
  return match && `${match.selected} ${match.how}`;
}

// Rows with commas reach matchEach if no earlier step chooses. "The second one, blue" names option
// 2 twice, which collapses to one number, while "the first one, blue" names 1 and 2 and is refused
// because one choice is allowed.
describe('matchAnswer', () => {
  it.each([
    ['Blue.', colours, '2 label'],
    ['the blue one', colours, '2 label'],
    ['Definitely blue.', colours, '2 label'],
    ['Blue then.', colours, '2 label'],
    ['I’m going with blue.', colours, '2 label'],
    ['Until then.', 'Deploy now|Wait until Monday', null],
    ['Now then.', 'Deploy now|Wait until Monday', null],
    ['the second one', colours, '2 number'],
    ['Let’s take option one.', colours, '1 number'],
    ['Go with number one.', colours, '1 number'],
    ['One more question.', colours, null],
    ['Run npm test', 'Run `npm test`|Run `npm run build`', '1 label'],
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
    ['Four.', '1|2|3|Keep the number', null],
    ['Three.', '1|2|3|Keep the number', '3 label'],
    ['option four', '1|2|3|Keep the number', '4 number'],
    ['Two.', '3000|8080|9000', '2 number'],
    ['ten', '5|10|20', '2 label'],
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
    ['Deploy what?', 'Deploy now|Wait until Monday', null],
    ['Now what?', 'Deploy now|Wait until Monday', null],
    ['the second one?', 'Deploy now|Wait until Monday', null],
    ['I’m on my way now.', 'Deploy now|Wait until Monday', null],
    ['Wait.', 'Deploy now|Wait until Monday', null],
    ['Um, wait please', 'Deploy now|Wait until Monday', null],
    ['Wait, please.', 'Deploy now|Wait', '2 label'],
    ['Again.', 'Ask me again later|Never', null],
    ['Again.', 'Once|Again', '2 label'],
    ['Stop.', 'Stop the server|Go on', null],
    ['let’s wait until Monday', 'Deploy now|Wait until Monday', '2 label'],
    ['Yes, deploy now please', 'Deploy now|Wait until Monday', '1 label'],
    ['Monday sounds good', 'Deploy now|Wait until Monday', '2 label'],
    ['I’d like two', 'Deploy now|Wait until Monday', null],
    ['first', 'Postgres|Ask me first', null],
    ['Why not?', 'Because|Why not?', '2 label'],
    ['Yes, delete.', 'Yes|No, don’t delete anything', null],
    ['Yes and no.', 'Yes|No', null],
    ['Yes, deploy.', 'Don’t deploy|Ask me later', null],
    ['Delete everything', 'Delete everything except the logs|Wait', null],
    ['Decrease the limit.', 'Increase the limit|Leave it', null],
    ['Deactivate it', 'Activate it|Wait', null],
    ['Keep the old branch.', 'Delete the old branch, keep the tag|Leave everything', null],
    ['Delete the old branch', 'Delete the old branch, keep the tag|Leave everything', '1 label'],
    ['Plan A.', 'Plan A|Plan B', '1 label'],
    ['The plan.', 'Plan A|Plan B', null],
  ])('single choice: “%s” of %s', (text, labels, expected) => {
    // With the labels 1, 2, 3 and "Keep the number", a bare "Four." gives null: small numbers
    // among the labels mean that it is read as a value, not a place. "Option four" announces a
    // position and gets the fourth. The labels 3000, 8080 and 9000 are too long to count as small
    // numbers, so "Two." is the second one.
    expect(answer(text, labels)).toBe(expected);
  });

  // Whole labels are tried before the phrase is cut at its joiners, or "salt and pepper" would
  // fall apart at "and". "Both" means everything just when there are two options, and one
  // unmatched part, like "purple", rejects the whole list.
  it.each([
    ['the first and the third', colours, '1,3 number'],
    ['all of them', colours, '1,2,3 all'],
    ['green, red, please', colours, '1,3 label'],
    ['The red and the green ones.', colours, '1,3 label'],
    ['red and purple', colours, null],
    ['all but red', colours, null],
    ['both', 'Red|Blue', '1,2 all'],
    ['both', colours, null],
    ['salt and pepper', 'Salt|Salt and pepper', '2 label'],
  ])('several choices: “%s” of %s', (text, labels, expected) => {
    // The numbers come back ascending and not in spoken order: "green, red, please" gives 1,3,
    // after the polite last part is dropped.
    expect(answer(text, labels, { multiSelect: true })).toBe(expected);
  });

  it.each<[Language, string, string, string | null]>([
    ['de', 'die Tests starten', 'Die Tests starten|Warten', '1 label'],
    ['de', 'ja danke', 'Ja, löschen|Nein', '1 yesno'],
    ['ja', 'そのままで', 'そのままで|やり直す', '1 label'],
    ['ja', 'はい、お願いします', 'はい、削除する|いいえ', '1 yesno'],
    ['zh', '最后一步', '第一步|最后一步', '2 label'],
    ['zh', '好的', '是的，删除|不，保留', '1 yesno'],
    ['ja', '送信して', 'はい、削除する|いいえ', null],
    ['de', 'Warte.', 'Jetzt ausrollen|Bis Montag warten', null],
    ['de', 'Noch mal.', 'Frag mich später noch mal|Nie', null],
    ['es', 'Espera.', 'Desplegar ahora|Espera al lunes', null],
    ['fr', 'Encore !', 'Redemande-moi encore plus tard|Jamais', null],
    ['it', 'Di nuovo.', 'Chiedimelo di nuovo più tardi|Mai', null],
    ['sv', 'Igen.', 'Fråga mig igen senare|Aldrig', null],
    ['de', 'Lass uns bis Montag warten', 'Jetzt ausrollen|Bis Montag warten', '2 label'],
    ['de', 'Alles klar.', 'Alles löschen|Nichts löschen|Nur die Logs', null],
    ['fr', 'Oui, supprimer', 'Ne pas supprimer|Plus tard', null],
    ['fr', 'Plus maintenant.', 'Maintenant|Plus tard', null],
    ['zh', '现在不删除', '现在就删除|以后再说', null],
    ['zh', '只删除新的', '只删除旧的|全部删除', null],
    ['ja', '削除したい', '削除する|削除しない', null],
    ['es', 'El lunes me parece bien', 'Desplegar ahora|Esperar al lunes', '2 label'],
  ])('in %s: “%s” of %s', (lang, text, labels, expected) => {
    // The language is used to fold both the phrase and the labels, so a wrong one here would test
    // neither properly.
    expect(answer(text, labels, { lang })).toBe(expected);
  });

  it('counts positions by order and answers with the options’ own numbers', () => {
    // The labels contain no digits and the option numbers don't follow the order, so position and
    // number can't be confused.
    const shuffled = [7, 4].map((n) => ({ n, label: `Plan ${'x'.repeat(n)}` }));
    // "The second" reads as position 2, takes the entry at index 1 and answers with its own
    // number, 4.
    expect(matchAnswer('the second', { options: shuffled })?.selected).toEqual([4]);
  });
});

// "Are two." is a misheard "R2", which is rewritten to "number two" when a single word follows.
// "Are two of them broken" has more words after it and stays an ordinary sentence. "R 5" is a
// valid call, but there is no fifth chip.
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

// "First." is null here because a chip needs a clear position, such as "the first one", or its
// whole label. "Call you latter." shows that a slightly misheard label still counts.
it.each([
  ['Is it deployed?', null],
  ['Call me.', null],
  ['I see.', null],
  ['I’m going for a run.', null],
  ['First.', null],
  ['Run the tests, please', 3],
  ['Yes please, run tests', 3],
  ['Call you latter.', 1],
])('matchChip: “%s” picks %s of the agent’s suggestions', (text, index) => {
  expect(matchChip(text, ['Deploy it', 'Call you later', 'See you soon', 'Run the tests'])).toBe(index);
});

// The chips are in the opposite order to the agent's list: the first chip deletes, while item 1
// keeps. "Option one" could therefore mean either, and must pick nothing. "Reply two" and "number
// two" call a chip outright, so the list doesn't matter.
it.each([
  ['Option one.', null],
  ['The second one.', null],
  ['Reply two', 1],
  ['R2', 1],
  ['Number two.', 1],
  ['Keep them.', 1],
])('matchChip: “%s” after a numbered list', (text, index) => {
  const reply = '1. Keep the photos\n2. Delete the photos';
  // Each way of writing the list has to be recognised as numbered, across the line break too.
  for (const list of [reply, '**1.** Keep\n**2.** Delete', '**Option 1:** Keep\n**Option 2:** Delete'])
    expect(matchChip(text, ['Delete them', 'Keep them'], 'en', list)).toBe(index);
  expect(matchChip('Antwort zwei', ['Delete them', 'Keep them'], 'de', reply)).toBe(1);
  // The second chip names a 1 itself, so "option one" could mean that chip or the first, and
  // nothing is picked.
  expect(matchChip('Option one', ['Take option 2', 'Take option 1'])).toBeNull();
  // Here the first chip holds the 1, so place and name agree, and the numbered list no longer
  // blocks the choice.
  expect(matchChip('Option one', ['Take option 1', 'Take option 2'], 'en', reply)).toBe(0);
});

/** What picks the first, second and third option, and what picks none. */
const positions: Record<Language, [first: string, second: string, third: string, none: string]> = {
  en: [
    'number one | the first one | option one, please',
    'two | I’d like the second one please | go for number two',
    'the last option, thanks',
    'the one | one moment please | just a second | at three | all three | the second one is broken',
  ],
  es: [
    'uno | la uno | número uno | la 1.ª | la primera opción',
    'número dos por favor | la segunda, por favor | me quedo con la dos, muchas gracias | la de en medio | 2ª',
    'la última',
    'las dos | a las tres | un segundo | un momento | la segunda no | ninguna',
  ],
  fr: [
    'un | numéro un | l’option un | la une | le numéro un, s’il vous plaît | la 1ère',
    'la deuxième option, s’il vous plaît | on va prendre la deux | plutôt la deuxième, merci | la 2e | celle du milieu',
    'c’est la dernière',
    'les deux | tous les trois | une seconde | un moment | un peu plus grand | pas la deuxième',
  ],
  de: [
    'die eins | nummer eins | ich nehme die eins, bitte',
    'zwo | die zwo | nehmen wir die zwei | ich hätte gern die zweite | lieber die zweite, danke | die 2.',
    'die letzte',
    'die eine | ein Moment | um drei | alle drei | beide | nicht die zweite | die vorletzte',
  ],
  it: [
    'uno | la uno | l’opzione uno | la prima, grazie',
    'numero due per favore | prendiamo la due | va bene la seconda | quella di mezzo',
    'l’ultima',
    'le due | tutte e tre | un secondo | un attimo | nessuna | la penultima',
  ],
  sv: [
    'ett | nummer ett | alternativ ett | ettan | jag tar alternativ ett, tack',
    'två | vi tar tvåan | det andra alternativet | den i mitten | 2:an | vi kör på tvåan',
    'den sista tack',
    'ett ögonblick | en till | båda | alla tre | allt i ett | de andra | den näst sista',
  ],
  ja: [
    '一 | １ | 一番で | 選択肢一 | 最初のやつ',
    '二 | ２ | 選択肢2 | オプション2 | オプション２ | 2番目でお願いします | 2にします | はい、2番で | 二つ目の選択肢',
    '一番最後',
    '12番目 | 十二 | 2時 | 二人で行く | 一番いいやつ | 2番以外 | 2番は何ですか | 最後から二番目',
  ],
  zh: [
    '一 | １ | 选项一 | 一号 | 头一个',
    '二 | ２ | 二号 | 2号 | 选项二 | 选项2 | 我选二 | 第二个选项，谢谢 | 好，第二个 | 那就第二个吧',
    '我选第三个',
    '二十 | 十二号 | 等一下 | 第二天 | 第二个是什么 | 不要第二个 | 倒数第二个 | 二号服务器坏了',
  ],
};

it.each(Object.entries(positions))('positions in %s', (lang, phrases) => {
  const pick = (text: string) => answer(text, colours, { lang: lang as Language });
  // Each result carries its phrase, so a failed comparison shows which phrase went wrong.
  const picked = phrases.map((listed) => listed.split(' | ').map((text) => `${text}: ${pick(text)}`));
  const expected = ['1 number', '2 number', '3 number', null];
  expect(picked).toEqual(phrases.map((listed, at) => listed.split(' | ').map((text) => `${text}: ${expected[at]}`)));
});

it.each<[Language, string, string]>([
  ['es', 'la uno y la tres', 'las tres'],
  ['fr', 'un et trois', 'tous les trois'],
  ['de', 'die eins und die drei', 'alle drei'],
  ['it', 'la prima e la terza', 'tutte e tre'],
  ['sv', 'ett och tre', 'alla tre'],
  ['ja', '1番と3番', '1と2と3'],
  ['zh', '第一个和第三个', '一、二、三'],
])('several positions in %s', (lang, two, all) => {
  // Drops how the match was made, since the full set can be reached by a word for "all" or by
  // listing each number.
  const pick = (text: string) => answer(text, colours, { lang, multiSelect: true })?.split(' ')[0];
  expect([two, all].map(pick)).toEqual(['1,3', '1,2,3']);
});

it.each<[Language, string, string]>([
  ['es', 'R dos | erre dos | respuesta dos', 'dos'],
  ['fr', 'R deux | numéro deux', 'un'],
  ['de', 'Nummer zwei | die 2. bitte', 'zwei'],
  ['zh', '二号', '二'],
])('matchChip in %s: “%s”, but not “%s”', (lang, phrases, bare) => {
  const pick = (text: string) => matchChip(text, ['Sounds good', 'Not now'], lang);
  // Keeps the phrases that fail to pick the second chip, so a failure lists them by name.
  expect(phrases.split(' | ').filter((text) => pick(text) !== 1)).toEqual([]);
  // A bare number may be an amount, so it isn't clear enough to pick a chip.
  expect(pick(bare)).toBeNull();
});

// "The deploy" fails although its minimum is 1, because a phrase needs at least three words
// whatever the caller asks for. The last row shares two of its five word pairs with the reply, a
// share of 0.4 against the 0.7 needed.
it.each([
  ['The deploy is finished now', 3, true],
  ['deploy is finished', 3, true],
  ['deploy is finished', 4, false],
  ['the deploy', 1, false],
  ['is the deploy really finished now', 3, false],
])('isEcho: “%s” with at least %i words', (heard, minWords, expected) => {
  // The empty reply has no word pairs and so must never match, nor keep the second reply from
  // being checked.
  expect(isEcho(heard, ['', 'The deploy is finished now, and the site is up'], minWords)).toBe(expected);
});

it.each([
  ['Yes, update the tide charts for all of the harbours.', false],
  ['Update the tide charts for all of the harbors.', true],
  ['Update the charts for the tide.', false],
])('isEcho: “%s” after a question', (heard, expected) => {
  expect(isEcho(heard, ['Shall I update the tide charts for all of the harbours?'])).toBe(expected);
});
