/*
 * These tests check how a press on the music player shows before the player reports it. Each one
 * reads a first state, then presses or chooses something while the fake answers still tell the old
 * state, and compares what a read returns. Time is faked, because positions and the time limit are
 * counted from the moment of the press.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';
import type { MusicState } from './music';

/**
 * The uri doubles as the title, so "a" and "b" count as different songs. Only the fields that
 * these tests need are filled in, hence the cast.
 */
const song = (uri: string, more: object = {}) =>
  ({
    now: { uri, title: uri, pos_ms: 60_000, paused: false, ...more },
    radio: { on: false },
    mood: { id: 'calm', moods: [] },
    verdict: null,
  }) as unknown as MusicState;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A player that has just said that the song "a" plays at 60 s. */
async function start() {
  await startCore(pairedWithBoth());
  // The module creates its stores per server as it loads, so the import waits until the core has
  // started.
  const { changePlayer, readPlayer } = await import('./musicChanges');
  const read = (state: MusicState) => readPlayer(async () => state);
  // By default the answer is the state from before the press, so what shows afterwards comes from
  // the change and not from the answer.
  const press = (action: string, fields = {}, answer = song('a')) => changePlayer(action, fields, async () => answer);
  // Without this first read there is no known state to start from, and a press would change
  // nothing.
  await read(song('a'));
  vi.advanceTimersByTime(1_000);
  return { read, press };
}

// The song is at 61 s when pressed and is read 1 s later. Seeking by -15 gives 46 s, then 47 s on
// reading, while a pause stays at 61 s. "prev" restarts the song, as more than 3 s have played.
// Votes that name another song or a start in a mix leave the verdict alone.
test.each<[string, object, object]>([
  ['pause', {}, { now: { paused: true, pos_ms: 61_000 } }],
  ['seek', { to: 100 }, { now: { pos_ms: 101_000 } }],
  ['seek-by', { by: -15 }, { now: { pos_ms: 47_000 } }],
  ['prev', {}, { now: { pos_ms: 1_000 } }],
  ['next', {}, { awaits: ['["next",{}]'] }],
  ['stop', {}, { awaits: ['["stop",{}]'] }],
  ['play', { uri: 'b' }, { awaits: ['["play",{"uri":"b"}]'] }],
  ['like', { uri: 'a' }, { verdict: 'like' }],
  ['like', { find: { title: 'c' } }, { verdict: null }],
  ['like', { uri: 'a', start: 300 }, { verdict: null }],
  ['mood', { mood: 'focus' }, { mood: { id: 'focus' } }],
])('%s %j shows until the player reports it', async (action, fields, shown) => {
  const { read, press } = await start();
  await press(action, fields);
  vi.advanceTimersByTime(1_000);
  expect(await read(song('a'))).toMatchObject(shown);
  const next = song('b', { pos_ms: 0 });
  // A new song ends what waited for the old one. The mood isn't tied to a song, so it still shows.
  expect(await read(next)).toEqual(action === 'mood' ? { ...next, mood: { id: 'focus', moods: [] } } : next);
});

test('after 5 s the player’s own word counts, and a later press does not revive an earlier one', async () => {
  const { read, press } = await start();
  await press('pause');
  await press('resume');
  expect(await read(song('a', { paused: true }))).toMatchObject({ now: { paused: false } });
  // This report says that the song plays, which is just what the earlier pause would wait on if it
  // were still kept.
  expect(await read(song('a'))).toMatchObject({ now: { paused: false } });
  await press('next');
  // One millisecond past the limit. The report still fits the state before "next", so only the
  // time ends the wait.
  vi.advanceTimersByTime(5_001);
  expect(await read(song('a'))).toEqual(song('a'));
});

test('an output that was chosen shows until the player reports it, which also tells when the music has moved', async () => {
  const { read } = await start();
  const { showOutput } = await import('./musicChanges');
  const where = (current: string, next = 'default') => {
    const overridden = next !== 'default';
    return { current, next, default: 'phone', overridden, options: [], rooms: null };
  };
  const readAt = async (output: ReturnType<typeof where>) => (await read({ ...song('a'), where: output })).where;
  showOutput(where('phone', 'desk'));
  // Only the next output changes at once; the current one stays "phone" until the player says
  // otherwise.
  expect(await readAt(where('phone'))).toEqual(where('phone', 'desk'));
  expect(await readAt(where('desk', 'desk'))).toEqual(where('desk', 'desk'));
});
