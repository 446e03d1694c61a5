import type { UsageWindow } from '~/core/api/settings/agents';
import type { TextKey } from '~/i18n/runtime';

const hourMs = 3_600_000;
const weekMs = 7 * 24 * hourMs;
const usageHideThresholds = [90, 95];

/** One way to hide the usage warnings. */
export interface HideChoice {
  id: string;
  label: TextKey;
  /** In ms. */
  until: number;
  atPct?: number;
}

/** The coming local midnight, in ms. */
const nextMidnight = (now: number) => new Date(now).setHours(24, 0, 0, 0);

/** The ways in which the warnings about some alerting windows can be hidden. */
export function hideChoices(alerting: UsageWindow[], now: number): HideChoice[] {
  const lastReset = Math.max(0, ...alerting.map(({ resets_at = 0 }) => resets_at * 1_000));
  const choices: HideChoice[] = [
    { id: 'hour', label: 'statusLine.usageHideHour', until: now + hourMs },
    { id: 'day', label: 'statusLine.usageHideDay', until: nextMidnight(now) },
  ];
  if (lastReset > now) choices.push({ id: 'reset', label: 'statusLine.usageHideReset', until: lastReset });
  const until = lastReset > now ? lastReset : now + weekMs;
  for (const atPct of usageHideThresholds) {
    if (alerting.some(({ percent }) => percent >= atPct)) continue;
    choices.push({ id: `pct-${atPct}`, label: 'statusLine.usageHidePct', until, atPct });
  }
  return choices;
}
