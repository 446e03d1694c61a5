import * as v from 'valibot';
import { fetchServerChats, setSessionRemind } from '~/core/api/conversations/sessionMarks';
import type { Mute, Quiet, QuietRule, Reminder, SessionRow } from '~/core/model/sessionRow';
import { clockChanges, inServerTime } from '~/core/net/routing/serverClock';
import { serverOf } from '~/core/net/routing/threadServers';
import { mergedStore } from '~/core/servers/serverStore';
import { knownSession, sessionTitle } from '~/core/sessions/rows/knownSessions';
import { changedFields, changeRow, rowChanges } from '~/core/sessions/rows/rowChanges';
import { mergeUnique } from '~/lib/data/lists';
import { sameJson } from '~/lib/data/records';
import { createStore, derivedStore, liveReaders, storedStore, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import { type Hold, type HoldMarks, holdBy, isDue, nextHoldChange } from './holdRules';

const longestTimerMs = 2_147_483_647;
const wakeSlackMs = 250;

/** What a notice of its reminder calls a session is kept, too: the lists may not have come yet. */
type ListedMarks = HoldMarks & { title?: string };

/** Each session's hold fields from the latest lists; a field that no list included is absent. */
const listed = mergedStore<ReadonlyMap<string, ListedMarks>>(new Map());

/** When the wake timer last fired: holds also begin and end just by time passing. */
const wokeAt = createStore(Date.now());
let wakeTimer: ReturnType<typeof setTimeout> | undefined;

function scheduleWake(): void {
  clearTimeout(wakeTimer);
  const changed = [...rowChanges.get().keys()].map((session) => [session, changedFields(session)] as const);
  // A list may have come between the moment of a change and its timer, which still has to fire.
  const since = Math.min(wokeAt.get() / 1_000, nowSeconds());
  const wait = [...listed.get(), ...changed].reduce((least, [session, marks]) => {
    const next = nextHoldChange(marks, inServerTime(session, since));
    return Math.min(least, Math.max(0, next - inServerTime(session)));
  }, Number.POSITIVE_INFINITY);
  if (wait < Number.POSITIVE_INFINITY)
    wakeTimer = setTimeout(wake, Math.min(wait * 1_000 + wakeSlackMs, longestTimerMs));
}

function wake(): void {
  wokeAt.set(Date.now());
  scheduleWake();
}

/** Watches for the times of holds that are set on this device. Returns an unsubscribe function. */
export const watchHoldChanges = () => rowChanges.subscribe(scheduleWake);

type Marks = Readonly<HoldMarks>;

/** A hold field from the newest source that has it. A change made here may have taken it away. */
function latest<K extends keyof Marks>(mark: K, changed: Marks, known: Marks, given: Marks, row: Marks): Marks[K] {
  if (mark in changed) return changed[mark];
  if (known[mark] !== undefined) return known[mark];
  return given[mark] === undefined ? row[mark] : given[mark];
}

const noMarks: Marks = {};

/** The latest hold fields of a session; `given` are those of the caller's own row. Lists call it for every row. */
export function marksOf(session: string, given: Marks): Marks {
  const changed = changedFields(session);
  const known = listed.get().get(session) ?? noMarks;
  const row = knownSession(session) ?? noMarks;
  return {
    quiet: latest('quiet', changed, known, given, row),
    quiet_rule: latest('quiet_rule', changed, known, given, row),
    remind: latest('remind', changed, known, given, row),
  };
}

export const reminderOf = (session: string, remind?: Reminder | null) => marksOf(session, { remind }).remind ?? null;
export const quietRuleOf = (session: string, quiet_rule?: QuietRule | null) =>
  marksOf(session, { quiet_rule }).quiet_rule ?? null;

/** Every session that may have a hold. */
export const markedSessions = () => mergeUnique(listed.get().keys(), rowChanges.get().keys());

// Holds end by the clock of the thread's server. What is handed in as `now` is this device's time.

/** A thread's active hold, if any. */
export const holdOf = (session: string, quiet?: Quiet | null, now = nowSeconds()): Hold | null =>
  holdBy(marksOf(session, { quiet }), inServerTime(session, now));

export const isHeld = (session: string): boolean => holdOf(session) !== null;

/** Whether a thread is quiet, and not merely away until a reminder. */
export function isQuiet({ session, quiet }: Pick<SessionRow, 'session' | 'quiet'>): boolean {
  const hold = holdOf(session, quiet);
  return hold !== null && !hold.remind;
}

export const isReminderDue = (session: string, remind?: Reminder | null, now = nowSeconds()): boolean =>
  isDue(reminderOf(session, remind), inServerTime(session, now));

export function hasPendingReminder({ session, remind }: SessionRow): boolean {
  const reminder = reminderOf(session, remind);
  return reminder !== null && !isDue(reminder, inServerTime(session));
}

/** Whether a row is muted now, and until when. Without its session, the current server's clock counts. */
export const currentMute = (muted?: Mute | false | null, session = ''): Mute | null =>
  muted && (muted.until === null || muted.until > inServerTime(session)) ? muted : null;

/** A token that changes whenever a hold begins, changes or ends. */
export const quietMarks = derivedStore([listed, rowChanges, wokeAt, clockChanges]);
export const subscribeQuietMarks = quietMarks.subscribe;

const readers = liveReaders({ reminderOf, quietRuleOf, holdOf, isReminderDue, currentMute }, quietMarks);

/** The hold readers for components, which re-render when a hold begins, changes or ends. */
export const useQuietMarks = () => useStore(readers);

/** The marks after a row was listed. A field that the row omits keeps its value. */
const mergeMarks = (
  before: ListedMarks | undefined,
  { title, quiet, quiet_rule, remind }: SessionRow,
): ListedMarks => ({
  ...before,
  ...(remind !== undefined && { remind }),
  ...(remind && { title }),
  ...(quiet !== undefined && { quiet }),
  ...(quiet !== undefined && quiet_rule !== undefined && { quiet_rule }),
});

/** Stores the holds of a fetched list. */
export function mergeServerHolds(rows: SessionRow[]): void {
  const known = listed.get();
  const changed = rows
    .filter(({ quiet, remind }) => quiet !== undefined || remind !== undefined)
    .map((row) => [row.session, mergeMarks(known.get(row.session), row)] as const)
    .filter(([session, marks]) => !sameJson(known.get(session) ?? {}, marks));
  if (changed.length) listed.set(new Map([...known, ...changed]));
  scheduleWake();
}

/**
 * Drops a due reminder on its server, unless the user has set a later one since, here or on another device. Returns the
 * reminder that the thread had by then.
 */
export async function dropDueReminder(session: string): Promise<Reminder | null> {
  const listed = await fetchServerChats(serverOf(session), false).catch(() => []);
  const remind = listed.find((row) => row.session === session)?.remind ?? null;
  if ([remind, reminderOf(session)].some((one) => one && !isDue(one, inServerTime(session)))) return remind;
  await setSessionRemind(session, false);
  return null;
}

/** Drops a reminder that has come due, since the user looks at its thread. */
export async function clearDueReminder(session: string): Promise<void> {
  if (!isReminderDue(session)) return;
  const cleared = changeRow(session, { remind: null });
  try {
    cleared.accept({ remind: await dropDueReminder(session) });
  } catch {
    cleared.undo();
  }
}

const mostSaved = 100;

/** Reminders that were already announced. Storage keeps only the latest; memory keeps all of this page's. */
const saved = storedStore('mivora.chat.remindedTold', v.array(v.string()), []);
const announced = new Set<string>();
const isAnnounced = (key: string) => announced.has(key) || saved.get().includes(key);
const keyOf = (session: string) => `${session}@${Math.round((reminderOf(session)?.at ?? 0) * 1_000)}`;

/** Calls the listener for each reminder that is or becomes due, once per device. Returns an unsubscribe function. */
export function onReminderDue(listener: (session: string, title: string) => void): () => void {
  function announceDue(): void {
    const due = markedSessions().filter((session) => isReminderDue(session) && !isAnnounced(keyOf(session)));
    if (!due.length) return;
    const keys = due.map(keyOf);
    for (const key of keys) announced.add(key);
    saved.set((before) => [...before, ...keys].slice(-mostSaved));
    for (const session of due) listener(session, sessionTitle(session) || (listed.get().get(session)?.title ?? ''));
  }
  announceDue();
  return subscribeQuietMarks(announceDue);
}
