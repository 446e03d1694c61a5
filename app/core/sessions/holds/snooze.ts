// What a server does later counts from its own time: `now` is that of `serverClock.ts`, in ms.

/** The furthest ahead that a thread can be put on hold. */
export const maxHoldAheadMs = 366 * 24 * 60 * 60_000;

export const snoozeUnits = ['minutes', 'hours', 'days', 'weeks'] as const;
export type SnoozeUnit = (typeof snoozeUnits)[number];

/** The numbers that are offered of each unit. */
export const snoozeSteps: Record<SnoozeUnit, number[]> = {
  minutes: [5, 10, 15, 20, 30, 45],
  hours: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12],
  days: [1, 2, 3, 4, 5, 6, 7, 10, 14],
  weeks: [1, 2, 3, 4, 6, 8, 12],
};

const wholeSeconds = (ms: number) => Math.floor(ms / 1_000);
const hour = 3_600;
const soonestEvening = 30 * 60;

export const oneHourFromNow = (now: number) => wholeSeconds(now) + hour;

/** A clock time some days after a day, in seconds. */
const clockTime = (day: Date, days: number, hours: number) =>
  wholeSeconds(new Date(day.getFullYear(), day.getMonth(), day.getDate() + days, hours).getTime());

/** The next time that it is seven in the morning. */
export function nextSevenAm(from: Date): number {
  const today = clockTime(from, 0, 7);
  return today * 1_000 > from.getTime() ? today : clockTime(from, 1, 7);
}

/** A time from now, in seconds. Days and weeks keep the wall-clock time across daylight saving changes. */
export function addSnooze(count: number, unit: SnoozeUnit, now: number): number {
  if (unit === 'minutes') return wholeSeconds(now) + count * 60;
  if (unit === 'hours') return wholeSeconds(now) + count * hour;
  const day = new Date(now);
  day.setDate(day.getDate() + count * (unit === 'weeks' ? 7 : 1));
  return wholeSeconds(day.getTime());
}

/** The preset snooze times, in seconds. The evening is offered until it is close. */
export function snoozeChoices(now: number) {
  const today = new Date(now);
  const evening = clockTime(today, 0, 18);
  const untilMonday = (8 - today.getDay()) % 7 || 7;
  return [
    { key: 'hour' as const, at: oneHourFromNow(now) },
    ...(evening - now / 1_000 > soonestEvening ? [{ key: 'evening' as const, at: evening }] : []),
    { key: 'tomorrow' as const, at: clockTime(today, 1, 7) },
    { key: 'monday' as const, at: clockTime(today, untilMonday, 7) },
  ];
}

const padded = (number: number, digits = 2) => String(number).padStart(digits, '0');

/** Formats a time for a date-time input. */
export function toDateTimeInput(ms: number): string {
  const time = new Date(ms);
  const date = [padded(time.getFullYear(), 4), padded(time.getMonth() + 1), padded(time.getDate())].join('-');
  return `${date}T${padded(time.getHours())}:${padded(time.getMinutes())}`;
}

/** Parses a date-time input's value to seconds; null if it is invalid. */
export function parseDateTimeInput(text: string): number | null {
  const time = new Date(/^\d{4}-\d\d-\d\dT\d\d:\d\d/.exec(text)?.[0] ?? '').getTime();
  return Number.isNaN(time) ? null : wholeSeconds(time);
}

export type SnoozeKey = ReturnType<typeof snoozeChoices>[number]['key'];
