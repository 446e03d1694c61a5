import { useEffect, useState } from 'react';
import { errorText } from '~/core/model/apiError';
import type { SessionRow } from '~/core/model/sessionRow';
import { isSameServer } from '~/core/net/routing/byServer';
import { onServerBack } from '~/core/net/routing/serverStatus';
import { serverOf } from '~/core/net/routing/threadServers';
import { onServerChange } from '~/core/servers/serverStore';
import {
  cacheOlderTargets,
  cacheTargets,
  loadCachedTargets,
  olderTargetsStore,
  targetsStore,
} from '~/core/sessions/cachedLists';
import { mergeServerHolds } from '~/core/sessions/holds/holds';
import { markReadFromList } from '~/core/sessions/seen/seen';
import { type Poller, startPoller } from '~/lib/async/poller';
import { createStore, derivedStore, useStore } from '~/lib/store';
import { onceAfter, steadyNow } from '~/lib/time';
import { hasSeveralServers, mergeTargets, requests } from './reads/across';
import type { FetchedList, Space, TargetsList } from './reads/listAnswers';
import { type MissingServer, mergedInOrder, missingOf, neverAsked, serverParts } from './reads/serverParts';
import { knownSessions } from './rows/knownSessions';
import { listLagMs } from './rows/rowChanges';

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

/** Stores the holds and read marks that a list brings. What stands in it for a server that hasn't answered is older. */
export function absorbRows(rows: SessionRow[], askedAt?: FetchedList['askedAt']): void {
  const told = askedAt ? rows.filter((row) => askedAt(row) !== neverAsked) : rows;
  mergeServerHolds(told);
  markReadFromList(told, askedAt);
}

/** Takes the holds of the stored list for a server that has told none since the start. */
function absorbSaved(server: string): void {
  if (usual.parts.get().some((part) => part.res && part.server.base === server)) return;
  const saved = targetsStore.get()?.sessions ?? noRows;
  mergeServerHolds(saved.filter(({ session }) => isSameServer(serverOf(session), server)));
}

const noRows: SessionRow[] = [];

/** Asks all servers for one list, which shows each answer as it comes. */
const listOf = (request: (server: string) => Promise<TargetsList>, store: (list: FetchedList) => void) =>
  serverParts(
    (server) =>
      request(server).catch((error) => {
        absorbSaved(server);
        throw error;
      }),
    mergedInOrder(mergeTargets, (list) => {
      store(list);
      absorbRows(list.sessions, list.askedAt);
    }),
  );

const usual = listOf(requests.targets, cacheTargets);
/** With conversations that the servers list only on demand. */
const older = listOf(requests.olderTargets, cacheOlderTargets);

const ageOf = ({ parts }: typeof usual) => steadyNow() - Math.max(...parts.get().map(({ askedAt }) => askedAt));

/** The user's conversations on all servers and on the phone. Lists on screen show each server's answer as it comes. */
export async function fetchTargets(withOlder = false): Promise<SessionRow[]> {
  await (withOlder ? older : usual).readAll();
  return (withOlder ? olderTargetsStore : targetsStore).get()?.sessions ?? noRows;
}

/** Fetches the session list outside a screen, unless the last one is newer than `maxAgeMs`. */
export async function refreshSessions(maxAgeMs = 0): Promise<SessionRow[]> {
  if (ageOf(usual) >= maxAgeMs) await fetchTargets();
  return knownSessions();
}

/** A list on screen is read again at this age. */
const maxAgeMs = 60_000;

/** Those that screens show. */
const readShown = onceAfter(500, () => {
  for (const withOlder of ageOf(older) < maxAgeMs ? [false, true] : [false]) fetchTargets(withOlder).catch(() => {});
});
let readAgain: ReturnType<typeof setTimeout> | undefined;

/** Reads the lists for what has just changed on a server: soon, and once more when they surely know of it. */
export function refreshAfterChange(): void {
  readShown();
  clearTimeout(readAgain);
  readAgain = setTimeout(readShown, listLagMs + 1_000);
}

/** With one server, its failure is that of the list. */
const missingFrom = ({ parts }: typeof usual) => (hasSeveralServers() ? missingOf(parts.get()) : []);

/** The conversations of any age, and the servers that lack. They are read unless that has just been done in full. */
export async function sessionsOfAnyAge(): Promise<Pick<SessionsView, 'sessions' | 'missing'>> {
  if (missingFrom(older).length || ageOf(older) >= maxAgeMs) await fetchTargets(true);
  return { sessions: olderTargetsStore.get()?.sessions ?? noRows, missing: missingFrom(older) };
}

const none = { places: [], project_mail: {}, spaces: [] };
const opening = { loading: true, stale: true };

/** One screen's session list: cached data first, then the servers' answers as they come. */
export function sessionsFeed() {
  const withOlder = createStore(false);
  const status = createStore(opening);
  const list = derivedStore(
    [withOlder, olderTargetsStore, targetsStore],
    () => (withOlder.get() && olderTargetsStore.get()) || targetsStore.get(),
  );
  const listed = derivedStore([list], () => list.get()?.sessions ?? noRows);
  const sessions = derivedStore([listed], () => liveFirst(listed.get()));
  const source = () => (withOlder.get() ? older : usual);
  /** Why no server has answered. */
  const error = () => {
    const parts = source().parts.get();
    return parts[0]?.error && parts.every((part) => part.error) ? errorText(parts[0].error) : '';
  };
  const view = derivedStore([list, sessions, status, usual.parts, older.parts], (): SessionsView => {
    const { places, project_mail: projectMail, spaces } = list.get() ?? none;
    const missing = missingFrom(source());
    return { sessions: sessions.get(), places, projectMail, spaces, missing, error: error(), ...status.get() };
  });

  let poller: Poller | undefined;

  async function read(signal: AbortSignal): Promise<void> {
    const isWanted = status.get().stale || error() !== '';
    if (!isWanted && ageOf(source()) < maxAgeMs) return;
    // A list that is only renewed stays as it is meanwhile.
    if (isWanted) status.set((now) => ({ ...now, loading: true }));
    const settle = (stale: boolean) => !signal.aborted && status.set({ loading: false, stale });
    try {
      await source().read();
      settle(false);
    } catch (error) {
      settle(status.get().stale);
      // The poller repeats it sooner if that is worth it.
      throw error;
    }
  }

  function reload(): void {
    status.set((now) => ({ ...now, stale: true }));
    source().forgetAsked();
    poller?.runAgain();
  }

  function start(isOlder: boolean): () => void {
    withOlder.set(isOlder);
    status.set(opening);
    void loadCachedTargets();
    poller = startPoller(read, () => (error() ? maxAgeMs : Math.max(0, maxAgeMs - ageOf(source()))), {
      whileHidden: 'byEar',
    });
    const unsubscribe = [
      onServerChange(reload),
      // A server with one broken path seems to come and go all the time. One that refuses this device isn't in the list.
      onServerBack((hasRefused) => {
        const servers = source();
        if (hasRefused || missingFrom(servers).length || error()) servers.read().catch(() => {});
      }),
    ];
    return () => {
      for (const stop of unsubscribe) stop();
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
