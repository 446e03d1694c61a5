import { useEffect } from 'react';
import { closeThreadEverywhere, fetchOpenThreads } from '~/core/api/conversations/openThreads';
import { statusOf } from '~/core/net/apiError';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import { startPoller } from '~/lib/async/poller';
import { whileUsed } from '~/lib/async/whileUsed';
import { sameJson } from '~/lib/data/records';
import { isPageVisible } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';

const pollMs = 10_000;

/** Where a thread is open. */
export interface OpenMarkInfo {
  /** How many screens hold it open. */
  streams: number;
  devices: string[];
  /** A locked phone keeps it open. */
  locked: boolean;
}

export interface OpenThread extends OpenMarkInfo {
  session: string;
  title: string;
}

/** The open threads, those on the most screens first; null until the first answer. */
const openThreads = serverStore<OpenThread[] | null>(null);
/** The server has no such call. */
const unsupported = serverStore(false);
let lastRequest = 0;

function readOpenThreads({ threads, pocketed, titles }: Awaited<ReturnType<typeof fetchOpenThreads>>): OpenThread[] {
  const entries = Object.keys({ ...threads, ...pocketed }).map((session) => ({
    session,
    streams: threads[session]?.streams ?? 0,
    devices: threads[session]?.devices ?? [],
    locked: Object.hasOwn(pocketed, session),
    title: threads[session]?.title || titles[session] || '',
  }));
  return entries.sort((one, other) => other.streams - one.streams);
}

/** Asks which threads are open. Rejects when that fails; a 404 ends the asking instead. */
export async function refreshOpenMarks(signal?: AbortSignal): Promise<void> {
  if (unsupported.get() || !isPageVisible()) return;
  const isSameServer = sameServerCheck();
  lastRequest += 1;
  const request = lastRequest;
  try {
    const next = readOpenThreads(await fetchOpenThreads(signal));
    if (isSameServer() && request === lastRequest && !sameJson(next, openThreads.get())) openThreads.set(next);
  } catch (error) {
    if (statusOf(error) !== 404) throw error;
    if (isSameServer()) unsupported.set(true);
  }
}

/** Joins the one poll that all screens share. Returns a function that leaves it. */
export const joinOpenMarksPoll = whileUsed(() => startPoller(refreshOpenMarks, () => pollMs).stop);

/** Keeps the open marks current while the component is mounted. */
export const useOpenMarksPolling = () => useEffect(joinOpenMarksPoll, []);

export const useOpenThreads = () => useStore(openThreads);

/** Where one thread is open; null when it is not. */
export function useOpenMark(session: string): OpenMarkInfo | null {
  const entry = useStore(openThreads, (all) => all?.find((one) => one.session === session));
  return entry && (entry.streams > 0 || entry.locked) ? entry : null;
}

/** Closes a thread on every screen that holds it. Rejects when the server refuses. */
export async function closeOpenThread(session: string): Promise<void> {
  await closeThreadEverywhere(session);
  await refreshOpenMarks().catch(() => {});
}
