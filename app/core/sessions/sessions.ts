import { useEffect, useState } from 'react';
import {
  cacheOlderTargets,
  cacheTargets,
  loadCachedTargets,
  olderTargetsStore,
  targetsStore,
} from '~/core/cache/lists';
import { errorText } from '~/core/net/apiError';
import { onServerBack, serverStatus, statusReaders } from '~/core/net/routing/serverStatus';
import { markReadFromList } from '~/core/notices/seen';
import { mergedStore, onServerChange, sameServersCheck } from '~/core/pairing/serverStore';
import { mergeServerHolds } from '~/core/sessions/holds/holds';
import { fetchTargets } from '~/core/sessions/reads/across';
import { type Poller, startPoller } from '~/lib/async/poller';
import { createStore, derivedStore, useStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';
import { onLateAnswer } from './reads/lastAnswers';
import type { Space, TargetsList } from './reads/listAnswers';
import type { MissingServer } from './reads/mergeRows';
import { knownSessions } from './rows/knownSessions';
import { latestRows } from './rows/rowStore';
import type { SessionRow } from './rows/sessionRow';

/** The user's conversations as a screen shows them. */
interface SessionsView {
  /** The live ones first. */
  sessions: SessionRow[];
  places: TargetsList['places'];
  /** How much mail waits for the agents of each project. */
  projectMail: Record<string, number>;
  spaces: Space[];
  /** The servers whose conversations may be missing. */
  missing: MissingServer[];
  /** The error of the last fetch; empty after a success. */
  error: string;
  loading: boolean;
  /** The data comes from an earlier fetch. */
  stale: boolean;
}

const liveFirst = (rows: SessionRow[]) => [...rows.filter(({ live }) => live), ...rows.filter(({ live }) => !live)];

/** Stores the holds and read marks that a list brings. */
export function absorbRows(rows: SessionRow[]): void {
  mergeServerHolds(rows);
  markReadFromList(rows);
}

interface LastRead {
  /** When the list was asked for, in ms. */
  askedAt: number;
  missing: MissingServer[];
}
const neverRead: LastRead = { askedAt: Number.NEGATIVE_INFINITY, missing: [] };

/** How the last list was read, without and with older conversations. */
const lastRead = { usual: mergedStore(neverRead), older: mergedStore(neverRead) };

/** Fetches a list. The result stores it, unless it was dropped, a newer one came first or the server has changed. */
async function fetchList(withOlder = false, signal?: AbortSignal, reuse?: boolean): Promise<() => void> {
  const isStillWanted = sameServersCheck();
  const askedAt = steadyNow();
  const last = lastRead[withOlder ? 'older' : 'usual'];
  const list = await fetchTargets(signal, withOlder, reuse);
  return () => {
    if (signal?.aborted || !isStillWanted() || last.get().askedAt > askedAt) return;
    const { missing = [], ...rest } = list;
    last.set({ askedAt, missing });
    (withOlder ? cacheOlderTargets : cacheTargets)(rest);
    absorbRows(latestRows(list.sessions));
  };
}

/** Fetches the session list outside a screen, unless the last one is newer than `maxAgeMs`. */
export async function refreshSessions(maxAgeMs = 0): Promise<SessionRow[]> {
  if (steadyNow() - lastRead.usual.get().askedAt >= maxAgeMs) (await fetchList())();
  return knownSessions();
}

/** A list on screen is read again at this age. */
const maxAgeMs = 60_000;
const noRows: SessionRow[] = [];

/** The conversations of any age, and the servers that lack. They are read unless that has just been done in full. */
export async function sessionsOfAnyAge(): Promise<Pick<SessionsView, 'sessions' | 'missing'>> {
  const { askedAt, missing } = lastRead.older.get();
  if (missing.length || steadyNow() - askedAt >= maxAgeMs) (await fetchList(true))();
  return { sessions: olderTargetsStore.get()?.sessions ?? noRows, missing: lastRead.older.get().missing };
}

const none = { places: [], project_mail: {}, spaces: [] };
const opening = { error: '', loading: true, stale: true };

/** One screen's session list: cached data first, then the servers' response. */
export function sessionsFeed() {
  const withOlder = createStore(false);
  const status = createStore(opening);
  const list = derivedStore(
    [withOlder, olderTargetsStore, targetsStore],
    () => (withOlder.get() && olderTargetsStore.get()) || targetsStore.get(),
  );
  const listed = derivedStore([list], () => list.get()?.sessions ?? noRows);
  const sessions = derivedStore([listed], () => liveFirst(listed.get()));
  const last = () => lastRead[withOlder.get() ? 'older' : 'usual'].get();
  const view = derivedStore(
    [list, sessions, status, lastRead.usual, lastRead.older, statusReaders],
    (): SessionsView => {
      const { places, project_mail, spaces } = list.get() ?? none;
      const missing = last().missing.map((server) => ({
        ...server,
        isAwaited: !server.error && serverStatus(server.base) !== 'offline',
      }));
      return { sessions: sessions.get(), places, projectMail: project_mail, spaces, missing, ...status.get() };
    },
  );

  let poller: Poller | undefined;
  /** A server that was missing is there: "late" after a slow answer, which the next list takes in. */
  let news: 'late' | 'back' | undefined;
  const age = () => steadyNow() - last().askedAt;

  async function read(signal: AbortSignal): Promise<void> {
    const { stale, error } = status.get();
    const isWanted = stale || error !== '';
    if (!isWanted && !news && age() < maxAgeMs) return;
    const reuse = news === 'late';
    news = undefined;
    // A list that is only renewed stays as it is meanwhile.
    if (isWanted) status.set((now) => ({ ...now, loading: true }));
    try {
      const store = await fetchList(withOlder.get(), signal, reuse);
      if (signal.aborted) return;
      // Both in one step, so that the screen is drawn once.
      store();
      status.set({ error: '', loading: false, stale: false });
    } catch (error) {
      if (!signal.aborted) status.set((now) => ({ ...now, error: errorText(error), loading: false }));
      // The poller repeats it sooner if that is worth it.
      throw error;
    }
  }

  function reload(): void {
    status.set((now) => ({ ...now, stale: true }));
    poller?.runAgain();
  }

  function start(older: boolean): () => void {
    withOlder.set(older);
    status.set(opening);
    void loadCachedTargets().then((cached) => cached && absorbRows(cached.sessions));
    poller = startPoller(read, () => (status.get().error ? maxAgeMs : Math.max(0, maxAgeMs - age())), {
      whileHidden: 'byEar',
    });
    const readFor = (what: typeof news) => {
      news = what;
      poller?.runNow();
    };
    const unsubscribe = [
      onServerChange(reload),
      onLateAnswer(() => readFor('late')),
      // A server with one broken path seems to come and go all the time. One that refuses this device isn't in the list.
      onServerBack((hasRefused) => {
        if (hasRefused || last().missing.length || status.get().error) readFor('back');
      }),
    ];
    // Whoever else has read the list since a failure has read it for this screen, too.
    const unsubscribeList = lastRead[older ? 'older' : 'usual'].subscribe(() => {
      if (status.get().error && age() < maxAgeMs) status.set({ error: '', loading: false, stale: false });
    });
    return () => {
      for (const stop of unsubscribe) stop();
      unsubscribeList();
      poller?.stop();
    };
  }

  return { view, reload, start };
}

/** Dispatched when the phone's own chats have changed. */
const phoneBridgesEvent = 'mivora:phone-bridges';

/** The user's conversations on all servers; with `older` also those that the servers list only on demand. */
export function useSessions(older = false): SessionsView & { reload: () => void } {
  const [feed] = useState(sessionsFeed);
  useEffect(() => feed.start(older), [feed, older]);
  useEffect(() => {
    window.addEventListener(phoneBridgesEvent, feed.reload);
    return () => window.removeEventListener(phoneBridgesEvent, feed.reload);
  }, [feed]);
  return { ...useStore(feed.view), reload: feed.reload };
}
