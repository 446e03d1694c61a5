import { readJoinPending, readPairAsk } from '~/core/pairing/waits';
import { readRelayRequest } from './relay/relayRequest';

/** Whether this device has asked to be let in somewhere: the pairing page then waits for the answer. */
export const hasPendingRequest = () => Boolean(readJoinPending() ?? readPairAsk() ?? readRelayRequest());
