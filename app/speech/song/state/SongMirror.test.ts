/*
 * Joins a SongMirror to a SongLog, with the server calls faked, and checks what reaches the music
 * log. A test gets a fresh pair from `start`, feeds it phone readings through `read` and moves the
 * fake clock with `pass`; song positions, the log's waits and the faked ids all hang on that
 * clock. Sent events gather in `events`, so an empty array means something only after enough time
 * has passed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MusicLogEntry, SongEvent } from '~/core/api/media/musicBed';
import type { SongStatus } from '~/core/native/speech/song';
import { createStore } from '~/lib/store';
import { nowSeconds, sleep, systemClock } from '~/lib/time';
import type { PlayingSong } from './playingSong';
import { SongLog } from './SongLog';
import { SongMirror } from './SongMirror';
import { songReading } from './testSong';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * With 0 ms it still lets promises that are already settled run their follow-ups, which the log's
 * chain of awaits needs.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** A mirror whose server takes 300 ms to log a start. */
function start(tunes: Partial<MusicLogEntry>[] = []) {
  const events: SongEvent[] = [];
  // Read anew for each new song, so a test can switch the server halfway.
  const replies = { server: 'https://desk.test' };
  // The delay leaves a gap in which a song can end before its entry has an id.
  const logSongStarted = vi.fn((key: string, _song: object, _server: string) =>
    sleep(300).then(() => ({ log_id: `log-${key}` })),
  );
  const logSongEvent = vi.fn(async (event: SongEvent, _server: string) => {
    events.push(event);
    return { log_id: undefined };
  });
  const sendSongVerdict = vi.fn();
  const log = new SongLog({
    clock: systemClock,
    offers: async () => true,
    fetchMusicLog: async () => tunes as MusicLogEntry[],
    logSongEvent,
    logSongStarted,
    sendSongVerdict,
  });
  const song = createStore<PlayingSong | null>(null);
  const loadVotes = vi.fn();
  const mirror = new SongMirror({
    clock: systemClock,
    song,
    server: () => replies.server,
    log,
    loadVotes,
    onSteered() {},
  });
  const read = (fields?: Partial<SongStatus>) => mirror.takeSongReading(songReading(fields));
  return { events, replies, log, song, mirror, read, loadVotes, logSongEvent, logSongStarted, sendSongVerdict };
}

// A reason outweighs the stop key, so the hand-over to the radio logs nothing. In the row with
// `kept`, the end is `dur_s` instead of the fade at `end_s`, so 58 is no longer near it.
test.each([
  { name: 'a reason', why: 'ended', outcome: 'ended' },
  { name: 'a hand-over to the radio', why: 'radio', stop: true, pos_s: 59 },
  { name: 'no reason, after the stop key', stop: true, outcome: 'stopped' },
  { name: 'no reason, near its end', pos_s: 58, outcome: 'ended' },
  { name: 'no reason, near a fade that was called off', pos_s: 58, kept: true },
  { name: 'no reason, midway' },
  { name: 'a late reason', pos_s: 58, late: 'stopped', outcome: 'stopped' },
])(
  'a song that leaves with $name is logged as $outcome',
  async ({ why = '', stop, pos_s = 10, kept = false, late = '', outcome }) => {
    const { events, mirror, read, song } = start();
    read({ pos_s, kept });
    if (stop) mirror.noteStopAsked();
    // Shorter than the 300 ms a start takes, so the outcome has to wait for the id. It also moves
    // 10 to 10.14, logged as 10.1.
    await pass(140);
    read({ up: false, why });
    // An exit without a reason is held for 1,000 ms: at 900 a late reason still counts, and the
    // next 200 let the wait run out.
    await pass(900);
    read({ up: false, why: late });
    await pass(200);
    expect(song.get()).toBeNull();
    expect(events).toEqual(
      outcome ? [{ event: outcome, kind: 'sing_out', log_id: 'log-ferry', pos_s: pos_s + 0.1 }] : [],
    );
  },
);

test('further readings of a song log nothing, and replace it only when it drifts or changes', async () => {
  const { events, read, song, loadVotes, logSongStarted, sendSongVerdict } = start();
  read();
  const first = song.get();
  await pass(2_000);
  // The position has counted up from 10 to 12, so 13.4 is 1.4 off and changes nothing, while 13.5
  // reaches the limit of 1.5.
  read({ pos_s: 13.4 });
  expect(song.get()).toBe(first);
  read({ pos_s: 13.5 });
  expect(song.get()?.pos_s).toBe(13.5);
  read({ pos_s: 13.5, kept: true });
  read({ pos_s: 13.5, kept: true });
  await pass(2_000);
  expect(song.get()?.kept).toBe(true);
  expect([loadVotes, logSongStarted, sendSongVerdict].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1]);
  expect(events).toEqual([]);
});

test('a second song skips the first, and does not inherit its stop', async () => {
  const { events, mirror, read } = start();
  read();
  mirror.noteStopAsked();
  await pass(5_000);
  read({ key: 'meadow' });
  // Leaves midway without a reason, so a stop carried over from the first song would show up here
  // as 'stopped'.
  read({ up: false });
  await pass(2_000);
  expect(events).toEqual([{ event: 'skipped', kind: 'sing_out', log_id: 'log-ferry', pos_s: 15 }]);
});

test('a start that could not be logged is tried again, and the outcome names the song by its key', async () => {
  const { events, read, logSongStarted } = start();
  logSongStarted.mockRejectedValueOnce(new Error('down'));
  read();
  await pass();
  // Sends the start again, but the open record keeps the first promise, which gave no id; hence
  // the key in the event.
  read();
  read({ up: false, why: 'ended' });
  await pass();
  expect(logSongStarted).toHaveBeenCalledTimes(2);
  expect(events).toEqual([{ event: 'ended', kind: 'sing_out', key: 'ferry', pos_s: 10 }]);
});

test('what becomes of a song is told to the server whose reply it came with', async () => {
  const { replies, read, logSongEvent, logSongStarted } = start();
  read();
  replies.server = 'https://boat.test';
  // Far enough off to replace the stored song, which must still carry over the first server.
  read({ pos_s: 30 });
  read({ up: false, why: 'ended' });
  await pass(300);
  const servers = [logSongStarted, logSongEvent].map(({ mock }) => mock.lastCall?.at(-1));
  expect(servers).toEqual(['https://desk.test', 'https://desk.test']);
});

test('a level is logged once it rests, and only when it differs', async () => {
  const { events, log, read } = start();
  read();
  for (const levels of [
    [90, 70, 50],
    [80, 50],
  ]) {
    // Each level comes 1,400 ms after the last, inside the 1,500 ms of quiet, and cancels it. Only
    // 50 rests long enough; in the second round it equals the level already written.
    for (const level of levels) {
      log.noteLevel(level);
      await pass(1_400);
    }
    await pass(100);
  }
  expect(events).toEqual([{ event: 'volume', kind: 'sing_out', log_id: 'log-ferry', level: 50 }]);
});

// An open entry is continued while younger than 900 seconds. The newer entry 8 is passed over
// because it has ended.
test.each([
  [899, { log_id: 7 }],
  [900, { key: 'Night Ferry — Tern', title: 'Night Ferry', artist: 'Tern' }],
])('a tune whose open entry is %i s old starts as %j', async (age, named) => {
  const { events, read } = start([
    { id: 8, started_at: nowSeconds(), ended_at: nowSeconds() },
    { id: 7, started_at: nowSeconds() - age },
  ]);
  read({ tune: true, key: '' });
  await pass();
  expect(events).toEqual([{ event: 'started', kind: 'tune', ...named }]);
});
