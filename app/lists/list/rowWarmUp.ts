/*
 * Fills the thread cache from the top rows of a list, one second after it has become fresh. The
 * threads are fetched one after another at low priority, and leaving the list aborts the run. A
 * time shared by all lists spaces these runs a minute apart, while warmRooms is called regardless.
 */
import { useEffect, useEffectEvent } from 'react';
import { fetchConversationLog } from '~/core/api/conversations/log';
import { cacheThread, lastCheckedAt } from '~/core/cache/threads';
import { readMessages } from '~/core/model/messageTypes';
import type { SessionRow } from '~/core/model/sessionRow';
import { warmRooms } from '~/core/thread/warm';
import { isPageVisible } from '~/lib/dom/visibility';
import { steadyNow } from '~/lib/time';

const delayMs = 1_000;
const pauseMs = 60_000;
const freshMs = 180_000;
const firstRows = 5;

/** Shared by the three lists. */
let lastRunAt = Number.NEGATIVE_INFINITY;

async function warmThread(session: string, signal: AbortSignal): Promise<void> {
  if (Date.now() - (await lastCheckedAt(session)) < freshMs || signal.aborted) return;
  const log = await fetchConversationLog(session, { signal, priority: 'low' });
  const messages = readMessages(log.messages);
  if (messages.length) await cacheThread(session, messages, log.older === true);
}

async function warmRows(rows: SessionRow[], signal: AbortSignal): Promise<void> {
  warmRooms(rows);
  if (steadyNow() - lastRunAt < pauseMs) return;
  // Set before the first wait, so a list that starts meanwhile is held off too.
  lastRunAt = steadyNow();
  // Sealed rows count towards the five and aren't replaced by later ones.
  for (const { session, sealed } of rows.slice(0, firstRows)) {
    if (signal.aborted || !isPageVisible()) return;
    // A row that fails only opens a little slower.
    if (!sealed) await warmThread(session, signal).catch(() => {});
  }
}

/** Fetches the conversations that the user is likely to open next, shortly after a list has become fresh. */
export function useRowWarmUp(rows: SessionRow[], isFresh: boolean): void {
  const enabled = isFresh && rows.length > 0;
  // Sees the latest rows when the timer fires, so new rows don't restart the delay.
  const warm = useEffectEvent((signal: AbortSignal) => warmRows(rows, signal));
  useEffect(() => {
    if (!enabled) return;
    const run = new AbortController();
    const timer = setTimeout(() => warm(run.signal), delayMs);
    return () => {
      clearTimeout(timer);
      run.abort();
    };
  }, [enabled]);
}
