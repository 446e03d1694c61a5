import { useEffect } from 'react';
import { listsForgotten } from '~/core/cache/lists';
import { openUnheardStream } from '~/core/net/events';
import { sameJson } from '~/lib/data/records';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';

type Counts = Record<string, number>;

const reopenMs = 5_000;

/** How many replies of each session were not heard yet; nothing before the first report. */
const unheard = createStore<Counts | undefined>(undefined);
let streamed: { sessions: string[]; at: number } | undefined;

listsForgotten.subscribe(() => {
  streamed = undefined;
  unheard.set(undefined);
});

const publish = (next: Counts | undefined) => unheard.set((now) => (sameJson(now, next) ? now : next));

/** Takes the counts of a poll, unless the stream has told newer ones since the poll was sent. */
export function unheardFromPoll(counts: Counts | undefined, askedAt = Date.now()): void {
  if (!streamed || askedAt >= streamed.at) publish(counts);
}

/** Takes a report of the stream: it speaks for the sessions that it names, and for those that it named before. */
export function unheardFromStream(counts: Counts): void {
  const next = { ...unheard.get() };
  for (const session of streamed?.sessions ?? []) delete next[session];
  streamed = { sessions: Object.keys(counts), at: Date.now() };
  publish({ ...next, ...counts });
}

const countIn = (counts: Counts | undefined, session: string) => counts && (counts[session] ?? 0);

/** A session's replies that were not heard yet; undefined while no server has told. */
export const unheardCountOf = (session: string) => countIn(unheard.get(), session);
export const useUnheardCount = (session: string) => useStore(unheard, (counts) => countIn(counts, session));
export const useAnyUnheard = () =>
  useStore(unheard, (counts) => Object.values(counts ?? {}).some((count) => count > 0));

/** Follows the counts while the page is visible. Returns an unsubscribe function. */
export function followUnheard(open = openUnheardStream): () => void {
  let stream: AbortController | undefined;
  let reopening: ReturnType<typeof setTimeout> | undefined;

  async function follow() {
    clearTimeout(reopening);
    if (stream || !isPageVisible()) return;
    const own = new AbortController();
    stream = own;
    // How it ended doesn't matter: the counts are only a help, and the next try tells more.
    await open(unheardFromStream, own.signal).catch(() => {});
    if (own.signal.aborted) return;
    stream = undefined;
    reopening = setTimeout(follow, reopenMs);
  }

  function rest() {
    clearTimeout(reopening);
    stream?.abort();
    stream = undefined;
  }

  const unfollow = onPageVisibility((visible) => (visible ? void follow() : rest()));
  void follow();
  return () => {
    unfollow();
    rest();
  };
}

/** The same for as long as a screen is shown. */
export function useUnheardStream(enabled = true): void {
  useEffect(() => (enabled ? followUnheard() : undefined), [enabled]);
}
