import * as v from 'valibot';
import { readSecure, writeSecure } from '~/core/servers/secureStorage';
import { number, text } from '~/lib/data/fields';
import { parseStored } from '~/lib/store';

const requestKey = 'mivora.chat.pairRelay';

const relayRequest = v.object({
  /** The relay that holds the request, even if the setting changes later. */
  relay: text,
  id: v.string(),
  /** Lets this device read the answer. */
  secret: v.string(),
  /** The code that this device shows to the approving phone. */
  code: v.string(),
  /** In ms since the epoch. */
  expires: number,
  /** The name that this device gave itself. */
  device: text,
  pub: v.string(),
  jwk: v.custom<JsonWebKey>((key) => typeof key === 'object' && key !== null),
});

/** This device's open request for approval by any paired phone. */
export type RelayRequest = v.InferOutput<typeof relayRequest>;

export const readRelayRequest = () => parseStored(readSecure(requestKey), v.nullable(relayRequest), null);
export const keepRelayRequest = (request: RelayRequest) => writeSecure(requestKey, JSON.stringify(request));
export const clearRelayRequest = () => writeSecure(requestKey, '');
