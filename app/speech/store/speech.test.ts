/*
 * Runs the speech store against two paired servers that are faked, to check which of them is
 * polled and which gets each command. `startPlayer` prepares storage and answers, then loads the
 * store; a test changes `reading` to let a server begin or end a reply, moves the clock with
 * `pass`, and looks at the requests sent or the state shown.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  for (const name of ['Capacitor', 'androidBridge']) Reflect.deleteProperty(globalThis, name);
});

/**
 * The async variant also lets promises settle between timers, so `pass(0)` is enough for requests
 * that are due now.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Starts a browser's player. `reading` holds the servers that read a reply now. */
async function startPlayer(stored = {}) {
  const reading = new Set<string>();
  // Shared by both servers: a toggle sent to either flips what both report.
  let paused = false;
  const { sent, storage } = await startCore({ ...pairedWithBoth(), ...stored }, ({ to, path, body }) => {
    if (JSON.stringify(body)?.includes('toggle')) paused = !paused;
    // Looked up at each request, so a change to `reading` shows from the next poll on.
    const isRead = path === '/speech/now' && reading.has(to);
    return isRead ? { live: true, paused, session: 'a', title: `At ${to}`, turn: { id: 7 } } : {};
  });
  // Loaded only after `startCore`, because the module creates its stores as it loads.
  const store = await import('./speech');
  const requests = (path: string) => sent.filter((request) => request.path === path).map(({ to, body }) => [to, body]);
  return { ...store, reading, storage, requests, commands: () => requests('/speech/ctl') };
}

test('a browser steers a reply of another server until that has ended', async () => {
  const { speech, replayOnServer, reading, requests, commands } = await startPlayer();
  const stop = speech.start();
  await pass(0);
  await replayOnServer(other, 7, 2);
  // The server takes a while to begin.
  await pass(4_000);
  // Only 4 s have passed since the replay, less than `longestStartMs`, so the other server is
  // still followed without a live record.
  reading.add(other);
  // Now 14 s have passed, so it is the live record that keeps the server followed.
  await pass(10_000);
  speech.toggle();
  await pass(2_000);
  expect(commands()).toEqual([
    [other, { action: 'replay-id', arg: 7, sentence: 2 }],
    [other, { action: 'toggle' }],
  ]);

  reading.clear();
  // Outlasts the 10 s that the toggle began anew, so with nothing live the current server is
  // followed again.
  await pass(20_000);
  expect(requests('/speech/now').at(-1)?.[0]).toBe(home);
  // Nothing is live, so this replays the thread's last reply, on the server that read it and not
  // on the one followed now.
  speech.toggle('a');
  await pass(0);
  // The second press of a double tap.
  await Promise.all([replayOnServer(home, 9), replayOnServer(home, 9)]);
  expect(commands().slice(2)).toEqual([
    [other, { action: 'replay', arg: 1, session: 'a' }],
    [home, { action: 'replay-id', arg: 9 }],
  ]);
  stop();
});

test('the player goes on with what is being read when another server becomes the current one', async () => {
  const { startSpeech, speech, reading, commands } = await startPlayer();
  reading.add(home);
  const stop = startSpeech();
  await pass(0);
  await (await import('~/core/servers/pairings')).switchPairing(other);
  // Stopping while a reply is live chooses that reply's server, so the next start follows it
  // although the current server has changed.
  stop();
  startSpeech();
  await pass(2_000);
  speech.toggle();
  await pass(0);
  expect([speech.state.get().now?.server, commands()]).toEqual([home, [[home, { action: 'toggle' }]]]);
});

test('a browser that speaks shows the reply that it reads', async () => {
  // No command is sent in this test, so only the stored voice can lead the player to the other
  // server.
  const speaks = { 'mivora.webSpeakHere': '1', 'mivora.webVoice': JSON.stringify({ server: other, state: 'reads' }) };
  const { speech, reading } = await startPlayer(speaks);
  reading.add(other);
  speech.start();
  await pass(0);
  expect(speech.state.get().now?.title).toBe(`At ${other}`);
});

test('a phone that names no server shows the reply that the user has asked for', async () => {
  // The status has no `owner`, so `fetchNow` has to rely on what the user chose.
  installFakeShell({ SecureStore: { get: {}, set: {}, remove: {} }, Speech: { status: { enabled: true } } });
  const { speech, replayOnServer, reading } = await startPlayer();
  await (await import('~/core/servers/secureStorage')).migrateSecureStorage();
  const stop = speech.start();
  reading.add(other);
  await replayOnServer(other, 7);
  await pass(20_000);
  expect(speech.state.get().now?.title).toBe(`At ${other}`);
  stop();
});

test('a server whose replay fails is not followed', async () => {
  const { speech, reading, replayOnServer, requests } = await startPlayer();
  reading.add(home);
  const stop = speech.start();
  await pass(0);
  vi.stubGlobal('fetch', vi.fn(fetch).mockRejectedValueOnce(new TypeError('Failed to fetch')));
  expect(await replayOnServer(other, 7)).toBeNull();
  await pass(300);
  // The failed send had already chosen the other server, but set `chosenAt` back to 0. The live
  // record is of home, so `isReading` is false and the next poll returns there.
  expect(requests('/speech/now').map(([to]) => to)).toEqual([home, home]);
  stop();
});

test('replies that can’t be played after all count as read once they are seen', async () => {
  await startPlayer();
  const { playUnheard, isAskedFor } = await import('./playUnheard');
  vi.stubGlobal('fetch', vi.fn(fetch).mockRejectedValueOnce(new TypeError('Failed to fetch')));
  const played = playUnheard('a');
  // The thread is noted before the request is answered, so this holds without waiting.
  expect(isAskedFor('a', 1)).toBe(true);
  await played;
  // The failure puts back the earlier limit, 0, and 1 is beyond it.
  expect(isAskedFor('a', 1)).toBe(false);
});

test.each([
  ['another paired server', { server: other }, other],
  ['an older version', {}, home],
  ['a server that is no longer paired', { server: 'https://gone.test' }, undefined],
])('a finished reply that was stored by %s is asked for there', async (_, whose, server) => {
  // Without a `server` in `whose`, the reply counts as one of the current server.
  const kept = JSON.stringify({ title: 'Tides', session: 'a', endedAt: 5, turn: { id: 7, at: 1 }, ...whose });
  const { speech } = await startPlayer({ 'mivora.speech.kept': kept });
  // Stops at once: the kept reply has to show without any answer of a server.
  speech.start()();
  expect(speech.state.get().kept?.server).toBe(server);
});
