/*
 * Types and dictates into a real composer text, and checks where final words land relative to the
 * caret and to the live “…”, which is shown but is not part of the text.
 */
import { expect, test } from 'vitest';
import { createComposerText, textWithLive, typeInto } from '~/composer/composerText';
import { DictatedText } from './DictatedText';

test('what is typed behind a blank stays there when words come', () => {
  const box = createComposerText();
  const text = new DictatedText(box, { selection: () => null }, () => {});
  box.set('Dear ');
  text.preview('…');
  typeInto(box, 'Dear A…', 6);
  typeInto(box, 'Dear Ann…', 8);
  expect(textWithLive(box)).toBe('Dear Ann…');
  text.place('hello');
  expect(box.get()).toBe('Dear Ann hello');
});

test('a caret that has moved along with the words, and is then put before them, has its place', () => {
  const box = createComposerText();
  let caret = 0;
  const text = new DictatedText(box, { selection: () => ({ start: caret, end: caret }) }, () => {});
  text.preview('…');
  // The live words start at 0, so a caret at 1 is not in front of them and nothing is noted as
  // having come behind it. Position 0 is then a place of its own, not the end.
  caret = 1;
  text.place('The tables are late.');
  caret = 0;
  text.begin(true);
  text.place('Dear Ann,');
  expect(box.get()).toBe('Dear Ann, The tables are late.');
});

test.each([
  ['at the end, where words have come behind the caret since', 'Dear Ann', 'Dear Ann hello again'],
  ['elsewhere', 'Dear', 'Dear again Ann hello'],
])('whoever has typed %s, and dictates on', (_, beforeCaret, expected) => {
  const box = createComposerText();
  let caret = 0;
  const text = new DictatedText(box, { selection: () => ({ start: caret, end: caret }) }, () => {});
  text.preview('…');
  for (const typed of ['D', 'Dear', 'Dear Ann']) {
    caret = typed.length;
    typeInto(box, `${typed}…`, caret);
  }
  text.place('hello');
  // At 8 the rest is “ hello”, just what came behind the caret, so this counts as the end. At 4
  // the rest is “ Ann hello”, so the words go in there.
  caret = beforeCaret.length;
  text.noteSelection();
  text.begin(true);
  text.place('again');
  expect(box.get()).toBe(expected);
});
