import type { Quiet, QuietRule, Reminder } from '~/core/model/sessionRow';

/** Why a thread raises no notices now: it is quiet, or snoozed until a reminder. Times are in seconds. */
export interface Hold {
  /** Null without an end. */
  until: number | null;
  /** When it starts. */
  at: number;
  /** The rule that makes it quiet. */
  rule?: QuietRule;
  remind?: true;
}

/** The row fields that can put a thread on hold. */
export interface HoldMarks {
  quiet?: Quiet | null;
  quiet_rule?: QuietRule | null;
  remind?: Reminder | null;
}

export const isDue = (remind: Reminder | null | undefined, now: number): boolean => (remind ? remind.at <= now : false);

/** With a rule, a thread is quiet between the user's shifts. */
function quietHold({ quiet, quiet_rule: rule }: HoldMarks, now: number): Hold | null {
  const shifts = rule?.shifts;
  if (!rule || !shifts) {
    const isOver = !quiet || quiet.remind || (quiet.until !== null && quiet.until <= now);
    return isOver ? null : { until: quiet.until, at: quiet.at ?? now };
  }
  if (shifts.some(([start, end]) => start <= now && now < end)) return null;
  const next = shifts.find(([start]) => start > now);
  const ended = shifts.map(([, end]) => end).filter((end) => end <= now);
  return { until: next?.[0] ?? null, at: ended.length ? Math.max(...ended) : (quiet?.at ?? now), rule };
}

/** A thread's active hold. A due reminder ends every hold. */
export function holdBy(marks: HoldMarks, now: number): Hold | null {
  const { remind } = marks;
  if (isDue(remind, now)) return null;
  const quiet = quietHold(marks, now);
  return quiet || !remind ? quiet : { until: remind.at, at: remind.held ?? now, remind: true };
}

/** A thread's sort time, raised to its reminder's time once that is due. */
export const timeWithDueReminder = (at: number, { remind }: HoldMarks, now: number): number =>
  remind && isDue(remind, now) ? Math.max(at, remind.at) : at;

/** The next moment at which a thread's holds begin or end; infinite without one. */
export function nextHoldChange({ quiet, quiet_rule, remind }: HoldMarks, now: number): number {
  let next = Number.POSITIVE_INFINITY;
  for (const moment of [quiet?.until, remind?.at, ...(quiet_rule?.shifts?.flat() ?? [])]) {
    if (moment && moment > now && moment < next) next = moment;
  }
  return next;
}
