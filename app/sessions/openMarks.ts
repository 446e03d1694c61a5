import { useEffect } from 'react';
import { closeThreadEverywhere, fetchOpenThreads } from '~/core/api/conversations/openThreads';
import { statusOf } from '~/core/model/apiError';
import { byServer } from '~/core/net/routing/byServer';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { serversInUse } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { mergedStore, sameServersCheck } from '~/core/servers/serverStore';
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

/** The open threads of all servers, those on the most screens first; null until the first answer. */
const openThreads = mergedStore<OpenThread[] | null>(null);
/** The servers that have no such call. */
const unsupported = byServer(mergedStore({}), false);
let lastRequest = 0;

function readOpenThreads({ threads, pocketed, titles }: Awaited<ReturnType<typeof fetchOpenThreads>>): OpenThread[] {
  return Object.keys({ ...threads, ...pocketed }).map((session) => ({
    session,
    streams: threads[session]?.streams ?? 0,
    devices: threads[session]?.devices ?? [],
    locked: Object.hasOwn(pocketed, session),
    title: threads[session]?.title || titles[session] || '',
  }));
}

/** A server without such a call has none to tell of, and isn't asked again. */
async function askServer(server: string, signal?: AbortSignal): Promise<OpenThread[]> {
  if (unsupported.get(server)) return [];
  try {
    const threads = readOpenThreads(await fetchOpenThreads({ server, signal }));
    for (const { session } of threads) rememberThreadServer(session, server);
    return threads;
  } catch (error) {
    if (statusOf(error) !== 404) throw error;
    unsupported.set(server, true);
    return [];
  }
}

/** Asks which threads are open. Rejects when no server answers. */
export async function refreshOpenMarks(signal?: AbortSignal): Promise<void> {
  const servers = serversInUse().map(({ base }) => base);
  const asked = servers.length ? servers : [currentServerBase()];
  if (asked.every(unsupported.get) || !isPageVisible()) return;
  const isStillWanted = sameServersCheck();
  lastRequest += 1;
  const request = lastRequest;
  const answers = await Promise.allSettled(asked.map((server) => askServer(server, signal)));
  const given = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []));
  if (!given.length && answers[0]?.status === 'rejected') throw answers[0].reason;
  const next = given.flat().sort((one, other) => other.streams - one.streams);
  if (isStillWanted() && request === lastRequest && !sameJson(next, openThreads.get())) openThreads.set(next);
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
