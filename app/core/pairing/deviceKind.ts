/*
 * Tells what kind of device the app runs on: a known kind reported by the shell wins, and anything
 * else falls back to what the page can see.
 */
import { screenKind } from '~/core/native/screen';

const kinds = ['phone', 'tablet', 'tv', 'computer'] as const;
export type DeviceKind = (typeof kinds)[number];

const tvMark =
  /\b(smart-?tv|google ?tv|android tv|aft[a-z]{1,3}\b|bravia|tizen|web0s|netcast|viera|hbbtv|crkey|roku|appletv|philipstv|opera tv|nettv|xbox|playstation)/i;

const smallestTabletPx = 600;

function kindOfPage(): DeviceKind {
  if (typeof window === 'undefined') return 'phone';
  // Comes before the pointer test, as a TV can have a mouse-like remote.
  if (tvMark.test(navigator.userAgent)) return 'tv';
  if (matchMedia('(pointer: fine) and (hover: hover)').matches) return 'computer';
  const { width, height } = window.screen ?? {};
  // The shorter side counts, so turning the device changes nothing: 844 by 390 gives 390, a phone.
  return Math.min(width || innerWidth, height || innerHeight) >= smallestTabletPx ? 'tablet' : 'phone';
}

/** The kind of device, as reported by the shell or else guessed by the page. */
export async function detectDeviceKind(): Promise<DeviceKind> {
  const reported = await screenKind();
  return kinds.find((kind) => kind === reported) ?? kindOfPage();
}
