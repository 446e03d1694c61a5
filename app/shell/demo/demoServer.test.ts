/*
 * Checks the demo at two levels. The first tests call `answerDemoRequest` directly, with fresh
 * threads and a fake clock, so that a whole streamed answer plays out without waiting. The last
 * one goes through the app's own request functions with the demo installed, and checks that
 * nothing is sent out and that a missing feature isn't taken for a server that gives no answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { demoServerBase } from '~/core/model/buildSettings';
import { startCore } from '~/core/net/testCore';
import { answerDemoRequest } from './answerDemoRequest';
import { DemoThreads } from './DemoThreads';
import { demoTexts } from './texts/en';

type JsonObject = Record<string, unknown>;

/**
 * This thread has to start out ended: the first test expects a reply to report `opened: true`.
 */
const walk = 'de300000-0000-4000-8000-000000000003';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Each call makes its own threads, while the requests made through one returned function share
 * them, so a reply shows up in later answers.
 */
function demo() {
  const threads = new DemoThreads(demoTexts);
  return (method: string, path: string, body: JsonObject = {}, signal?: AbortSignal) =>
    answerDemoRequest(threads, { method, url: new URL(path, demoServerBase), body, signal });
}

const titles = async (answer: Response) => {
  const { sessions } = (await answer.json()) as { sessions: { title: string }[] };
  return sessions.map(({ title }) => title);
};

test('a reply to an ended thread is answered in steps on its stream', async () => {
  const ask = demo();
  // The blanks around the text are there to be trimmed; the snapshot below must hold `Shorter,
  // please`.
  const reply = await ask('POST', '/reply', { session: walk, text: ' Shorter, please ' }).json();
  expect(reply).toMatchObject({ ok: true, opened: true, submitted: true });

  const left = new AbortController();
  // Not awaited yet, because `text()` settles only when the stream closes, which the abort below
  // brings about. The route goes by the path alone and ignores `after`.
  const stream = ask('GET', `/threads/${walk}/events?after=1`, {}, left.signal).text();
  // Long enough for all the steps and the answer, yet short of the 20 s after which a ping would
  // join the events.
  await vi.advanceTimersByTimeAsync(3_600);
  left.abort();
  const events = (await stream)
    .split('\n\n')
    .filter(Boolean)
    .map((frame) => {
      // The data fits on one line, as JSON escapes line breaks. A frame of another shape leaves
      // `data` undefined, and parsing the empty string then fails the test.
      const [, event, data] = /^event: (.*)\ndata: (.*)$/.exec(frame) ?? [];
      return { event, data: JSON.parse(data ?? '') };
    });

  expect(events.map(({ event }) => event)).toEqual([
    'snapshot',
    'working',
    'working',
    'working',
    'working',
    'message',
    'state',
  ]);
  // Opened after the reply but before its first step: the thread is live and pending, with no work
  // to show yet.
  expect(events[0]?.data).toMatchObject({ pending: true, working: null, live: true, state: 'working' });
  expect(events[0]?.data.messages.at(-1).parts).toEqual([{ type: 'text', text: 'Shorter, please' }]);
  // Event 0 is the snapshot, so event 3 is the third step, `steps[2]`. The fourth `working` event
  // is null and clears the steps before the message comes.
  expect(events[3]?.data).toMatchObject({ count: 3, current: demoTexts.steps[2], steps: demoTexts.steps });
  expect(events[4]?.data).toBeNull();
  expect(events[6]?.data).toEqual({ state: 'waiting', live: true, pane: null });
  // The thread that was replied to keeps its third place.
  expect(await titles(ask('GET', '/targets?history=all'))).toEqual([
    'What can Mivora do?',
    'Fix the flaky login test',
    'Plan a weekend walk',
    'Summarise the release notes',
  ]);
  // Neither the ping interval nor a timer of the thread may outlive the aborted stream.
  expect(vi.getTimerCount()).toBe(0);
});

// The blank text names a known thread, so it gets as far as the 400. `/targets` has a route for
// GET only, which makes the POST a 503.
test.each([
  ['an empty reply', 'POST', '/reply', { session: walk, text: ' ' }, 400],
  ['a reply to nobody', 'POST', '/reply', { session: 'x', text: 'Hi' }, 404],
  ['the stream of an unknown thread', 'GET', '/threads/x/events', {}, 404],
  ['what a real server is needed for', 'POST', '/targets', {}, 503],
])('refuses %s', async (_, method, path, body, status) => {
  const answer = demo()(method, path, body);
  expect(answer.status).toBe(status);
  expect(await answer.json()).toMatchObject({ ok: false, error: expect.any(String) });
});

test('no request for the demo leaves the page, and what it lacks is no failure', async () => {
  // `fetchFromDemo` sleeps for 120 ms before it answers, and nothing here would move a fake clock
  // on.
  vi.useRealTimers();
  const { sent } = await startCore({ 'mivora.chat.demo': '1' });
  (await import('./installDemoServer')).installDemoServer();
  const { apiRequest, routedFetch } = await import('~/core/net/request');
  const { hasNoAnswer, isNotInDemo } = await import('~/core/model/apiError');
  const { uploadFile } = await import('~/core/api/files/uploads');
  const { serverStatus } = await import('~/core/net/routing/serverStatus');

  expect(await apiRequest('GET', '/sessions/state')).toMatchObject({ ok: true });
  for (const request of [apiRequest('POST', '/targets', {}), uploadFile(new File(['tide'], 'tide.txt'))]) {
    // Turns the rejection into a value, so that its message and its kind can both be checked.
    const error = await request.catch((thrown) => thrown);
    expect(error.message).toBe('Not in the demo. Connect your server to use this.');
    expect([isNotInDemo(error), hasNoAnswer({ error }), error.away]).toEqual([true, false, undefined]);
  }
  await expect(routedFetch('/targets', { signal: AbortSignal.abort() })).rejects.toThrow(/abort/i);
  // Read last, so it covers every request above: none went out, and the refusals left no status on
  // the server.
  expect([serverStatus(demoServerBase), sent]).toEqual([null, []]);
});
