import * as v from 'valibot';
import { setSessionRemind } from '~/core/api/conversations/sessionMarks';
import { cachedTarget, listsForgotten } from '~/core/cache/lists';
import type { Quiet, QuietRule, Reminder, SessionRow } from '~/core/sessions/sessionRow';
import { liveReaders } from '~/lib/liveReaders';
import { sameJson } from '~/lib/sameJson';
import { createStore, storedStore, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import { type Hold, type HoldMarks, holdBy, isDue, nextHoldChange } from './holdRules';

/** How long a change made here outweighs what the lists still say. */
export const localChangeWindowMs = 10 * 60_000;
const longestTimerMs = 2_147_483_647;
const wakeSlackMs = 250;
const keptTold = 100;

type Changes<T> = Map<string, T & { madeAt: number }>;

/** What the lists last said of each session; a field that they never named is absent. */
const listed = new Map<string, HoldMarks>();
const titles = new Map<string, string>();
const quietChanges: Changes<{ quiet: Quiet | null; quiet_rule: QuietRule | null }> = new Map();
const remindChanges: Changes<{ remind: Reminder | null }> = new Map();

const version = createStore(0);
let wake: ReturnType<typeof setTimeout> | undefined;

function changed(): void {
  tellDueReminders();
  version.set((now) => now + 1);
  clearTimeout(wake);
  const now = nowSeconds();
  const next = nextHoldChange([...listed.values(), ...quietChanges.values(), ...remindChanges.values()], now);
  if (next) wake = setTimeout(changed, Math.min((next - now) * 1_000 + wakeSlackMs, longestTimerMs));
}

/** What was changed here, unless it is too long ago to count. */
function recent<T>(changes: Changes<T>, session: string): T | undefined {
  const change = changes.get(session);
  if (!change || Date.now() - change.madeAt <= localChangeWindowMs) return change;
  changes.delete(session);
  return undefined;
}

/** What the lists say; `given` is what the caller's own row says. */
function fromLists<K extends keyof HoldMarks>(session: string, mark: K, given: HoldMarks[K]) {
  const known = listed.get(session)?.[mark];
  if (known !== undefined) return known;
  return given === undefined ? cachedTarget(session)?.[mark] : given;
}

export function reminderOf(session: string, remind?: Reminder | null): Reminder | null {
  const change = recent(remindChanges, session);
  return (change ? change.remind : fromLists(session, 'remind', remind)) ?? null;
}

export function quietOf(session: string, quiet?: Quiet | null): Quiet | null {
  const change = recent(quietChanges, session);
  return (change ? change.quiet : fromLists(session, 'quiet', quiet)) ?? null;
}

export function quietRuleOf(session: string, rule?: QuietRule | null): QuietRule | null {
  const change = recent(quietChanges, session);
  return (change ? change.quiet_rule : fromLists(session, 'quiet_rule', rule)) ?? null;
}

/** What holds a thread back now, if anything does. */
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

/** The time by which lists sort a thread: one that came back stands where its reminder puts it. */
export function timeWithDueReminder(session: string, at: number, remind?: Reminder | null, now = nowSeconds()): number {
  const reminder = reminderOf(session, remind);
  return reminder && isDue(reminder, now) ? Math.max(at, reminder.at) : at;
}

/** Counts the changes, for whoever follows them. */
export const subscribeQuietMarks = version.subscribe;
export const useQuietMarks = (): number => useStore(version);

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
  version,
);

/** The same readers for components, which are drawn again when a hold begins, changes or ends. */
export const useHolds = () => useStore(readers);

/** Takes in what a list says. A change made here goes once the list agrees with it. */
export function mergeServerHolds(rows: SessionRow[]): void {
  let isChanged = false;
  const learn = <K extends keyof HoldMarks>(marks: HoldMarks, mark: K, value: HoldMarks[K]) => {
    if (value === undefined || (marks[mark] !== undefined && sameJson(marks[mark], value))) return;
    marks[mark] = value;
    isChanged = true;
  };
  const settle = <T>(changes: Changes<T>, session: string, agrees: (change: T) => boolean) => {
    const change = changes.get(session);
    if (change && agrees(change)) isChanged = changes.delete(session);
  };

  for (const { session, title, quiet, quiet_rule, remind } of rows) {
    if (title) titles.set(session, title);
    const marks = listed.get(session) ?? {};
    listed.set(session, marks);
    learn(marks, 'remind', remind);
    if (remind !== undefined) settle(remindChanges, session, (change) => change.remind?.at === remind?.at);
    if (quiet === undefined) continue;
    learn(marks, 'quiet', quiet);
    learn(marks, 'quiet_rule', quiet_rule);
    settle(
      quietChanges,
      session,
      (change) => change.quiet?.until === quiet?.until && change.quiet_rule?.source === quiet_rule?.source,
    );
  }
  if (isChanged) changed();
}

listsForgotten.subscribe(() => {
  for (const known of [listed, titles, quietChanges, remindChanges]) known.clear();
  changed();
});

/** Records what the server accepted: the lists take a while to say so too. */
export function setQuietLocal(session: string, quiet: Quiet | null, rule: QuietRule | null = null): void {
  quietChanges.set(session, { quiet, quiet_rule: rule, madeAt: Date.now() });
  changed();
}

export function setRemindLocal(session: string, remind: Reminder | null): void {
  remindChanges.set(session, { remind, madeAt: Date.now() });
  changed();
}

/** Drops a reminder that has come due, since the user looks at its thread. */
export async function clearDueReminder(session: string): Promise<void> {
  if (!isReminderDue(session)) return;
  setRemindLocal(session, null);
  try {
    await setSessionRemind(session, false);
  } catch {
    remindChanges.delete(session);
    changed();
  }
}

const told = storedStore('mivora.chat.remindedTold', v.array(v.string()), []);
/** The device remembers only the last ones; the page, all of its own. */
const toldHere = new Set<string>();
const isTold = (key: string) => toldHere.has(key) || told.get().includes(key);

let tellDue: ((session: string, title: string) => void) | undefined;

/** Tells of each reminder that has come due, once on this device. */
function tellDueReminders(): void {
  if (!tellDue) return;
  const due = [...new Set([...listed.keys(), ...remindChanges.keys()])].flatMap((session) => {
    const reminder = reminderOf(session);
    const key = reminder && `${session}@${Math.round(reminder.at * 1_000)}`;
    return key && isDue(reminder, nowSeconds()) && !isTold(key) ? [{ session, key }] : [];
  });
  if (!due.length) return;
  for (const { key } of due) toldHere.add(key);
  told.set((keys) => [...keys, ...due.map(({ key }) => key)].slice(-keptTold));
  for (const { session } of due) tellDue(session, titles.get(session) ?? '');
}

/** Sets who is told of reminders that come due. */
export function onReminderDue(tell: (session: string, title: string) => void): void {
  tellDue = tell;
  tellDueReminders();
}
