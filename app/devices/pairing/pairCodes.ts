import { makePairCode } from '~/core/api/devices/pairRequests';
import { statusOf } from '~/core/net/apiError';
import { sleep } from '~/lib/time';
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
