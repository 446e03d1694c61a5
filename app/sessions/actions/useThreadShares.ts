import { networkCapsFor, useNetworkCaps } from '~/core/phone/companion/networkCaps';
import type { ActionTarget } from './threadCommands';

/** How a chat's actions reach its network; null unless the phone bridges it. */
export const useThreadShares = ({ session, row }: ActionTarget) => networkCapsFor(useNetworkCaps(), session, row);
