import * as v from 'valibot';
import { dashboard } from '~/core/sessions/reads/dashboardAnswer';
import { sessionStates, targetsList } from '~/core/sessions/reads/listAnswers';
import { patchRow, type SessionRow } from '~/core/sessions/sessionRow';
import { sameJson } from '~/lib/data/records';
import { createStore } from '~/lib/store';
import { clearCacheEntries, deleteCacheEntry, readCacheEntry, writeCacheEntry } from './db';
import { forgetCachedThreads } from './threads';

/** Several changes in a row are written once: a long list takes the page a while to hand over. */
const writeDelayMs = 500;

/**
 * Counts how often the lists were forgotten, since the user has left a server. What was learnt from them goes too, and
 * an answer that was asked for before is none of the user's lists now.
 */
export const listsForgotten = createStore(0);

/** Keeps the last answer of one kind, in memory and on the device. `essence` is what a change must touch to be written. */
function keepAnswer<T>(key: string, form: v.GenericSchema<unknown, T>, essence: (answer: T) => unknown) {
  let held: T | undefined;
  let written: T | undefined;
  let writing: ReturnType<typeof setTimeout> | undefined;

  function write() {
    writing = undefined;
    if (held === undefined || (written !== undefined && sameJson(essence(written), essence(held)))) return;
    written = held;
    void writeCacheEntry(key, held);
  }

  listsForgotten.subscribe(() => {
    clearTimeout(writing);
    writing = undefined;
    held = undefined;
    written = undefined;
  });

  return {
    key,
    now: () => held,
    async load(): Promise<T | undefined> {
      if (held !== undefined) return held;
      const asked = listsForgotten.get();
      const stored = v.safeParse(form, await readCacheEntry(key));
      // An answer that came while the database was read is the newer one.
      if (stored.success && listsForgotten.get() === asked) held ??= stored.output;
      return held;
    },
    keep(answer: T): void {
      held = answer;
      writing ??= setTimeout(write, writeDelayMs);
    },
  };
}

const targets = keepAnswer('list:targets', targetsList, (list) => list);
const states = keepAnswer('list:states', sessionStates, ({ sessions }) => sessions);
// Its time changes with every answer.
const home = keepAnswer('home:dashboard', dashboard, (record) => ({ ...record, at: 0 }));

/** The last list of the user's sessions: in memory, or with `load` also from an earlier start of the app. */
export const cachedTargets = targets.now;
export const loadCachedTargets = targets.load;
export const cacheTargets = targets.keep;

/** How the sessions stood last. */
export const cachedStates = states.now;
export const loadCachedStates = states.load;
export const cacheStates = states.keep;

/** The home page's last record. */
export const cachedDashboard = home.now;
export const loadCachedDashboard = home.load;
export const cacheDashboard = home.keep;

let indexed: { rows?: SessionRow[]; bySession: Map<string, SessionRow> } = { bySession: new Map() };

/** The row of a session in the list in memory. */
export function cachedTarget(session: string): SessionRow | undefined {
  const rows = cachedTargets()?.sessions;
  if (rows !== indexed.rows) indexed = { rows, bySession: new Map(rows?.map((row) => [row.session, row])) };
  return indexed.bySession.get(session);
}

/** Changes a session's row in the list in memory. */
export function patchCachedTarget(session: string, fields: Partial<SessionRow>): void {
  const list = cachedTargets();
  const before = cachedTarget(session);
  const after = before && patchRow(before, fields);
  if (!list || after === before) return;
  cacheTargets({ ...list, sessions: list.sessions.map((row) => (row === before && after ? after : row)) });
}

export const renameCachedTarget = (session: string, title: string) =>
  patchCachedTarget(session, { title, title_whole: undefined });

/** Forgets the lists of the servers that the user has left. */
export async function clearListCaches(): Promise<void> {
  listsForgotten.set((times) => times + 1);
  await Promise.all([targets, states, home].map(({ key }) => deleteCacheEntry(key)));
}

/** Forgets all copies, when the device starts over. */
export async function clearAllCaches(): Promise<void> {
  listsForgotten.set((times) => times + 1);
  forgetCachedThreads();
  await clearCacheEntries();
}
