import { callParsed, isNative, registerNativePlugin } from '~/core/device/bridge';
import { screenKind } from '~/core/native/screen';
import { field, text } from '~/lib/data/fields';
import { readStored, writeStored } from '~/lib/storage';

const nameKey = 'mivora.chat.computerName';

type Names = readonly (readonly [mark: RegExp, name: string])[];

const platforms: Names = [
  [/android/i, 'Android'],
  [/iphone|ipad|ipod/i, 'iOS'],
  [/CrOS/, 'ChromeOS'],
  [/windows/i, 'Windows'],
  [/macintosh|mac os x/i, 'Mac'],
  [/linux|x11/i, 'Linux'],
];

/** Order matters: most user agents also name the browsers they are based on. */
const browsers: Names = [
  [/Edg(e|A|iOS)?\//, 'Edge'],
  [/OPR\/|\bOpera\b/, 'Opera'],
  [/SamsungBrowser\//, 'Samsung Internet'],
  [/(Firefox|FxiOS)\//, 'Firefox'],
  [/(Chrome|CriOS|Chromium)\//, 'Chrome'],
  [/Safari\//, 'Safari'],
];

const nameIn = (names: Names, userAgent: string) => names.find(([mark]) => mark.test(userAgent))?.[1];

export const platformName = (userAgent: string) => nameIn(platforms, userAgent) ?? 'Computer';
const browserName = (userAgent: string) => nameIn(browsers, userAgent) ?? 'browser';

/** The user's name for this computer; defaults to its operating system. */
export const computerName = () => readStored(nameKey).trim() || platformName(navigator.userAgent);

export function setComputerName(name: string): void {
  const given = name.trim();
  writeStored(nameKey, given === platformName(navigator.userAgent) ? '' : given);
}

const plugin = registerNativePlugin<{ deviceName(): Promise<unknown> }>('Assist');

/** The phone's own name, empty when it has none. */
const assistDeviceName = () => callParsed('', field('name', text), () => plugin.deviceName());

/** What this device calls itself on a server. */
export async function deviceName(): Promise<string> {
  if (!isNative()) return `${computerName()} (${browserName(navigator.userAgent)})`;
  const system = platformName(navigator.userAgent) === 'iOS' ? 'iOS' : 'Android';
  return (await assistDeviceName()) || `Mivora (${system})`;
}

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

/** The kind of device, as reported by the shell or else guessed by the page. */
export async function detectDeviceKind(): Promise<DeviceKind> {
  const reported = await screenKind();
  return kinds.find((kind) => kind === reported) ?? kindOfPage();
}
