import { askServerTime } from '~/core/api/devices/devices';
import { serverTimeAt } from '~/core/net/routing/serverClock';
import { formatDate, type TextKey, type Translate } from '~/i18n/runtime';

const daySeconds = 86_400;
const durations = { hour: 3_600, day: daySeconds, week: 7 * daySeconds };
const morningHour = 6;

/** How long a device is let in for. */
export type ExpiryChoice = 'always' | 'tonight' | keyof typeof durations;

/** The choices for a picker; `always` words the one that never expires. */
export const expiryOptions = (t: Translate, always: TextKey): { value: ExpiryChoice; label: string }[] => [
  { value: 'always', label: t(always) },
  { value: 'hour', label: t('devices.forHour') },
  { value: 'tonight', label: t('devices.forTonight') },
  { value: 'day', label: t('devices.forDay') },
  { value: 'week', label: t('devices.forWeek') },
];

/** When a choice runs out, in seconds; undefined for never. */
export function expiryFor(choice: ExpiryChoice, now: Date): number | undefined {
  if (choice === 'always') return undefined;
  if (choice !== 'tonight') return Math.floor(now.getTime() / 1_000) + durations[choice];
  const day = now.getDate() + (now.getHours() < morningHour ? 0 : 1);
  return new Date(now.getFullYear(), now.getMonth(), day, morningHour).getTime() / 1_000;
}

/** When a choice that is made now ends, in seconds. The server that lets in counts by its own clock. */
export async function expiryAt(
  server: string,
  choice: ExpiryChoice,
  signal?: AbortSignal,
): Promise<number | undefined> {
  // Also for what never ends: the page shows how long the code is still good.
  await askServerTime(server, signal).catch(() => {});
  return expiryFor(choice, new Date(serverTimeAt(server)));
}

/** "until 18:30" for today, with the weekday for the coming days, and otherwise the date. Both times in seconds. */
export function untilLabel(t: Translate, at: number, now: number): string {
  const date = new Date(at * 1_000);
  const time = formatDate(date, { hour: 'numeric', minute: '2-digit' });
  if (date.toDateString() === new Date(now * 1_000).toDateString()) return t('devices.until', { when: time });
  const isSoon = at > now && at - now < 6 * daySeconds;
  const when = isSoon
    ? `${formatDate(date, { weekday: 'short' })} ${time}`
    : formatDate(date, { day: 'numeric', month: 'short' });
  return t('devices.until', { when });
}
