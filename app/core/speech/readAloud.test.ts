import { expect, test } from 'vitest';
import type { SpeechNow } from '~/core/api/speech/speech';
import { notePlaying, type Playing, readAloudSince } from './readAloud';
import { speechState } from './speechState';

const reply = {
  live: true,
  paused: false,
  sentences: ['Shall I?', 'Bob is here.', 'Bye.'],
  offsets: [0, 4, 8],
  pos: 0,
};
const bobs = { ...reply, sentences: ['Bob earns four thousand.'], offsets: [0] };

test('only what has sounded since then counts, of whichever chat, with the rest of what still sounds', () => {
  let played: readonly Playing[] = [];
  const hear = (record: object, atS: number) => {
    played = notePlaying(played, record as SpeechNow, atS * 1_000);
    speechState.set((state) => ({ ...state, played }));
  };
  const since = (atS: number) => readAloudSince(atS * 1_000);
  hear(reply, 100);
  hear({ ...reply, pos: 5 }, 105);
  expect([since(101), since(106)]).toEqual([['Shall I? Bob is here. Bye.'], ['Bob is here. Bye.']]);
  hear({ ...reply, pos: 6, paused: true }, 106);
  expect([since(105), since(107)]).toEqual([['Bob is here.'], []]);
  hear(bobs, 110);
  expect([since(105), since(111)]).toEqual([
    ['Bob earns four thousand.', 'Bob is here.'],
    ['Bob earns four thousand.'],
  ]);
});
