import { ApiError, statusOf } from '~/core/model/apiError';
import { pairingWith } from '~/core/net/routing/byServer';
import { patchPairing } from '~/core/servers/pairings';
import { readDevices } from './changedDevices';

/** Reasons that hold only where the device is now, or until it is let in again. */
const passing: unknown[] = ['off_network', 'device_expired'];

/** Whether a server keeps its devices from this one because it may not pair others. */
export const isNotEnrolled = (error: unknown) =>
  error instanceof ApiError && statusOf(error) === 403 && !passing.includes(error.payload.code);

/** The devices of a server. Also stores whether this one may pair others there, which the answer reveals. */
export async function loadDevices(server: string, signal: AbortSignal) {
  const pairing = pairingWith(server);
  const note = (enrol: boolean) => pairing && patchPairing(pairing, { enrol });
  try {
    const answer = await readDevices(server, signal);
    await note(true);
    return answer;
  } catch (error) {
    if (isNotEnrolled(error)) await note(false);
    throw error;
  }
}
