import { useEffect } from 'react';
import * as v from 'valibot';
import type { UsageWindow } from '~/core/api/settings/agents';
import { isSameServer } from '~/core/net/routing/byServer';
import { currentServerBase } from '~/core/servers/serverBase';
import { maybe, orNull, record, validItems } from '~/lib/data/fields';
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
  /** The address of the server whose plan it is. An earlier version didn't name it, and meant the current one. */
  server: maybe(v.string()),
});

/** The user's choice to hide the warnings about the plan's usage for a while. */
export type UsageHidden = v.InferOutput<typeof usageHidden>;

/** One for each server. A single one is stored as such, without a list. */
const stored = storedStore('mivora.chat.usageHidden', validItems(usageHidden), [], {
  read: (text) => [JSON.parse(text)].flat(),
  write: (all) => (all.length ? JSON.stringify(all.length > 1 ? all : all[0]) : ''),
});

const isOf = (base: string, { server }: UsageHidden) => isSameServer(server ?? currentServerBase(), base);

const usageWindowKey = ({ kind, label }: UsageWindow) => `${kind}:${label}`;

/** Whether a window is full enough to warn about, or the server warns about it. */
export const isAlerting = ({ percent, severity = 'normal' }: UsageWindow) =>
  percent >= alertPercent || severity !== 'normal';

/** The hiding that is in force for a server, if any. */
export const readUsageHidden = (server: string): UsageHidden | null =>
  stored.get().find((hidden) => hidden.until > Date.now() && isOf(server, hidden)) ?? null;

/** Hides the warnings about some windows of a server until a time in ms; null shows them again. */
export function setUsageHidden(
  server: string,
  until: number | null,
  windows: UsageWindow[] = [],
  atPct: number | null = null,
): void {
  const pct = Object.fromEntries(windows.map((window) => [usageWindowKey(window), window.percent]));
  stored.set((all) => [
    ...all.filter((hidden) => hidden.until > Date.now() && !isOf(server, hidden)),
    ...(until === null ? [] : [{ until, atPct, pct, server }]),
  ]);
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

/** The hiding that is in force for a server. The component renders again when it changes or runs out. */
export function useUsageHidden(server: string): UsageHidden | null {
  const hidden = useStore(changes, () => readUsageHidden(server));
  const until = hidden?.until;
  useEffect(() => {
    if (until === undefined) return;
    const delay = Math.min(until - Date.now() + lapseSlackMs, longestTimerMs);
    const timer = setTimeout(() => lapsedAt.set(Date.now()), delay);
    return () => clearTimeout(timer);
  }, [until]);
  return hidden;
}
