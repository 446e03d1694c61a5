/*
 * Drives a `DashboardFeed` with fake timers and with reads that the tests settle by hand.
 * `startFeed` gives the feed a `read` that only notes a pending promise; `answerRead` then emits a
 * dashboard and resolves the newest promise, or rejects it with an error. Time stands still
 * between waits, so a test goes in steps: answer, wait 5 s for the next read, answer again. Drafts
 * and kept answers outlive a feed, so they are reset before each test.
 */
import * as v from 'valibot';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AskedQuestion } from '~/core/model/messageTypes';
import { draftStore, readDraft } from '~/core/sessions/drafts/drafts';
import type { DashboardRead } from '~/core/sessions/reads/dashboard';
import { type Dashboard, dashboard } from '~/core/sessions/reads/dashboardAnswer';
import { forgetAnswers, keepPicks } from '~/core/thread/answers';
import { createEvent } from '~/lib/store';
import { nowSeconds, systemClock } from '~/lib/time';
import { DashboardFeed } from './DashboardFeed';

/**
 * The real schema parses each record, so test data that doesn't fit it throws here.
 */
const record = (fields: object = {}) => v.parse(dashboard, { at: nowSeconds(), ...fields });
const other = { base: 'https://other.test', name: 'Other' };
const need = { session: 'a', title: '', kind: 'approval', approval: null, server: other };
const asking = (key: string, ...questions: AskedQuestion[]) =>
  record({
    needs_you: [{ ...need, approval: { key, kind: questions.length ? 'question' : 'permission', questions } }],
  });

/** A promise that the test settles by hand. */
function pending<T>() {
  const settlers = { resolve: (_: T) => {}, reject: (_: Error) => {} };
  const promise = new Promise<T>((resolve, reject) => Object.assign(settlers, { resolve, reject }));
  // A promise runs its executor at once, so the real functions have replaced the empty ones before
  // they are spread here.
  return { promise, ...settlers };
}

function startFeed(stored?: Promise<Dashboard>) {
  const reads: ReturnType<typeof pending<void>>[] = [];
  const answers = createEvent<DashboardRead>();
  let askedAt = 0;
  const feed = new DashboardFeed({
    clock: systemClock,
    cached: () => undefined,
    loadCached: async () => stored,
    onRead: answers.on,
    forgetAsked() {},
    read() {
      askedAt = Date.now();
      const read = pending<void>();
      reads.push(read);
      return read.promise;
    },
  });
  feed.start();
  /** The other server's part may be older than the read. */
  const answerRead = (answer: Dashboard | Error, otherAskedAt = askedAt) => {
    if (answer instanceof Error) reads.at(-1)?.reject(answer);
    else {
      // The data reaches the feed by this event, since the promise of a read carries none. It has
      // to come before the read resolves.
      answers.emit({ dashboard: answer, askedAt: (server) => (server ? otherAskedAt : askedAt) });
      reads.at(-1)?.resolve();
    }
    // Moves no time, but lets the promise callbacks run before the test looks at the state.
    return wait(0);
  };
  const askedKeys = () => feed.state.get().data?.needs_you.map(({ approval }) => approval?.key);
  return { feed, reads, answerRead, askedKeys };
}

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  draftStore('a').set((draft) => ({ ...draft, text: '' }));
  forgetAnswers(() => true);
});
// The tests don't stop their feeds, so the timers for the next reads are still pending here.
afterEach(() => void vi.clearAllTimers().useRealTimers());

test('reads again 5 s after each answer, and keeps the data through a failure', async () => {
  const { feed, reads, answerRead } = startFeed();
  await answerRead(record());
  await wait(4_999);
  expect(reads).toHaveLength(1);
  await wait(1);
  await answerRead(new Error('away'));
  // An empty object matches any object, so this only checks that there still is data.
  expect(feed.state.get()).toMatchObject({ data: {}, error: { message: 'away' } });
  await wait(5_000);
  await answerRead(record());
  expect(feed.state.get()).toMatchObject({ error: undefined });
});

test('a stored copy shows as stale, but never replaces an answer', async () => {
  const early = startFeed(Promise.resolve(asking('stored')));
  await wait(0);
  expect([early.askedKeys(), early.feed.state.get().stale]).toEqual([['stored'], true]);

  const stored = pending<Dashboard>();
  const late = startFeed(stored.promise);
  await late.answerRead(asking('fresh'));
  stored.resolve(asking('stored'));
  await wait(0);
  expect([late.askedKeys(), late.feed.state.get().stale]).toEqual([['fresh'], false]);
});

test('own words for a question go into the box when its server no longer asks, not when that is away or refuses', async () => {
  const { answerRead } = startFeed();
  keepPicks('a', [], [{ selected: [], other: 'My own words' }]);
  const askedAt = Date.now();
  // While a server refuses this device, it counts as never asked.
  for (const lastAnswer of [askedAt, Number.NEGATIVE_INFINITY]) {
    await answerRead(asking('k1'), askedAt);
    await wait(5_000);
    // The question is gone from this record, but the other server's part is no newer than the one
    // that held it. That doesn't prove that the question was withdrawn.
    await answerRead(record(), lastAnswer);
    expect(readDraft('a').text).toBe('');
    await wait(5_000);
  }
  await answerRead(asking('k1'));
  await wait(5_000);
  // Here the other server's part is as new as the read, so the missing question counts as gone.
  await answerRead(record());
  expect(readDraft('a').text).toBe('My own words');
});

test('own words for a question go into the box when another one takes its place', async () => {
  const { answerRead } = startFeed();
  const [where, when] = ['Where to?', 'When?'].map((question) => ({ question, options: [] }));
  // Both are there; this only tells the type checker so.
  if (!where || !when) return;
  await answerRead(asking('k1', where));
  keepPicks('a', [where], [{ selected: [], other: 'To sea' }]);
  // Home doesn't know of the next question yet.
  keepPicks('a', [when], [{ selected: [], other: 'At noon' }]);
  await wait(5_000);
  await answerRead(asking('k1', where));
  expect(readDraft('a').text).not.toMatch('To sea');
  await wait(5_000);
  // This need has another key and no questions, so "k1" is over and its words move to the box.
  await answerRead(asking('k2'));
  expect(readDraft('a').text).toMatch('To sea');
  await wait(5_000);
  await answerRead(record());
  // No record ever held the question "When?", so its end can't be seen and its words stay out of
  // the box.
  expect(readDraft('a').text).not.toMatch('At noon');
});
