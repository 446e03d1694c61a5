import { setSessionRemind } from '~/core/api/conversations/sessionMarks';
import { cachedTarget, listsForgotten } from '~/core/cache/lists';
import { localOverrides } from '~/core/sessions/localOverrides';
import type { Quiet, QuietRule, Reminder, SessionRow } from '~/core/sessions/sessionRow';
import { mergeUnique } from '~/lib/data/lists';
import { sameJson } from '~/lib/data/records';
import { liveReaders } from '~/lib/liveReaders';
import { createStore, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import { type Hold, type HoldMarks, holdBy, isDue, nextHoldChange } from './holdRules';

const longestTimerMs = 2_147_483_647;
const wakeSlackMs = 250;

/** What the lists last said of each session; a field that they never named is absent. */
const listed = new Map<string, HoldMarks>();
const quietChanges = localOverrides<{ quiet: Quiet | null; quiet_rule: QuietRule | null }>(changed);
const remindChanges = localOverrides<{ remind: Reminder | null }>(changed);

const version = createStore(0);
let wake: ReturnType<typeof setTimeout> | undefined;

function changed(): void {
  version.set((now) => now + 1);
  clearTimeout(wake);
  const now = nowSeconds();
  const next = nextHoldChange([...listed.values(), ...quietChanges.values(), ...remindChanges.values()], now);
  if (next) wake = setTimeout(changed, Math.min((next - now) * 1_000 + wakeSlackMs, longestTimerMs));
}

/** What the lists say; `given` is what the caller's own row says. */
function fromLists<K extends keyof HoldMarks>(session: string, mark: K, given: HoldMarks[K]) {
  const known = listed.get(session)?.[mark];
  if (known !== undefined) return known;
  return given === undefined ? cachedTarget(session)?.[mark] : given;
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

/** Every session that anything is known of here. */
export const markedSessions = () => mergeUnique(listed.keys(), remindChanges.sessions());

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

  for (const { session, quiet, quiet_rule, remind } of rows) {
    const marks = listed.get(session) ?? {};
    listed.set(session, marks);
    learn(marks, 'remind', remind);
    if (quiet === undefined) continue;
    learn(marks, 'quiet', quiet);
    learn(marks, 'quiet_rule', quiet_rule);
  }
  const settled = [
    remindChanges.settle(rows, ({ remind }, { value }) => remind !== undefined && value.remind?.at === remind?.at),
    quietChanges.settle(
      rows,
      ({ quiet, quiet_rule: rule }, { value }) =>
        quiet !== undefined && value.quiet?.until === quiet?.until && value.quiet_rule?.source === rule?.source,
    ),
  ];
  if (isChanged || settled.includes(true)) changed();
}

listsForgotten.subscribe(() => {
  for (const known of [listed, quietChanges, remindChanges]) known.clear();
  changed();
});

/** Records what the server accepted: the lists take a while to say so too. */
export function setQuietLocal(session: string, quiet: Quiet | null, rule: QuietRule | null = null): void {
  quietChanges.set(session, { quiet, quiet_rule: rule });
}

export function setRemindLocal(session: string, remind: Reminder | null): void {
  remindChanges.set(session, { remind });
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
