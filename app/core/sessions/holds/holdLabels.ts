import type { Mute, QuietRule, Reminder } from '~/core/model/sessionRow';
import { serverTime } from '~/core/net/routing/serverClock';
import { formatDate, type translate } from '~/i18n/runtime';

/** When a hold ends, in few words: "6 PM", on another day "Mon, Jun 3, 7 AM". */
export function formatHoldTime(seconds: number, now = new Date(serverTime())): string {
  const time = new Date(seconds * 1_000);
  const isToday = time.toDateString() === now.toDateString();
  // Many languages write a full hour as a bare "17", which nobody takes for a time.
  const hourIsClear = !time.getMinutes() && /\D/.test(formatDate(time, { hour: 'numeric' }));
  return formatDate(time, {
    hour: 'numeric',
    ...(!hourIsClear && { minute: '2-digit' }),
    ...(!isToday && { weekday: 'short', day: 'numeric', month: 'short' }),
  });
}

/** How a thread is quiet. */
export function quietLabel(t: typeof translate, { until, rule }: { until: number | null; rule?: QuietRule | null }) {
  if (until === null) return t(rule ? 'thread.quietNoShifts' : 'thread.quietMark');
  return t(rule ? 'thread.quietUntilShift' : 'thread.quietUntil', { time: formatHoldTime(until) });
}

export const muteLabel = (t: typeof translate, { until }: Mute): string =>
  until === null ? t('thread.mutedMark') : t('thread.mutedUntil', { time: formatHoldTime(until) });

/** When a thread comes back. */
export const backMarkLabel = (t: typeof translate, { at }: Pick<Reminder, 'at'>) =>
  t('thread.backMark', { time: formatHoldTime(at) });
