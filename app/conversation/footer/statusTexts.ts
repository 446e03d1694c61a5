/*
 * Words the restart and usage items of the status line. Times come in as seconds and are
 * multiplied by 1,000 for `formatDate`.
 */
import type { UsageCredit, UsageWindow } from '~/core/api/settings/agents';
import type { RestartHold } from '~/core/sessions/reads/listAnswers';
import { formatDate, type Translate } from '~/i18n/runtime';
import { creditText } from '~/sessions/usage/creditText';

const clockTime = { hour: 'numeric', minute: '2-digit' } as const;

/** When the server will restart; `now` is in seconds. */
export function restartText(t: Translate, { state, eta = 0, deadline }: RestartHold, now: number): string {
  if (state === 'firing') return t('statusLine.restarting');
  // 90 seconds give 2 minutes, and under half a minute still gives 1. A missing eta counts as 0
  // and, like one that has passed, falls through to the deadline.
  if (eta > now) return t('statusLine.restartEta', { min: Math.max(1, Math.round((eta - now) / 60)) });
  return t('statusLine.restartWaiting', { time: deadline ? formatDate(deadline * 1_000, clockTime) : '…' });
}

/**
 * The label matters only for `weekly_scoped`; any kind other than that and `session` reads as the
 * plain week.
 */
function windowName(t: Translate, { kind, label }: UsageWindow): string {
  if (kind === 'session') return t('statusLine.usageSession');
  return kind === 'weekly_scoped' ? t('statusLine.usageWeekModel', { model: label }) : t('statusLine.usageWeek');
}

/** How full a usage window is and when it resets; once it is used up, also the credit that is left. */
export function usageAlertText(t: Translate, alert: UsageWindow, credit: UsageCredit | undefined): string {
  const { kind, percent, resets_at } = alert;
  const values = { name: windowName(t, alert), pct: Math.round(percent) };
  // Windows other than the session add the weekday, as a clock time alone wouldn't tell the day.
  const format = kind === 'session' ? clockTime : ({ weekday: 'short', ...clockTime } as const);
  const text = resets_at
    ? t('statusLine.usageResets', { ...values, time: formatDate(resets_at * 1_000, format) })
    : t('statusLine.usage', values);
  // Tests the unrounded percent, so 99.6 reads as 100 without the credit.
  const left = percent >= 100 && creditText(t, credit);
  return left ? `${text} · ${left}` : text;
}
