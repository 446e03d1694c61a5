import { isNative } from '~/core/device/bridge';
import { demoServerBase, hostedAppHosts, tailnetDomain } from '~/core/model/buildSettings';
import { readStored, writeStored } from '~/lib/storage';
import { withoutEnd } from '~/lib/text';
import type { StoredEntry } from './secureStorage';

const baseKey = 'mivora.chat.baseUrl';
const demoKey = 'mivora.chat.demo';
const serverPort = '8781';

export const withoutSlash = (text: string) => withoutEnd(text, '/');

/** Parses a URL; undefined if it is invalid. */
export const parseUrl = (text: string): URL | undefined => (URL.canParse(text) ? new URL(text) : undefined);

/** Normalises a server address for comparison; the scheme defaults to http. */
export function normalizeBase(text: string): string {
  const base = withoutSlash(text.trim());
  return !base || /^https?:\/\//i.test(base) ? base : `http://${base}`;
}

/** A key that is equal for different spellings of one server address. */
export const baseKeyOf = (base: string) => normalizeBase(base).toLowerCase();

/** The trimmed text of an https address, or nothing. */
export function httpsUrl(value: unknown): string | undefined {
  const text = typeof value === 'string' ? value.trim() : '';
  return text.startsWith('https://') && parseUrl(text)?.protocol === 'https:' ? text : undefined;
}

/** A URL's host and port; the input itself if it is not a URL. */
export const hostOf = (base: string) => parseUrl(normalizeBase(base))?.host || base;

const privateIpv4 = [/^127\./, /^10\./, /^192\.168\./, /^169\.254\./, /^172\.(1[6-9]|2\d|3[01])\./];

function isPrivateIpv4(host: string): boolean {
  const [first = 0, second = 0] = host.split('.').map(Number);
  return privateIpv4.some((range) => range.test(host)) || (first === 100 && second >= 64 && second < 128);
}

/** Whether a host is this device or on a private network, where plain http is acceptable. */
function isPrivateHost(host: string): boolean {
  if (host.startsWith('[')) return /^\[(::1\]|fe[89ab][0-9a-f]:|f[cd][0-9a-f]{2}:)/i.test(host);
  if (/^\d+\.\d+\.\d+\.\d+$/.test(host)) return isPrivateIpv4(host);
  return !host.includes('.') || ['.localhost', '.local', `.${tailnetDomain}`].some((end) => host.endsWith(end));
}

/** Whether a credential may go to an address: over https anywhere, over plain http only within a private network. */
export function isSafeBase(base: string): boolean {
  const url = parseUrl(normalizeBase(base));
  return url?.protocol === 'https:' || (url?.protocol === 'http:' && isPrivateHost(url.hostname.toLowerCase()));
}

/** Whether an address leads each device to itself. */
export const isOwnDevice = (base: string) =>
  /^((.+\.)?localhost|127\.[\d.]+|0\.0\.0\.0|\[::1?\])$/.test(parseUrl(normalizeBase(base))?.hostname ?? '');

/**
 * Whether the browser keeps this page from an address: a page that came over https reaches plain http only on the device
 * itself. The phone shell has no such rule.
 */
export function isBlockedBase(base: string): boolean {
  const isSecurePage = globalThis.location?.protocol === 'https:' && !isNative();
  return isSecurePage && parseUrl(normalizeBase(base))?.protocol === 'http:' && !isOwnDevice(base);
}

export const isDemoMode = () => readStored(demoKey) === '1';
export const enterDemoMode = () => writeStored(demoKey, '1');

/** The address the user gave or a pairing brought, without the fallbacks. */
export const storedServerBase = () => normalizeBase(readStored(baseKey));
export const setServerBase = (base: string) => writeStored(baseKey, withoutSlash(base.trim()));

export const serverBaseEntry = (base: string): StoredEntry => [baseKey, withoutSlash(base.trim())];
/** What is stored when a server becomes the current one, which also ends the demo. */
export const newServerEntries = (base: string): StoredEntry[] => [serverBaseEntry(base), [demoKey, '']];

/** The current server's address, or empty. A page served from a server's own host derives it from its location. */
export function currentServerBase(): string {
  if (isDemoMode()) return demoServerBase;
  const stored = storedServerBase();
  if (stored || typeof location === 'undefined' || hostedAppHosts.includes(location.hostname)) return stored;
  const { protocol, hostname } = location;
  return hostname ? `${protocol}//${hostname}:${serverPort}` : '';
}

/** The URL path of an app path. The app is served at the root. */
export const withBasePath = (path: string) => `/${path.replace(/^\/+/, '')}`;

/** The path of the page that is open, as the router knows it. */
export const openPath = () => location.pathname;
