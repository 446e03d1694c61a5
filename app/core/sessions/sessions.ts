import { useEffect, useState } from 'react';
import { cachedTargets, cacheTargets, listsForgotten, loadCachedTargets } from '~/core/cache/lists';
import { errorText } from '~/core/net/apiError';
import { markReadFromList } from '~/core/notices/seen';
import { mergeServerHolds } from '~/core/sessions/holds/holds';
import { fetchTargets } from '~/core/sessions/reads/across';
import { sameJson } from '~/lib/data/records';
import { createStore, useStore } from '~/lib/store';
import { followKnownSessions, keepRows, knownSessions, renewRows } from './knownSessions';
import { reconcileOverrides } from './overrides';
import type { Space, TargetsList } from './reads/listAnswers';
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
  /** Why the last read failed; empty after one that went well. */
  error: string;
  loading: boolean;
  /** What shows is from an earlier read. */
  stale: boolean;
}

const liveFirst = (rows: SessionRow[]) => [...rows.filter(({ live }) => live), ...rows.filter(({ live }) => !live)];

function absorbRows(rows: SessionRow[]): SessionRow[] {
  mergeServerHolds(rows);
  markReadFromList(rows);
  return liveFirst(rows);
}

/** Takes the rows of a list in, wherever something is known of sessions. Gives them with the live ones first. */
export const absorbSessions = ({ sessions }: Pick<TargetsList, 'sessions'>) => absorbRows(keepRows(sessions));

/** When the last list came, in ms. */
let listedAt = Number.NEGATIVE_INFINITY;
listsForgotten.subscribe(() => {
  listedAt = Number.NEGATIVE_INFINITY;
});

/** Takes in a list that has just been fetched. */
function takeList(list: TargetsList): SessionRow[] {
  listedAt = Date.now();
  const rows = keepRows(list.sessions);
  cacheTargets({ ...list, sessions: rows });
  settlePendingTitles(rows);
  reconcileOverrides(rows);
  return absorbRows(rows);
}

/** Reads the conversations for whoever needs them without a screen of their own, unless the last list is young enough. */
export async function refreshSessions(maxAgeMs = 0): Promise<SessionRow[]> {
  if (Date.now() - listedAt < maxAgeMs) return knownSessions();
  const asked = listsForgotten.get();
  const list = await fetchTargets();
  if (listsForgotten.get() === asked) takeList(list);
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

/** The parts of a view that hold the same as before stay the same objects. */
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

/** The list of one screen: what is remembered first, then what the servers say. */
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

  /** Shows the list of an earlier start, unless the servers were faster. */
  async function recall(): Promise<void> {
    const list = await loadCachedTargets();
    const { loading, sessions } = view.get();
    if (!list || !loading || sessions.length) return;
    view.set((now) => ({ ...now, ...shown(list, absorbSessions(list)), stale: true }));
  }

  /** Shows what the user has just changed of a session, before a list says so. */
  function renew(): void {
    view.set((now) => {
      const rows = renewRows(now.sessions);
      return rows === now.sessions ? now : { ...now, sessions: liveFirst(rows) };
    });
  }

  function start(older: boolean): () => void {
    withOlder = older;
    const unfollow = followKnownSessions(renew);
    const unfollowServers = listsForgotten.subscribe(() => {
      view.set(nothing);
      void reload();
    });
    void reload();
    const remembered = cachedTargets();
    if (remembered) absorbSessions(remembered);
    else void recall();
    return () => {
      unfollow();
      unfollowServers();
      reading?.abort();
    };
  }

  return { view, reload: () => void reload(), start };
}

/** The page is told so when the phone's own chats have changed. */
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
