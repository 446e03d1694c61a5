import { screenKind } from '~/core/native/screen';

const kinds = ['phone', 'tablet', 'tv', 'computer'] as const;
export type DeviceKind = (typeof kinds)[number];

const tvMark =
  /\b(smart-?tv|google ?tv|android tv|aft[a-z]{1,3}\b|bravia|tizen|web0s|netcast|viera|hbbtv|crkey|roku|appletv|philipstv|opera tv|nettv|xbox|playstation)/i;

const smallestTabletPx = 600;

function kindOfPage(): DeviceKind {
  if (typeof window === 'undefined') return 'phone';
  if (tvMark.test(navigator.userAgent)) return 'tv';
  if (matchMedia('(pointer: fine) and (hover: hover)').matches) return 'computer';
  const { width, height } = window.screen ?? {};
  return Math.min(width || innerWidth, height || innerHeight) >= smallestTabletPx ? 'tablet' : 'phone';
}

/** What this device is: the shell's word, or else what the page can tell. */
export async function detectDeviceKind(): Promise<DeviceKind> {
  const told = await screenKind();
  return kinds.find((kind) => kind === told) ?? kindOfPage();
}
