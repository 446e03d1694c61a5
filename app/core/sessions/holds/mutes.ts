import { fieldOf, rowChanges } from '~/core/sessions/rowChanges';
import type { Mute } from '~/core/sessions/sessionRow';
import type { translate } from '~/i18n/runtime';
import { liveReaders, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import { formatHoldTime } from './holdLabels';

/** Whether a thread is muted now, and until when. */
export function currentMute(session: string, listed?: Mute | false | null, now = nowSeconds()): Mute | null {
  const mute = fieldOf(session, 'muted', listed) || null;
  return mute && mute.until !== null && mute.until <= now ? null : mute;
}

const readers = liveReaders({ currentMute }, rowChanges);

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
