import { useEffect, useState } from 'react';
import { cachedTargets, cacheTargets, loadCachedTargets } from '~/core/cache/lists';
import { errorText } from '~/core/net/apiError';
import { markReadFromList } from '~/core/notices/seen';
import { onServerChange, sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import { mergeServerHolds } from '~/core/sessions/holds/holds';
import { fetchTargets } from '~/core/sessions/reads/across';
import { sameJson } from '~/lib/data/records';
import { createStore, useStore } from '~/lib/store';
import { knownSessions } from './knownSessions';
import { reconcileOverrides } from './overrides';
import type { Space, TargetsList } from './reads/listAnswers';
import { keepRows, latestRows, rowStore } from './rowStore';
import type { SessionRow } from './sessionRow';
import { settlePendingTitles } from './titles';

/** The user's conversations as a screen shows them. */
interface SessionsView {
  /** The live ones first. */
  sessions: SessionRow[];
  places: TargetsList['places'];
  /** How much mail waits for the agents of each project. */
  projectMail: Record<string, number>;
  spaces: Space[];
  /** The error of the last fetch; empty after a success. */
  error: string;
  loading: boolean;
  /** The data comes from an earlier fetch. */
  stale: boolean;
}

const liveFirst = (rows: SessionRow[]) => [...rows.filter(({ live }) => live), ...rows.filter(({ live }) => !live)];

function absorbRows(rows: SessionRow[]): SessionRow[] {
  mergeServerHolds(rows);
  markReadFromList(rows);
  return liveFirst(rows);
}

/** Stores a list's rows, holds and read marks. Returns the rows with the live ones first. */
export const absorbSessions = ({ sessions }: Pick<TargetsList, 'sessions'>) => absorbRows(keepRows(sessions));

/** When the last list came, in ms. */
const listedAt = serverStore(Number.NEGATIVE_INFINITY);

/** Stores a freshly fetched list. */
function takeList(list: TargetsList): SessionRow[] {
  listedAt.set(Date.now());
  cacheTargets(list);
  const rows = latestRows(list.sessions);
  settlePendingTitles(rows);
  reconcileOverrides(rows);
  return absorbRows(rows);
}

/** Fetches the session list outside a screen, unless the last one is newer than `maxAgeMs`. */
export async function refreshSessions(maxAgeMs = 0): Promise<SessionRow[]> {
  if (Date.now() - listedAt.get() < maxAgeMs) return knownSessions();
  const isSameServer = sameServerCheck();
  const list = await fetchTargets();
  if (isSameServer()) takeList(list);
  return knownSessions();
}

const nothing = { sessions: [], places: [], projectMail: {}, spaces: [], error: '', loading: true, stale: false };

const shown = (list: TargetsList, sessions: SessionRow[]) => ({
  sessions,
  places: list.places,
  projectMail: list.project_mail,
  spaces: list.spaces,
});

function fromMemory(): SessionsView {
  const list = cachedTargets();
  return list ? { ...nothing, ...shown(list, liveFirst(list.sessions)), stale: true } : nothing;
}

/** Keeps the identity of the parts of a view that did not change. */
function keepParts(before: SessionsView, after: SessionsView): SessionsView {
  const isSameList =
    before.sessions.length === after.sessions.length && after.sessions.every((row, at) => row === before.sessions[at]);
  const keep = <K extends 'places' | 'projectMail' | 'spaces'>(part: K) =>
    sameJson(before[part], after[part]) ? before[part] : after[part];
  return {
    ...after,
    sessions: isSameList ? before.sessions : after.sessions,
    places: keep('places'),
    projectMail: keep('projectMail'),
    spaces: keep('spaces'),
  };
}

/** One screen's session list: cached data first, then the servers' response. */
export function sessionsFeed() {
  const view = createStore(fromMemory());
  let withOlder = false;
  let reading: AbortController | undefined;

  async function reload(): Promise<void> {
    reading?.abort();
    reading = new AbortController();
    const { signal } = reading;
    view.set((now) => ({ ...now, loading: true }));
    try {
      const list = await fetchTargets(signal, withOlder);
      if (signal.aborted) return;
      const next = { ...shown(list, takeList(list)), error: '', loading: false, stale: false };
      view.set((now) => keepParts(now, next));
    } catch (error) {
      if (signal.aborted) return;
      view.set((now) => ({ ...now, error: errorText(error), loading: false }));
    }
  }

  /** Shows the list saved by an earlier run, unless the servers responded first. */
  async function recall(): Promise<void> {
    const list = await loadCachedTargets();
    const { loading, error, sessions } = view.get();
    // Without a network the fetch fails sooner than the database answers, and that is when the saved list matters.
    if (!list || !(loading || error) || sessions.length) return;
    view.set((now) => ({ ...now, ...shown(list, absorbSessions(list)), stale: true }));
  }

  /** Shows local changes to rows before the next fetch. */
  function renew(): void {
    view.set((now) => {
      const rows = latestRows(now.sessions);
      return rows === now.sessions ? now : { ...now, sessions: liveFirst(rows) };
    });
  }

  function start(older: boolean): () => void {
    withOlder = older;
    const unsubscribe = rowStore.subscribe(renew);
    const unsubscribeServer = onServerChange(() => {
      view.set(nothing);
      void reload();
    });
    void reload();
    const remembered = cachedTargets();
    if (remembered) absorbSessions(remembered);
    else void recall();
    return () => {
      unsubscribe();
      unsubscribeServer();
      reading?.abort();
    };
  }

  return { view, reload: () => void reload(), start };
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
