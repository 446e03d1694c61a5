import { fetchPairRequest, makePairCode, type PairCode, type PairRequest } from '~/core/api/devices/pairRequests';
import { errorText, statusOf } from '~/core/model/apiError';
import type { ServerOptions } from '~/core/net/call';
import { linkForOthers } from '~/core/pairing/pair/ownAddress';
import { isOwnDevice } from '~/core/servers/serverBase';
import type { TextKey, Translate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { findRelayRequest, RelayError, type RelayFound } from '~/shell/pairing/relay/relay';
import { normalizeRelayCode } from '~/shell/pairing/relay/relayCode';

const retryMs = 800;

/** A code as devices show it: "K7Q-2MX". */
export function formatPairCode(typed: string): string {
  const code = normalizeRelayCode(typed).slice(0, 6);
  return code.length > 3 ? `${code.slice(0, 3)}-${code.slice(3)}` : code;
}

type NewDevice = Parameters<typeof makePairCode>[0];

/** Makes a pair code for another device, and tries once more if no answer came. */
export async function mintPairCodeRetrying(device: NewDevice, options: ServerOptions): Promise<PairCode> {
  const code = await makePairCode(device, options).catch(async (error) => {
    if (statusOf(error) !== 0) throw error;
    await sleep(retryMs, options.signal);
    return makePairCode(device, options);
  });
  const { links, server } = code;
  if (!server || !isOwnDevice(server.base)) return code;
  const { server: asked } = options;
  return { ...code, links: { app: linkForOthers(links.app, server.base, asked) }, server: { ...server, base: asked } };
}

/** The server has no pair requests, or none for this device to answer. */
export const isNotOffered = (error: unknown) => [403, 404, 405].includes(statusOf(error) ?? 0);

/** Finds the device that shows a code. It has asked the server, or else the relay. */
export async function findByCode(code: string, server: string): Promise<PairRequest | RelayFound> {
  let failure: unknown;
  const answer = await fetchPairRequest({ code }, { server }).catch((error) => {
    if (statusOf(error) === 403 || !isNotOffered(error)) failure = error;
  });
  if (answer?.request) return answer.request;
  return findRelayRequest({ code }).catch((error) => {
    // The device may wait at the server that has failed, or has refused to say.
    throw failure ?? error;
  });
}

type TextsByStatus = Partial<Record<number, TextKey>>;

function textFor(t: Translate, error: unknown, status: number | undefined, texts: TextsByStatus): string {
  const key = status === undefined ? undefined : texts[status];
  return key ? t(key) : errorText(error);
}

/** Why a pair request could not be read or answered. */
export const pairErrorText = (t: Translate, error: unknown) =>
  textFor(t, error, statusOf(error), {
    401: 'pairAsk.notSignedIn',
    403: 'pairAsk.notAllowed',
    404: 'pairAsk.goneHere',
    409: 'pairAsk.answered',
    410: 'pairAsk.lapsedHere',
  });

/** Why a request on the relay could not be found or answered. */
export const relayErrorText = (t: Translate, error: unknown, step: 'find' | 'answer') =>
  textFor(t, error, error instanceof RelayError ? error.status : undefined, {
    0: 'pairAsk.noRelay',
    404: step === 'find' ? 'pairAsk.noSuchCode' : 'pairAsk.lapsedHere',
    409: 'pairAsk.answered',
    429: 'pairAsk.tooMany',
  });
