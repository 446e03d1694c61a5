import * as v from 'valibot';
import { readSecure, writeSecure } from '~/core/pairing/secureStorage';
import { number, text } from '~/lib/data/fields';
import { parseStored } from '~/lib/store';
import { normalizeRelayCode } from './relayCode';

const requestKey = 'mivora.chat.pairRelay';

const relayRequest = v.object({
  /** The relay that was asked; the link to it stays the same. */
  relay: text,
  id: v.string(),
  /** Lets this device read the answer. */
  secret: v.string(),
  /** What this device shows to whoever lets it in. */
  code: v.string(),
  /** In ms since the epoch. */
  expires: number,
  /** The name that this device gave itself. */
  device: text,
  pub: v.string(),
  jwk: v.custom<JsonWebKey>((key) => typeof key === 'object' && key !== null),
});

/** This device's open request to be let in by any phone that is paired. */
export type RelayRequest = v.InferOutput<typeof relayRequest>;

export const readRelayRequest = () => parseStored(readSecure(requestKey), v.nullable(relayRequest), null);
export const keepRelayRequest = (request: RelayRequest) => writeSecure(requestKey, JSON.stringify(request));
export const clearRelayRequest = () => writeSecure(requestKey, '');

/** What the new device's picture holds. */
export const relayPairLink = ({ relay, code }: RelayRequest) => `${relay}/pair?code=${normalizeRelayCode(code)}`;
