import { useEffect } from 'react';
import * as v from 'valibot';
import type { UsageWindow } from '~/core/api/settings/agents';
import { orNull, record } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { createStore, derivedStore, storedStore, useStore } from '~/lib/store';

const alertPercent = 80;
const longestTimerMs = 2_147_483_647;
const lapseSlackMs = 50;

const usageHidden = v.object({
  /** In ms. */
  until: v.number(),
  /** The percentage at which a warning shows again. */
  atPct: orNull(v.number()),
  /** How full each window was when it was hidden, by `usageWindowKey`. */
  pct: record(v.number()),
});

/** The user's choice to hide the warnings about the plan's usage for a while. */
export type UsageHidden = v.InferOutput<typeof usageHidden>;

const stored = storedStore('mivora.chat.usageHidden', v.nullable(usageHidden), null);

const usageWindowKey = ({ kind, label }: UsageWindow) => `${kind}:${label}`;

/** Whether a window is full enough to warn about, or the server warns about it. */
export const isAlerting = ({ percent, severity = 'normal' }: UsageWindow) =>
  percent >= alertPercent || severity !== 'normal';

/** The hiding that is in force, if any. */
function readUsageHidden(now = Date.now()): UsageHidden | null {
  const hidden = stored.get();
  return hidden && hidden.until > now ? hidden : null;
}

/** Hides the warnings about some windows until a time in ms; null shows them again. */
export function setUsageHidden(until: number | null, windows: UsageWindow[] = [], atPct: number | null = null): void {
  const pct = Object.fromEntries(windows.map((window) => [usageWindowKey(window), window.percent]));
  stored.set(until === null ? null : { until, atPct, pct });
  globalThis.dispatchEvent?.(new Event('mivora-usage-hidden'));
}

/** Whether a window's warning is hidden. A limit that runs out meanwhile shows all the same. */
export function isUsageAlertHidden(hidden: UsageHidden | null, window: UsageWindow): boolean {
  if (!hidden || (hidden.atPct !== null && window.percent >= hidden.atPct)) return false;
  const percentWhenHidden = own(hidden.pct, usageWindowKey(window)) ?? 0;
  return window.percent < 100 || percentWhenHidden >= 100;
}

/** When a hiding last ran out; it notifies the components that show it. */
const lapsedAt = createStore(0);
const changes = derivedStore([stored, lapsedAt]);

/** The hiding that is in force. The component renders again when it changes or runs out. */
export function useUsageHidden(): UsageHidden | null {
  const hidden = useStore(changes, () => readUsageHidden());
  const until = hidden?.until;
  useEffect(() => {
    if (until === undefined) return;
    const delay = Math.min(until - Date.now() + lapseSlackMs, longestTimerMs);
    const timer = setTimeout(() => lapsedAt.set(Date.now()), delay);
    return () => clearTimeout(timer);
  }, [until]);
  return hidden;
}
