import { expect, test } from 'vitest';
import { clip, cut, endsSentence, searchTest, withoutSentenceEnd } from './text';

test.each([
  ['Jürgen Müller', ['muller', 'Ｍüller', 'mu\u0308ller jur', 'Müller']],
  ['Ba\u0308rbel, Hauptstraße', ['barbel', 'strasse', 'bärbel hauptstrass']],
  ['Øresund', ['oresund', 'Øre']],
  ['ポスター', ['ﾎﾟｽﾀｰ']],
  ['L’écran', ["l'ecran", 'écran. ', '„l`écran“', '”écran”', '« écran » ?']],
  ['Re\u2011run', ['re-run', 're–run,']],
])('%s is found by %j, and not by the name of somebody else', (name, queries) => {
  for (const query of queries) expect(searchTest(query)(name)).toBe(true);
  expect(searchTest('Millner')(name)).toBe(false);
});

test.each(['See you.', 'Wirklich?', '行きます。', 'ですか？', '“Yes!”', '「はい。」', 'क्या।'])(
  '%s ends a sentence',
  (text) => expect(endsSentence(text)).toBe(true),
);

test.each([
  ['Anna Lind.', 'Anna Lind'],
  ['田中さん。', '田中さん'],
  ['3.5 kg', '3.5 kg'],
])('%s without its end is %s', (text, words) => expect(withoutSentenceEnd(text)).toBe(words));

test('no text ends in half an emoji', () => {
  // The emoji takes two UTF-16 units, so a limit of 4 splits it and the half is dropped. `clip`
  // keeps one unit for "…", so its limit of 5 cuts at 4 too.
  expect([cut('Hi 👍', 4), cut('Hi 👍', 5), clip('Hi 👍👍', 5)]).toEqual(['Hi ', 'Hi 👍', 'Hi …']);
});
