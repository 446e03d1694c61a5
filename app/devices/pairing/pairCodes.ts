import { makePairCode } from '~/core/api/devices/pairRequests';
import { errorText, statusOf } from '~/core/net/apiError';
import type { TextKey, Translate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { RelayError } from '~/shell/pairing/relay/relay';
import { normalizeRelayCode } from '~/shell/pairing/relay/relayCode';

const retryMs = 800;

/** A code as devices show it: "K7Q-2MX". */
export function formatPairCode(typed: string): string {
  const code = normalizeRelayCode(typed).slice(0, 6);
  return code.length > 3 ? `${code.slice(0, 3)}-${code.slice(3)}` : code;
}

/** Makes a pair code, and tries once more if no answer came. */
export const mintPairCodeRetrying: typeof makePairCode = (...request) =>
  makePairCode(...request).catch(async (error) => {
    if (statusOf(error) !== 0) throw error;
    await sleep(retryMs);
    return makePairCode(...request);
  });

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
