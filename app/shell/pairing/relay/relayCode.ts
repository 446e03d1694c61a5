import { parseUrl, withoutSlash } from '~/core/servers/serverBase';
import { fromBase64, toBase64Url } from '~/lib/data/base64';
import { computeSha256 } from '~/lib/data/sha256';
import type { RelayRequest } from './relayRequest';

const codeForm = /^[A-Z0-9]{6}$/;
const typedForm = /^[a-z0-9]{3}[\s-]?[a-z0-9]{3}$/i;

/** Normalises a typed code to the relay's form. */
export const normalizeRelayCode = (code: string) =>
  code
    .normalize('NFKC')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '');

/** Names a new device's request. */
export interface RelayCode {
  code: string;
  /** The hash of the device's key. A typed code has none, nor has the link of an older app. */
  key?: string;
}

/** Parses scanned or typed text: a bare code, or the link in the new device's QR code. */
export function parseRelayCode(text: string): RelayCode | undefined {
  const given = text.normalize('NFKC').trim();
  const url = parseUrl(given);
  if (!url) return typedForm.test(given) ? { code: normalizeRelayCode(given) } : undefined;
  const code = normalizeRelayCode(url.searchParams.get('code') ?? '');
  const key = new URLSearchParams(url.hash.slice(1)).get('key') ?? undefined;
  return withoutSlash(url.pathname).endsWith('/pair') && codeForm.test(code) ? { code, key } : undefined;
}

const hashOf = (pub: string) => computeSha256(fromBase64(pub));

/** Identifies the new device's public key in its link: the relay, which hands over the key, never sees this. */
export const keyHash = (pub: string) => toBase64Url(hashOf(pub));

/** The link in the new device's QR code. */
export const relayPairLink = ({ relay, code, pub }: RelayRequest) =>
  `${relay}/pair?code=${normalizeRelayCode(code)}#key=${keyHash(pub)}`;

/** Without the letters that are easily taken for digits. */
const signs = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';

/** A hash of the public key for people, who compare it on both screens: 60 bits, as "K7Q2 MX4B 9TRW". */
export const keySigns = (pub: string) =>
  [...hashOf(pub).subarray(0, 12)]
    .map((byte, at) => (at > 0 && at % 4 === 0 ? ' ' : '') + signs.charAt(byte % signs.length))
    .join('');
