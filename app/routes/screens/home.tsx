import { useCurrentPairingKey } from '~/core/pairing/pairingHooks';
import { HomePage } from '~/lists/home/HomePage';

/** The page starts anew with another server or account, so that nothing of the last one stays on it. */
export default function HomeRoute() {
  return <HomePage key={useCurrentPairingKey()} />;
}
