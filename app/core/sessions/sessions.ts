import { useEffect, useState } from 'react';
import { cachedTargets, cacheStates, cacheTargets, listsForgotten, loadCachedTargets } from '~/core/cache/lists';
import { errorText } from '~/core/net/apiError';
import { markReadFromList, noticesFromStates } from '~/core/notices';
import { sameJson } from '~/lib/sameJson';
import { createStore, useStore } from '~/lib/store';
import { fetchSessionStates, fetchTargets } from './across';
import { mergeServerHolds } from './holds';
import { keepRows, knownSessions, sessionTitle } from './knownSessions';
import { reconcileOverrides } from './overrides';
import { type Poller, startPoller } from './poller';
import type { Space, TargetsList } from './reads/listAnswers';
import type { SessionRow } from './sessionRow';
import { processStates, type StateMap, setRestartHold } from './states';
import { settlePendingTitles } from './titles';
import { unheardFromPoll } from './unheard';

/** The user's conversations as a screen shows them. */
export interface SessionsView {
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

/** Takes the rows of a list in, wherever something is known of sessions. Gives them with the live ones first. */
export function absorbSessions({ sessions }: Pick<TargetsList, 'sessions'>): SessionRow[] {
  const rows = keepRows(sessions);
  mergeServerHolds(rows);
  markReadFromList(rows);
  return liveFirst(rows);
}

/** Takes in a list that has just been fetched. */
function takeList(list: TargetsList): SessionRow[] {
  cacheTargets(list);
  settlePendingTitles(list.sessions);
  reconcileOverrides(list.sessions);
  return absorbSessions(list);
}

/** Reads the conversations anew for whoever needs them without a screen of their own. */
export async function refreshSessions(): Promise<SessionRow[]> {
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

  function start(older: boolean): () => void {
    withOlder = older;
    const unfollow = listsForgotten.subscribe(() => {
      view.set(nothing);
      void reload();
    });
    void reload();
    if (!cachedTargets()) void recall();
    return () => {
      unfollow();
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

const pollMs = 5_000;
const states = createStore<StateMap>({});
let followers = 0;
let poller: Poller | undefined;

async function readStates(): Promise<void> {
  const askedAt = Date.now();
  const asked = listsForgotten.get();
  const answer = await fetchSessionStates().catch(() => undefined);
  if (!answer || listsForgotten.get() !== asked) return;
  cacheStates(answer);
  unheardFromPoll(answer.unheard, askedAt);
  setRestartHold(answer.restart ?? null);
  const next = processStates(answer);
  const titles = Object.fromEntries(answer.sessions.map(({ session, title }) => [session, title]));
  noticesFromStates(next, sessionTitle, titles);
  states.set((now) => (sameJson(now, next) ? now : next));
}

listsForgotten.subscribe(() => {
  states.set({});
  poller?.runNow();
});

/** However many screens ask how the sessions stand, they are asked for once. */
function followStates(): () => void {
  followers += 1;
  poller ??= startPoller(readStates, () => pollMs);
  return () => {
    followers -= 1;
    if (followers) return;
    poller?.stop();
    poller = undefined;
  };
}

/** How each live session stands, as the servers last said. They are asked while `enabled` and the page is visible. */
export function useSessionStates(enabled = true): StateMap {
  useEffect(() => (enabled ? followStates() : undefined), [enabled]);
  return useStore(states);
}
