import * as v from 'valibot';
import { deviceName } from '~/core/pairing/thisDevice';
import { readCurrentPairing } from '~/core/servers/pairingStore';
import { httpsUrl, parseUrl, withoutSlash } from '~/core/servers/serverBase';
import { type NewPairing, pairingAnswer, storePairingAnswer } from './storeAnswer';
import { pairRefusal, unpairedRequest } from './unpairedRequest';

/** What a device needs to pair itself with a server. */
export interface PairLink {
  /** The server's address; empty when the link names none. */
  server: string;
  code: string;
  /** A URL that returns the address of this server after a move. */
  lookup?: string;
}

const pairCode = /^[\w-]{4,64}$/;

/** Parses a scanned, pasted or opened pair link; null if the text isn't one. */
export function parsePairLink(text: string): PairLink | null {
  const url = parseUrl(text.trim());
  if (!url) return null;
  const value = (...names: string[]) => names.map((name) => url.searchParams.get(name)).find(Boolean) ?? '';
  // Without a server in the link, the lookup would be stored for whichever one the user types.
  const link = (code: string, server: string, lookup?: string) =>
    pairCode.test(code) ? { server: withoutSlash(server.trim()), code, ...(server && lookup && { lookup }) } : null;

  const lookup = httpsUrl(value('lookup'));
  if (url.protocol === 'mivora:') return link(value('code', 'c'), value('server'), lookup);
  if (url.protocol !== 'https:' && url.protocol !== 'http:') return null;
  if (value('pair')) return link(value('pair'), value('server'), lookup);
  const [, folder] = /^(.*)\/pair$/.exec(withoutSlash(url.pathname)) ?? [];
  return folder === undefined ? null : link(value('c', 'code'), value('server') || url.origin + folder);
}

interface PairOptions {
  lookup?: string;
  keepCurrent?: boolean;
}

/** Posts a pairing request and stores the returned pairing. */
export async function postPairing(
  base: string,
  path: string,
  body: { device: string; [field: string]: string },
  options: PairOptions = {},
): Promise<NewPairing> {
  const before = readCurrentPairing()?.token;
  const answer = await unpairedRequest(base, path, body);
  const granted = v.safeParse(pairingAnswer, answer.body);
  if (!answer.ok || answer.body.ok !== true || !granted.success) throw pairRefusal(answer);
  // The user may have paired with another server meanwhile, and that choice is newer.
  const keepCurrent = options.keepCurrent || readCurrentPairing()?.token !== before;
  return storePairingAnswer(granted.output, { base, device: body.device, ...options, keepCurrent });
}

/** Pairs this device with a code. With `keepCurrent`, the current server stays current. */
export async function pairWithCode(
  { server, code, lookup }: PairLink,
  device = '',
  { keepCurrent = false } = {},
): Promise<NewPairing> {
  const body = { code: code.trim(), device: device || (await deviceName()) };
  return postPairing(server, '/pair', body, { lookup, keepCurrent });
}
