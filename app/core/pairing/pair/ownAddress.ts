import { baseKeyOf, isOwnDevice, normalizeBase } from '~/core/servers/serverBase';
import { unpairedRequest } from './unpairedRequest';

// A server names the address by which it knows itself. Behind a proxy, that may lead nowhere, or to another server.

/** An address in another network may never answer. */
const limitMs = 5_000;

const isSecure = (base: string) => baseKeyOf(base).startsWith('https:');

/** A server's own address if a server answers there, too, else the one at which it has just answered. */
export async function reachableBase(own: string, worked: string): Promise<string> {
  const base = normalizeBase(own);
  const isLessSecure = isSecure(worked) && !isSecure(base);
  if (isLessSecure || baseKeyOf(base) === baseKeyOf(worked)) return worked;
  const signal = AbortSignal.timeout(limitMs);
  const answer = await unpairedRequest(base, '/enrol', undefined, signal).catch(() => undefined);
  return answer?.ok ? base : worked;
}

/** A server's link for another device, which an address such as "localhost" would lead to itself. */
export function linkForOthers(link: string, own: string, worked: string): string {
  const named = normalizeBase(own);
  if (!isOwnDevice(named)) return link;
  return link.replaceAll(named, worked).replaceAll(encodeURIComponent(named), encodeURIComponent(worked));
}
