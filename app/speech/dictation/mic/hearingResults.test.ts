/*
 * Checks how outcomes of hearings are logged and when the user is told of a microphone problem.
 * The timers are faked, so delays of a minute or more pass at once and can be checked to the
 * millisecond. A log under test gets its own store and a fake sender, so what waits in the store
 * can be compared with what was sent.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { micFailure } from '~/core/native/speech/listen';
import { createStore } from '~/lib/store';
import { sleep, systemClock } from '~/lib/time';
import { createMicTrouble, ListenLog } from './hearingResults';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

const server = 'https://desk.test';

function startLog() {
  const pending = createStore<{ server: string }[]>([]);
  // Sending takes 100 ms of faked time, which leaves a moment in which a batch is on its way and
  // more lines can be added.
  const send = vi.fn((_lines: object[], _server: string) => sleep(100));
  return { pending, send, log: new ListenLog(pending, send, systemClock) };
}

test.each([
  ['taken', 1, 60_000],
  ['error', 1, 5_000],
  ['taken', 20, 0],
] as const)('the listen log sends “%s” × %i after %i ms', async (outcome, count, ms) => {
  const { log, send } = startLog();
  const start = Date.now();
  for (let line = 0; line < count; line += 1) log.add({ at: 'dictation', outcome, server });
  // Jumps to whichever timer is due first, so the time that has passed is the delay chosen by
  // `add`. With 20 lines, the first 19 leave one timer of 60,000 ms, and the twentieth replaces it
  // with one of 0 ms.
  await vi.advanceTimersToNextTimerAsync();
  expect([Date.now() - start, send.mock.calls[0]?.[0].length]).toEqual([ms, count]);
});

test('lines stay stored until they have arrived', async () => {
  const { log, send, pending } = startLog();
  send.mockRejectedValueOnce(new Error('offline'));
  log.add({ at: 'dictation', outcome: 'taken', text: 'x'.repeat(500), error: undefined, server });
  await log.flush();
  // Not awaited, since it can't finish before the faked time moves on. The flush above could be
  // awaited because its sending fails at once.
  void log.flush();
  log.add({ at: 'confirm', outcome: 'empty', server });
  expect(pending.get()).toMatchObject([{ text: 'x'.repeat(400) }, { at: 'confirm' }]);
  await wait(100);
  expect(pending.get()).toMatchObject([{ at: 'confirm' }]);
});

test('each server gets only the lines of its own conversations', async () => {
  const { log, send } = startLog();
  const boat = 'https://boat.test';
  log.add({ at: 'dictation', outcome: 'taken', text: 'Tides', server });
  log.add({ at: 'dictation', outcome: 'taken', text: 'Boats', server: boat });
  // One timer serves both lines: the second line doesn't put off a flush that is already planned.
  await wait(60_000);
  const line = { t: Date.now() - 60_000, at: 'dictation', outcome: 'taken' };
  expect(send.mock.calls).toEqual([
    [[{ ...line, text: 'Tides' }], server],
    [[{ ...line, text: 'Boats' }], boat],
  ]);
});

test('two hearings without words show the hint for 9 s, at most every ten minutes', async () => {
  const { note, showing } = createMicTrouble(systemClock);
  const after = (...results: Parameters<typeof note>[0][]) => {
    results.forEach(note);
    return showing.get() === 'composer.micHint';
  };
  // "words" sets the count back to 0 and "nothing" leaves it alone, so it stands at 1 here and the
  // next hearing without words makes it 2.
  expect(after('heardNoWords', 'words', 'heardNoWords', 'nothing')).toBe(false);
  expect(after('heardNoWords')).toBe(true);
  await wait(9_000);
  expect(after('heardNoWords', 'heardNoWords')).toBe(false);
  await wait(600_000);
  // The two hearings within the ten minutes were still counted, so a single one is now enough.
  // Words then hide the hint before its 9 s are over.
  expect([after('heardNoWords'), after('words')]).toEqual([true, false]);
});

test('a refused microphone is told each time, for 9 s', async () => {
  const { note, showing } = createMicTrouble(systemClock);
  for (const _time of ['first', 'second']) {
    note('refused');
    expect(showing.get()).toBe('composer.micRefused');
    await wait(9_000);
    expect(showing.get()).toBeNull();
  }
});

test.each([
  ['no-mic', 'noMic'],
  ['audio-capture', 'noMic'],
  ['network', 'notWritten'],
  ['not-allowed', 'refused'],
  ['no-speech', undefined],
])('the error “%s” is told as %s', (error, failure) => expect(micFailure(error)).toBe(failure));
