import type { Mute } from '~/core/sessions/sessionRow';
import type { translate } from '~/i18n/runtime';
import { createStore, liveReaders, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import { formatHoldTime } from './holdLabels';

/** How long a local change takes precedence; the lists have been refetched by then. */
const trustedMs = 120_000;

const changes = createStore<ReadonlyMap<string, { value: Mute | null; at: number }>>(new Map());

/** Shows a thread as muted, or as not (null), before the lists say so. */
export const rememberMute = (session: string, value: Mute | null): void =>
  changes.set((all) => new Map(all).set(session, { value, at: Date.now() }));

/** Whether a thread is muted now, and until when. */
export function currentMute(session: string, listed?: Mute | false | null, now = nowSeconds()): Mute | null {
  const change = changes.get().get(session);
  const mute = change && Date.now() - change.at < trustedMs ? change.value : listed || null;
  return mute && mute.until !== null && mute.until <= now ? null : mute;
}

const readers = liveReaders({ currentMute }, changes);

/** `currentMute` for components, which re-render after each change. */
export const useMutes = () => useStore(readers);

export const muteLabel = (t: typeof translate, { until }: Mute): string =>
  until === null ? t('thread.mutedMark') : t('thread.mutedUntil', { time: formatHoldTime(until) });

/** For how long a thread can be muted; `until` is in seconds, null without an end. */
export function muteChoices(nowMs = Date.now()) {
  const now = Math.floor(nowMs / 1_000);
  return [
    { key: 'hour', label: 'thread.muteHour', until: now + 3_600 },
    { key: 'eight', label: 'thread.muteEight', until: now + 8 * 3_600 },
    { key: 'day', label: 'thread.muteDay', until: now + 24 * 3_600 },
    { key: 'off', label: 'thread.muteOff', until: null },
  ] as const;
}
