import { useEffect } from 'react';
import { openUnheardStream } from '~/core/net/events';
import { mergedStore } from '~/core/servers/serverStore';
import { startPoller } from '~/lib/async/poller';
import { sameJson } from '~/lib/data/records';
import { onPageVisibility } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';

type Counts = Record<string, number>;

const reopenMs = 5_000;

/** How many replies of each session were not heard yet; nothing before the first report. */
const unheard = mergedStore<Counts | undefined>(undefined);
const lastStreamed = mergedStore<{ sessions: string[]; at: number } | undefined>(undefined);

const reported = mergedStore(false);

const publish = (next: Counts | undefined) => unheard.set((now) => (sameJson(now, next) ? now : next));

/** Stores the counts from a poll, unless the stream reported newer ones after the poll was sent. */
export function unheardFromPoll(counts: Counts | undefined, askedAt = steadyNow()): void {
  const streamed = lastStreamed.get();
  if (!streamed || askedAt >= streamed.at) publish(counts);
  reported.set(true);
}

/** Stores a stream report. It replaces the counts of the sessions it names and of those it named last time. */
export function unheardFromStream(counts: Counts): void {
  const next = { ...unheard.get() };
  for (const session of lastStreamed.get()?.sessions ?? []) delete next[session];
  lastStreamed.set({ sessions: Object.keys(counts), at: steadyNow() });
  publish({ ...next, ...counts });
}

const countIn = (counts: Counts | undefined, session: string) => counts && (counts[session] ?? 0);

/** A session's number of unheard replies; undefined until a server has reported. */
export const unheardCountOf = (session: string) => countIn(unheard.get(), session);
export const useUnheardCount = (session: string) => useStore(unheard, (counts) => countIn(counts, session));

/** Calls the listener with the sessions that have more unheard replies than before. Returns an unsubscribe function. */
export function onUnheard(listener: (sessions: string[]) => void): () => void {
  let before = unheard.get();
  return unheard.subscribe(() => {
    const [last, now = {}] = [before, unheard.get()];
    before = now;
    const more = Object.keys(now).filter((session) => last && (now[session] ?? 0) > (last[session] ?? 0));
    if (more.length) listener(more);
  });
}

/** Whether the servers have answered, and none of them counts unheard replies. */
export function useUnheardUncounted(): boolean {
  const hasAnswer = useStore(reported);
  return useStore(unheard, (counts) => counts === undefined) && hasAnswer;
}

export const useAnyUnheard = () =>
  useStore(unheard, (counts) => Object.values(counts ?? {}).some((count) => count > 0));

/** Follows the counts while the page is visible. Returns an unsubscribe function. */
export const followUnheard = (open = openUnheardStream): (() => void) =>
  startPoller(
    async (signal) => {
      const hidden = new AbortController();
      const unsubscribe = onPageVisibility((visible) => visible || hidden.abort());
      await open(unheardFromStream, AbortSignal.any([signal, hidden.signal])).finally(unsubscribe);
    },
    () => reopenMs,
  ).stop;

/** Follows the counts while a component is mounted. */
export function useUnheardStream(enabled = true): void {
  useEffect(() => (enabled ? followUnheard() : undefined), [enabled]);
}
