import { fromBase64, toBase64Url } from '~/lib/data/base64';
import { computeSha256 } from '~/lib/data/sha256';
import { normalizeRelayCode } from './relayCode';
import type { RelayRequest } from './relayRequest';

const hashOf = (pub: string) => computeSha256(fromBase64(pub));

/** Identifies the new device's public key in its link: the relay, which hands over the key, never sees this. */
export const keyHash = (pub: string) => toBase64Url(hashOf(pub));

/** The link in the new device's QR code. */
export const relayPairLink = ({ relay, code, pub }: RelayRequest) =>
  `${relay}/pair?code=${normalizeRelayCode(code)}#key=${keyHash(pub)}`;

/** Without the letters that are easily taken for digits. */
const signs = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';

/** The same for people, who compare it on both screens: 60 bits, as "K7Q2 MX4B 9TRW". */
export const keySigns = (pub: string) =>
  [...hashOf(pub).subarray(0, 12)]
    .map((byte, at) => (at > 0 && at % 4 === 0 ? ' ' : '') + signs.charAt(byte % signs.length))
    .join('');
