import * as v from 'valibot';
import type { TextKey } from '~/i18n/runtime';
import { storedStore } from '~/lib/store';

const minuteMs = 60_000;

/** Black until the user taps: the screen never really goes off. */
export const stayBlack = -1;

/** How long after going black the screen really goes off, in ms. */
export const delays = [0, 15_000, 30_000, ...[1, 2, 5, 10, 30].map((minutes) => minutes * minuteMs), stayBlack];

export const screenOffDelay = storedStore('mivora.screenOffDelay', v.pipe(v.number(), v.finite()), 0, {
  read: Number,
  write: String,
});

/** The text key and parameters that describe a delay. */
export function delayWords(delay: number): [text: TextKey, params?: { n: number }] {
  if (delay === 0) return ['screenOff.now'];
  if (delay < 0) return ['screenOff.stayBlackShort'];
  if (delay < minuteMs) return ['screenOff.afterSec', { n: Math.round(delay / 1_000) }];
  return ['screenOff.after', { n: Math.round(delay / minuteMs) }];
}

/** A delay in short form, for the key's badge. */
export function delayBadge(delay: number): string {
  if (delay === 0) return '';
  if (delay < 0) return '∞';
  return delay < minuteMs ? `${Math.round(delay / 1_000)}s` : String(Math.round(delay / minuteMs));
}
