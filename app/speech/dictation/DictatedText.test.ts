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
