import type { Dispatch } from 'react';
import type { PairingState, PairingStep } from './pairingState';

/** What every way of pairing works with. */
export interface PairingDeps {
  state: PairingState;
  update: Dispatch<PairingStep>;
  /** Another server is paired beside the current one, which stays so. */
  adding: boolean;
  /** The page was opened from the demo. */
  demo: boolean;
}
