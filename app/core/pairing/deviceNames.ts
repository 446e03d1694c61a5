import { assistDeviceName } from '~/core/native/assist';
import { isNative } from '~/core/native/bridge';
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

/** What this device calls itself on a server. */
export async function deviceName(): Promise<string> {
  if (!isNative()) return `${computerName()} (${browserName(navigator.userAgent)})`;
  const system = platformName(navigator.userAgent) === 'iOS' ? 'iOS' : 'Android';
  return (await assistDeviceName()) || `Mivora (${system})`;
}
