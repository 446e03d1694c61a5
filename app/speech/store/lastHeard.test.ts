/*
 * Checks which thread a key press answers, given the replies and the app's own line heard before
 * it. The helpers turn seconds before the press into negative milliseconds, with the press at 0,
 * and each table row gives the utterances, the expected thread and sometimes a time limit.
 */
import { expect, test } from 'vitest';
import { lastHeard, type Utterance } from './lastHeard';

/** Times are in seconds before the press. */
const heard = (session: string, began: number, ended?: number, more: Partial<Utterance> = {}): Utterance => ({
  session,
  began: -began * 1_000,
  ended: ended === undefined ? undefined : -ended * 1_000,
  ...more,
});
/**
 * The app's own line gets a thread of its own, `unsent`, so a result shows whether the line or a
 * reply won.
 */
const line = (began: number, ended: number | undefined, isAnswered = false) =>
  heard('unsent', began, ended, { line: 'Not sent.', isAnswered });
const pausedFor = (seconds: number) => ({ pausedAt: -seconds * 1_000 });

// Replies stand newest first and the line comes last, the order in which the store passes them.
// Several rows sit on either side of a limit: with a line that ended 5 s ago, a reply begun 3.9 s
// ago loses to it, while one begun 4 s ago wins.
test.each<[string, Utterance[], string, since?: number]>([
  ['nothing', [], ''],
  ['what is read', [heard('b', 3), heard('a', 9, 3)], 'b'],
  ['the reply before one that has just begun', [heard('b', 0.4), heard('a', 9, 0.4)], 'a'],
  ['nothing, if the first reply has just begun', [heard('a', 0.4)], ''],
  ['what was over a minute ago', [heard('a', 70, 60)], 'a'],
  ['nothing that was over before the given time', [heard('a', 70, 60)], '', 50],
  ['what was paused before then, and may go on', [heard('a', 70, undefined, pausedFor(60))], 'a', 50],
  ['the app’s own line after a reply', [heard('a', 9, 5), line(3, 2)], 'unsent'],
  ['a line that is still said', [heard('a', 9), line(1, undefined)], 'unsent'],
  ['no line that has just begun', [heard('a', 9), line(0.4, undefined)], 'a'],
  ['a line for the first 4 s of the next reply', [heard('a', 3.9), line(6, 5)], 'unsent'],
  ['a reply that has been read for 4 s since the line', [heard('a', 4), line(6, 5)], 'a'],
  ['a reply that goes on for 4 s after the line', [heard('a', 60), line(6, 5)], 'a'],
  ['a line if the reply was paused all along', [heard('a', 60, undefined, pausedFor(50)), line(40, 39)], 'unsent'],
  ['a short reply that has followed the line', [heard('a', 3, 1), line(6, 5)], 'a'],
  ['a short reply that has begun while the line was said', [heard('a', 5.5, 2), line(6, 5)], 'a'],
  ['a reply that has begun 4 s after the line at once', [heard('a', 1), line(6, 5)], 'a'],
  ['a line that was answered, until another reply is read', [heard('a', 9, 7), line(6, 5, true)], 'unsent'],
  ['the first reply after a line that was answered at once', [heard('a', 1), line(6, 5, true)], 'a'],
  ['the second reply after a line at once', [heard('b', 1), heard('a', 3, 1), line(6, 5)], 'b'],
])('answers %s', (_, all, expected, since) => {
  // A limit of 50 becomes -50,000, so a reply that ended at -60,000 is too old, but one paused
  // then has no end and still counts.
  const last = lastHeard(all, 0, since === undefined ? undefined : -since * 1_000);
  expect(last?.session ?? '').toBe(expected);
});
