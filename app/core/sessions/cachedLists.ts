import * as v from 'valibot';
import { clearCacheEntries, listKeys, readCacheEntry, writeCacheEntry } from '~/core/cache/db';
import { forgetCachedThreads } from '~/core/cache/threads';
import type { SessionRow } from '~/core/model/sessionRow';
import { mergedStore, resetAllServerStores, sameServersCheck } from '~/core/servers/serverStore';
import { type Dashboard, dashboard, withChangedThreads } from '~/core/sessions/reads/dashboardAnswer';
import { type FetchedList, sessionStates, type TargetsList, targetsList } from '~/core/sessions/reads/listAnswers';
import { acceptedChanges, restoreChanges, rowChanges } from '~/core/sessions/rows/rowChanges';
import { keepMissingRows, keepRows, latestRows, rowStore } from '~/core/sessions/rows/rowStore';
import { flag } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { derivedStore, type ReadableStore } from '~/lib/store';
import { onceAfter } from '~/lib/time';

/** Changes in quick succession are written once, because serialising a long list blocks the page. */
const writeDelayMs = 500;

const savedChanges = v.fallback(
  v.array(v.object({ session: v.string(), fields: v.record(v.string(), v.unknown()), at: v.number(), isNote: flag })),
  [],
);

const restoring = mergedStore<Promise<void> | undefined>(undefined);

/**
 * Brings back what an earlier run has changed: the servers' lists may still be behind. It is there before the first list, so
 * that no row moves once that shows.
 */
function restoreSavedChanges(): Promise<void> {
  const isStillWanted = sameServersCheck();
  const restore = async () => {
    const saved = v.parse(savedChanges, await readCacheEntry(listKeys.changes));
    if (isStillWanted()) restoreChanges(saved);
  };
  const restored = restoring.get() ?? restore();
  restoring.set(restored);
  return restored;
}

interface CacheOptions<T> {
  /** The part of a value that must differ for it to be written again. */
  significant?: (value: T) => unknown;
  /** What to write, when that is more recent than the value in memory. */
  latest?: () => T | undefined;
  onLoad?: (value: T) => void;
}

/** Caches the current server's last response of one kind, in memory and in the database. */
function responseCache<T>(key: string, schema: v.GenericSchema<unknown, T>, options: CacheOptions<T>) {
  const memory = mergedStore<T | undefined>(undefined);
  const written = mergedStore<unknown>(undefined);
  const { significant = (value) => value, latest = memory.get, onLoad } = options;

  const saveSoon = onceAfter(writeDelayMs, () => {
    const value = latest();
    if (value === undefined || sameJson(written.get(), significant(value))) return;
    written.set(significant(value));
    void writeCacheEntry(key, value);
  });

  async function load(): Promise<T | undefined> {
    if (memory.get()) return latest();
    const isStillWanted = sameServersCheck();
    const [entry] = await Promise.all([readCacheEntry(key), restoreSavedChanges()]);
    const stored = v.safeParse(schema, entry);
    // A response that arrived while the database was being read is newer.
    if (stored.success && isStillWanted() && !memory.get()) {
      onLoad?.(stored.output);
      memory.set(stored.output);
    }
    return latest();
  }

  function set(value: T): void {
    memory.set(value);
    saveSoon();
  }

  return { memory, load, set, saveSoon };
}

const targets = responseCache(listKeys.targets, targetsList, {
  latest: (): TargetsList | undefined => targetsStore.get(),
  onLoad: ({ sessions }) => keepMissingRows(sessions),
});
const states = responseCache(listKeys.states, sessionStates, { significant: ({ sessions }) => sessions });
// Its timestamp differs in every response.
const home = responseCache(listKeys.dashboard, dashboard, {
  significant: (record) => ({ ...record, at: 0 }),
  latest: (): Dashboard | undefined => cachedDashboard(),
});

/** A session list with the current version of each row. */
const withLatestRows = (memory: ReadableStore<TargetsList | undefined>) =>
  derivedStore([memory, rowStore], () => {
    const list = memory.get();
    if (!list) return undefined;
    const sessions = latestRows(list.sessions);
    return sessions === list.sessions ? list : { ...list, sessions };
  });

/** The last session list. */
export const targetsStore = withLatestRows(targets.memory);

const olderTargets = mergedStore<TargetsList | undefined>(undefined);

/** The last session list that was read with older conversations. Kept apart, for only some screens show those. */
export const olderTargetsStore = withLatestRows(olderTargets);

/** The last session list in memory; `loadCachedTargets` falls back to the one saved by an earlier run. */
export const cachedTargets = targetsStore.get;
export const loadCachedTargets = targets.load;

/** What the lists have had and no longer have, such as a thread that was deleted on another device. */
export const goneSessions = mergedStore<ReadonlySet<string>>(new Set());

function noteGone(last: SessionRow[], rows: SessionRow[]): void {
  const listed = new Set(rows.map(({ session }) => session));
  const known = [...goneSessions.get(), ...last.map(({ session }) => session)];
  const gone = new Set(known.filter((session) => !listed.has(session)));
  goneSessions.set((before) => (sameJson([...before], [...gone]) ? before : gone));
}

/** Stores a list's rows. What did not change since the last list keeps its identity. */
function keepList(last: TargetsList | undefined, { askedAt, ...list }: FetchedList): TargetsList {
  const rows = keepRows(list.sessions, askedAt);
  noteGone(last?.sessions ?? [], rows);
  const isSame = last?.sessions.length === rows.length && rows.every((row, at) => row === last.sessions[at]);
  const keep = <K extends 'places' | 'project_groups' | 'project_mail' | 'spaces'>(part: K) =>
    last && sameJson(last[part], list[part]) ? last[part] : list[part];
  return {
    ...list,
    sessions: isSame ? last.sessions : rows,
    places: keep('places'),
    project_groups: keep('project_groups'),
    project_mail: keep('project_mail'),
    spaces: keep('spaces'),
  };
}

/** Caches a freshly fetched session list and stores its rows. */
export const cacheTargets = (list: FetchedList) => targets.set(keepList(targetsStore.get(), list));
export const cacheOlderTargets = (list: FetchedList) => olderTargets.set(keepList(olderTargetsStore.get(), list));

/** The last known session states. */
export const cachedStates = states.memory.get;
export const loadCachedStates = states.load;
export const cacheStates = states.set;

/** The home page's last dashboard. */
export const cachedDashboard = () => {
  const last = home.memory.get();
  return last && withChangedThreads(last);
};
export const loadCachedDashboard = home.load;
export const cacheDashboard = home.set;

/** Saves what is changed on this device. Returns an unsubscribe function. */
export function keepRowChanges(): () => void {
  // Before the first change takes the place of what is saved.
  void restoreSavedChanges();
  return rowChanges.subscribe(() => {
    void writeCacheEntry(listKeys.changes, acceptedChanges());
    targets.saveSoon();
    home.saveSoon();
  });
}

/** Drops every cache, cached threads included, when the device starts over. */
export async function clearAllCaches(): Promise<void> {
  forgetCachedThreads();
  const cleared = clearCacheEntries();
  resetAllServerStores();
  await cleared;
}
