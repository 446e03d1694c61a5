import { useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useDemoMode, usePaired } from '~/core/pairing/pairingHooks';
import { heldShares } from '~/core/share/heldShares';
import { mergeShares } from '~/core/share/sharedWords';
import { isBubble } from '~/shell/bubble/bubble';

/** These pages move on by themselves once the app is paired. */
const pairingPaths = ['/pairing', '/welcome'];

/** Opens what was shared with the app before it was paired, as soon as it is. */
export function useHeldShares(): void {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const demo = useDemoMode();
  const isReady = usePaired() && !demo && !pairingPaths.includes(pathname);
  useEffect(() => {
    const held = heldShares.get();
    if (!isReady || !held.length || isBubble()) return;
    heldShares.set([]);
    void navigate('/share', { state: { share: mergeShares(held) } });
  }, [isReady, navigate]);
}
