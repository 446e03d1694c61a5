/*
 * Checks two logs that are kept in storage and posted to a paired server's `/device/log`: runs of
 * failed requests, and the trail of media taps. The tests that send start the core first and
 * import the log modules only after that, then drive them by hand and move a fake clock. `logged`
 * collects the reports that went out, and `storage` shows what is still waiting. Since time moves
 * only when a test advances it, the times and durations in the expected lines are exact.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from './testCore';

beforeEach(() => {
  vi.useFakeTimers();
  // Built from local date parts, so the local times in the expected lines hold in any time zone.
  vi.setSystemTime(new Date(2026, 0, 2, 3, 4, 5));
});

test('a run of failures is logged when it starts, changes and ends', async () => {
  const { logged } = await startCore(pairedWithBoth());
  const { recordFailure, recordSuccess } = await import('./requestLog');
  const path = '/session/12/log?after=1';
  for (let at = 0; at < 10; at++) {
    recordFailure(home, path, 'TypeError: Failed\nto fetch');
    vi.advanceTimersByTime(7_000);
  }
  // Another reason closes the first run. Its span reaches up to this failure: ten failures 7 s
  // apart began 70 s ago, hence `×10 over 1m 10s`, though the last of them was only 63 s after the
  // first.
  recordFailure(home, path, 'HTTP 502');
  // Success on another path gets the waiting lines sent, but leaves the run for `path` open. Only
  // the success on `path` itself adds `good again`.
  recordSuccess(home, '/me');
  await vi.runAllTimersAsync();
  recordSuccess(home, path);
  await vi.runAllTimersAsync();
  // No run is open any more, so this adds no third report.
  recordSuccess(home, path);
  const to = `rest /session/:id/log to ${home}`;
  expect(logged.map(({ path, body }) => [path, body])).toEqual([
    [
      '/device/log',
      {
        source: 'connection',
        lines: [
          `2026-01-02 03:04:05 web connection: ${to} failing: TypeError: Failed to fetch`,
          `2026-01-02 03:05:15 web connection: ${to}: TypeError: Failed to fetch ×10 over 1m 10s; now another failure`,
          `2026-01-02 03:05:15 web connection: ${to} failing: HTTP 502`,
        ],
      },
    ],
    [
      '/device/log',
      { source: 'connection', lines: [`2026-01-02 03:05:15 web connection: ${to} good again: HTTP 502 over 0s`] },
    ],
  ]);
});

test('the queue per server is bounded, and lines added during a send are kept', async () => {
  const { storage, logged } = await startCore(pairedWithBoth());
  const { recordFailure, recordSuccess } = await import('./requestLog');
  const waiting = (): string[] => JSON.parse(storage.get('mivora.connectionLog') ?? '{}')[home] ?? [];
  // Each path differs, as repeats on one path would be counted as a single run. The 61st line
  // pushes out the oldest, so the queue then starts at `/aa`, and the reason of 201 characters is
  // cut to 200 and an ellipsis.
  for (let at = 0; at < 61; at++) recordFailure(home, `/${'a'.repeat(at + 1)}`, 'x'.repeat(201));
  expect(waiting()).toHaveLength(60);
  expect(waiting()[0]).toMatch(/\/aa to .* failing: x{200}…$/);
  recordSuccess(home, '/me');
  // Added while the report is still under way. Clearing the whole queue afterwards, instead of
  // just the lines sent, would lose it.
  recordFailure(home, '/new', 'late');
  await vi.runAllTimersAsync();
  expect(logged).toHaveLength(1);
  expect(waiting()).toEqual([expect.stringContaining('/new')]);
});

test('an unanswered report ends neither log', async () => {
  let reply: 'silent' | object = 'silent';
  const { logged } = await startCore(pairedWithBoth(), () => reply);
  const { recordFailure, recordSuccess } = await import('./requestLog');
  const { logSilentTap } = await import('~/core/native/mediaTrail');
  recordFailure(home, '/targets', 'HTTP 502');
  recordSuccess(home, '/me');
  logSilentTap('next', 'still waiting');
  // Long enough for both silent reports to be given up, so that the next ones can start. Their
  // lines go out again: the connection log repeats its one, and the media trail sends the old one
  // with the new tap.
  await vi.advanceTimersByTimeAsync(80_000);
  reply = {};
  recordSuccess(home, '/me');
  logSilentTap('pause', 'still waiting');
  await vi.advanceTimersByTimeAsync(0);
  const reports = logged.map(({ body }) => body as { source: string; lines: string[] });
  expect(reports.map(({ source, lines }) => [source, lines.length])).toEqual([
    ['connection', 1],
    ['media', 1],
    ['connection', 1],
    ['media', 2],
  ]);
});

test('a line of the media trail goes only to the server that it is about', async () => {
  let isDown = true;
  // An entry that names no server must reach neither of them, nor show up in the note.
  const old = JSON.stringify([{ at: 1, line: 'of nobody knows which', sent: false }]);
  const { logged } = await startCore({ ...pairedWithBoth(), 'mivora.mediaTrail': old }, ({ to }) =>
    isDown && to === home ? 'down' : {},
  );
  const { lastTapsNote, logSilentTap } = await import('~/core/native/mediaTrail');
  const { switchPairing } = await import('~/core/servers/pairings');
  logSilentTap('play “Tide”', 'still waiting');
  await switchPairing(other);
  isDown = false;
  logSilentTap('next', 'still waiting');
  await vi.advanceTimersByTimeAsync(0);
  expect(await lastTapsNote(home)).toMatch(/^[^;]*Tide[^;]*$/);
  const lines = (base: string) =>
    logged.flatMap(({ to, body }) => (to === base ? (body as { lines: string[] }).lines : [])).join();
  // The lines are joined with commas, so this pattern allows exactly two: the attempt while the
  // server was down, and the repeat once it was back.
  expect(lines(home)).toMatch(/^[^,]*play “Tide”[^,]*,[^,]*play “Tide”[^,]*$/);
  expect(lines(other)).toMatch(/^[^,]*tap next[^,]*$/);
});

test.each([
  ['/threads/abc/events?after=1', 'events'],
  ['/files/0f8e-11.aa_22/7', 'rest /files/:id/:id'],
  ['/speech/music-bed', 'rest /speech/music-bed'],
  ['/bridges/signal/logout/%2B4915112345678', 'rest /bridges/signal/logout/:id'],
  ['/bridges/mail/login/ann%40example.org/step', 'rest /bridges/mail/login/:id/step'],
])('%s is the route %s', async (path, label) => {
  const { routeLabel } = await import('./requestLog');
  expect(routeLabel(path)).toBe(label);
});

test('the media trail logs late responses and the last taps', async () => {
  const { logged, storage } = await startCore(pairedWithBoth());
  const { lastTapsNote, logSilentTap, watchRequest } = await import('~/core/native/mediaTrail');
  const trail = () => JSON.parse(storage.get('mivora.mediaTrail') ?? '[]');
  expect(watchRequest('/reply', {})).toBeUndefined();
  // Answered after 3 s, so it leaves no line in the trail.
  const quick = watchRequest('/music', { action: 'pause' });
  vi.advanceTimersByTime(3_000);
  quick?.answered();
  // The query, `changed_at` and the list are missing from the expected line; only the action and
  // the plain values are named.
  const slow = watchRequest('/music?x=1', { changed_at: 1, uri: 'song', action: 'play', list: [], on: true });
  await vi.advanceTimersByTimeAsync(12_000);
  slow?.answered();
  logSilentTap('next  song', 'still waiting');
  watchRequest('/music', undefined)?.failed('Could not reach it');
  await vi.runAllTimersAsync();
  const lines = [
    'POST /music play uri=song on=true → no answer in 10 s yet',
    'POST /music play uri=song on=true → answered after 12 s',
    'tap next song sent nothing: still waiting',
    'POST /music → not sent: Could not reach it (after 0 s)',
  ];
  expect(trail()).toMatchObject(lines.map((line) => ({ line, sent: true })));
  expect(logged.flatMap(({ body }) => (body as { lines: string[] }).lines)).toEqual([
    `2026-01-02 03:04:18 media: ${lines[0]}`,
    ...lines.slice(1).map((line) => `2026-01-02 03:04:20 media: ${line}`),
  ]);
  expect(await lastTapsNote(home)).toBe(
    `(Last taps: ${lines
      .slice(1)
      .map((line) => `03:04 ${line}`)
      .join('; ')}.)`,
  );
  // Just over ten minutes later the taps are too old to mention.
  expect(await lastTapsNote(home, Date.now() + 600_001)).toBe('');
});
