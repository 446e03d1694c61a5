/*
 * Checks which sentences count as heard since a time, for replies recorded by `notePlaying` and
 * for lines added by `noteLine`. Replies go through `speechState`, where `readAloudSince` looks
 * for them. Lines stay in the module, so those of one test are still there in the next.
 */
import { expect, test, vi } from 'vitest';
import type { SpeechNow } from '~/core/api/speech/speech';
import { lastLine, noteLine, notePlaying, type Playing, readAloudSince } from './readAloud';
import { speechState } from './speechState';

const reply = {
  live: true,
  paused: false,
  sentences: ['Shall I?', 'Bob is here.', 'Bye.'],
  offsets: [0, 4, 8],
  pos: 0,
  speed: 1,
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
  // From 105 s until the pause the voice went from 5 to 6 s of the reply. The first sentence had
  // ended at 4 s and the last begins at 8 s.
  expect([since(105), since(107)]).toEqual([['Bob is here.'], []]);
  hear(bobs, 110);
  expect([since(105), since(111)]).toEqual([
    ['Bob earns four thousand.', 'Bob is here.'],
    ['Bob earns four thousand.'],
  ]);
  hear({ ...reply, speed: 2 }, 120);
  hear({ ...reply, live: false }, 124.5);
  // At double speed, 123 s is 6 s into the reply and 124.5 s is 9 s into it.
  expect(since(123)).toEqual(['Bob is here. Bye.']);
});

test('a line of the app itself counts for as long as it sounds, whatever the server reads meanwhile', () => {
  vi.useFakeTimers({ now: 1_000 });
  const record = (next: object) =>
    speechState.set((state) => ({ ...state, played: notePlaying(state.played, next as SpeechNow, Date.now() - 500) }));
  const since = () => readAloudSince(Date.now() + 1);
  speechState.set((state) => ({ ...state, played: [] }));
  const end = noteLine('Your message was not sent.');
  record({ live: false, sentences: [], offsets: [] });
  expect(since()).toEqual(['Your message was not sent.']);
  for (const sentence of ['One.', 'Two.', 'Three.', 'Four.']) record({ ...bobs, sentences: [sentence] });
  // Four replies fill `played`, but lines have a list of their own, so none of them pushes this
  // one out.
  expect(since()).toContain('Your message was not sent.');
  end();
  expect(since()).toEqual(['Four.']);
});

test('what was said of one thread doesn’t hide what was said of another before', () => {
  for (const [line, session] of [['Not sent.', 'tides'], ['Please say it again.', 'new'], ['Hello.']])
    noteLine(`${line}`, session);
  expect([lastLine()?.session, lastLine('new')]).toEqual(['new', expect.objectContaining({ line: 'Not sent.' })]);
});
