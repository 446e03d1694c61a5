import { setSessionRemind } from '~/core/api/conversations/sessionMarks';
import { serverStore } from '~/core/pairing/serverStore';
import { knownSession } from '~/core/sessions/knownSessions';
import { localOverrides } from '~/core/sessions/localOverrides';
import type { Quiet, QuietRule, Reminder, SessionRow } from '~/core/sessions/sessionRow';
import { mergeUnique } from '~/lib/data/lists';
import { sameJson } from '~/lib/data/records';
import { createStore, derivedStore, liveReaders, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import { type Hold, type HoldMarks, holdBy, isDue, nextHoldChange } from './holdRules';

const longestTimerMs = 2_147_483_647;
const wakeSlackMs = 250;

/** Each session's hold fields from the latest lists; a field that no list included is absent. */
const listed = serverStore<ReadonlyMap<string, HoldMarks>>(new Map());
const quietChanges = localOverrides<{ quiet: Quiet | null; quiet_rule: QuietRule | null }>();
const remindChanges = localOverrides<{ remind: Reminder | null }>();

/** When the wake timer last fired: holds also begin and end just by time passing. */
const wokeAt = createStore(0);
let wakeTimer: ReturnType<typeof setTimeout> | undefined;

function scheduleWake(): void {
  clearTimeout(wakeTimer);
  const now = nowSeconds();
  const next = nextHoldChange([...listed.get().values(), ...quietChanges.values(), ...remindChanges.values()], now);
  if (next) wakeTimer = setTimeout(wake, Math.min((next - now) * 1_000 + wakeSlackMs, longestTimerMs));
}

function wake(): void {
  wokeAt.set(Date.now());
  scheduleWake();
}

/** The listed value of a hold field; `given` is the value in the caller's own row. */
function fromLists<K extends keyof HoldMarks>(session: string, mark: K, given: HoldMarks[K]) {
  const known = listed.get().get(session)?.[mark];
  if (known !== undefined) return known;
  return given === undefined ? knownSession(session)?.[mark] : given;
}

export function reminderOf(session: string, remind?: Reminder | null): Reminder | null {
  const change = remindChanges.get(session);
  return (change ? change.value.remind : fromLists(session, 'remind', remind)) ?? null;
}

export function quietOf(session: string, quiet?: Quiet | null): Quiet | null {
  const change = quietChanges.get(session);
  return (change ? change.value.quiet : fromLists(session, 'quiet', quiet)) ?? null;
}

export function quietRuleOf(session: string, rule?: QuietRule | null): QuietRule | null {
  const change = quietChanges.get(session);
  return (change ? change.value.quiet_rule : fromLists(session, 'quiet_rule', rule)) ?? null;
}

/** Every session with a listed hold field or a local reminder. */
export const markedSessions = () => mergeUnique(listed.get().keys(), remindChanges.sessions());

/** A thread's active hold, if any. */
export const holdOf = (session: string, quiet?: Quiet | null, now = nowSeconds()): Hold | null =>
  holdBy({ quiet: quietOf(session, quiet), quiet_rule: quietRuleOf(session), remind: reminderOf(session) }, now);

export const isHeld = (session: string): boolean => holdOf(session) !== null;

/** Whether a thread is quiet, and not merely away until a reminder. */
export function isQuiet({ session, quiet }: Pick<SessionRow, 'session' | 'quiet'>): boolean {
  const hold = holdOf(session, quiet);
  return hold !== null && !hold.remind;
}

export const isReminderDue = (session: string, remind?: Reminder | null, now = nowSeconds()): boolean =>
  isDue(reminderOf(session, remind), now);

export function hasPendingReminder({ session, remind }: SessionRow, now = nowSeconds()): boolean {
  const reminder = reminderOf(session, remind);
  return reminder !== null && reminder.at > now;
}

/** A thread's sort time, raised to its reminder's time once that is due. */
export function timeWithDueReminder(session: string, at: number, remind?: Reminder | null, now = nowSeconds()): number {
  const reminder = reminderOf(session, remind);
  return reminder && isDue(reminder, now) ? Math.max(at, reminder.at) : at;
}

/** A token that changes whenever a hold begins, changes or ends. */
export const quietMarks = derivedStore([listed, quietChanges.store, remindChanges.store, wokeAt]);
export const subscribeQuietMarks = quietMarks.subscribe;

const readers = liveReaders(
  {
    reminderOf,
    quietOf,
    quietRuleOf,
    holdOf,
    isHeld,
    isQuiet,
    isReminderDue,
    hasPendingReminder,
    timeWithDueReminder,
  },
  quietMarks,
);

/** The hold readers for components, which re-render when a hold begins, changes or ends. */
export const useQuietMarks = () => useStore(readers);

/** The marks after a row was listed. A field that the row omits keeps its value. */
const mergeMarks = (before: HoldMarks | undefined, { quiet, quiet_rule, remind }: SessionRow): HoldMarks => ({
  ...before,
  ...(remind !== undefined && { remind }),
  ...(quiet !== undefined && { quiet }),
  ...(quiet !== undefined && quiet_rule !== undefined && { quiet_rule }),
});

/** Stores the holds of a fetched list. A local change is dropped once the list agrees with it. */
export function mergeServerHolds(rows: SessionRow[]): void {
  const known = listed.get();
  const changed = rows
    .filter(({ quiet, remind }) => quiet !== undefined || remind !== undefined)
    .map((row) => [row.session, mergeMarks(known.get(row.session), row)] as const)
    .filter(([session, marks]) => !sameJson(known.get(session) ?? {}, marks));
  if (changed.length) listed.set(new Map([...known, ...changed]));
  remindChanges.settle(rows, ({ remind }, { value }) => remind !== undefined && value.remind?.at === remind?.at);
  quietChanges.settle(
    rows,
    ({ quiet, quiet_rule: rule }, { value }) =>
      quiet !== undefined && value.quiet?.until === quiet?.until && value.quiet_rule?.source === rule?.source,
  );
  scheduleWake();
}

/** Records a change that the server accepted, until the lists catch up. */
export function setQuietLocal(session: string, quiet: Quiet | null, rule: QuietRule | null = null): void {
  quietChanges.set(session, { quiet, quiet_rule: rule });
  scheduleWake();
}

export function setRemindLocal(session: string, remind: Reminder | null): void {
  remindChanges.set(session, { remind });
  scheduleWake();
}

/** Drops a reminder that has come due, since the user looks at its thread. */
export async function clearDueReminder(session: string): Promise<void> {
  if (!isReminderDue(session)) return;
  setRemindLocal(session, null);
  try {
    await setSessionRemind(session, false);
  } catch {
    remindChanges.put(session, undefined);
  }
}
