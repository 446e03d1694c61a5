import * as v from 'valibot';
import { deviceName } from '~/core/pairing/deviceNames';
import { readCurrentPairing } from '~/core/pairing/pairings';
import type { PairLink } from './links';
import { type NewPairing, pairingAnswer, storePairingAnswer } from './storeAnswer';
import { pairRefusal, unpairedRequest } from './unpairedRequest';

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
