import { expect, test } from 'vitest';
import { deleteLastPhrase, joinDictated, parseVoiceCommand } from './spokenEditing';

const text = (words: string, send = false) => ({ kind: 'text', text: words, send });

test.each([
  ['Send it.', { kind: 'send' }],
  ['That’s all!', { kind: 'stop' }],
  ['delete that', { kind: 'undo' }],
  ['delete all', { kind: 'clear' }],
  ['Delete the last sentence.', { kind: 'delete', phrase: 'the last sentence' }],
  ['send it now', text('send it now')],
  ['Buy milk, send it', text('Buy milk', true)],
  ['please resend it', text('please resend it')],
  ['a periodic command', text('a periodic command')],
  ['hello comma how are you question mark new line see you full stop', text('hello, how are you?\nSee you.')],
])('“%s”', (heard, command) => expect(parseVoiceCommand(heard)).toEqual(command));

test.each([
  [' ', 'hi', 'hi'],
  ['a \t', 'b', 'a b'],
  ['a ', ', b', 'a, b'],
  ['a\n', 'b', 'a\nb'],
])('%j joined with %j', (before, words, joined) => expect(joinDictated(before, words)).toBe(joined));

test.each([
  ['hello world, again', 'world', 'hello again'],
  ['Go on and go  ON now', 'go on', 'Go on and now'],
  ['ein Café bitte', 'café', 'ein bitte'],
  ['use c++ here', 'c++', 'use here'],
  ['worldwide', 'world', null],
])('%j without %j', (whole, phrase, rest) => expect(deleteLastPhrase(whole, phrase)).toBe(rest));
