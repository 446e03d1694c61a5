import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { keepRowChanges } from '~/core/cache/lists';
import { startRoomWarming } from '~/core/cache/warm';
import { setWebViewInspectable, useInspectable } from '~/core/native/shell/inspectable';
import { useAdvancedMode } from '~/core/net/features/advancedMode';
import { useCurrentPairingKey, useDemoMode } from '~/core/pairing/pairingHooks';
import { watchHoldChanges } from '~/core/sessions/holds/holds';
import { unpocketAll } from '~/core/thread/pocket';
import { startBlackReport } from '~/shell/bars/screenOff/blackReport';
import { useDpad } from '~/shell/dpad/useDpad';
import { useKeptFocus } from '~/shell/focus/useKeptFocus';
import { ignoreStraySecondTaps } from '~/shell/gestures/secondTap';
import { useScrollPlaces } from '~/shell/nav/scroll/scrollPlaces';
import { useHeldShares } from './launch/useHeldShares';
import { useBuildReport } from './reportBuild';
import { startScreenStatePoll } from './screen/screenStatePoller';
import { useScreenContext } from './screen/useScreenContext';
import { usePinchTextSize } from './textSize/usePinchTextSize';
import { useNotifier } from './useNotifier';
import { useWhenVisible } from './useWhenVisible';

/** Effects that run for the life of the page and can wait until the first screen shows. */
export function AppEffects(): null {
  const demo = useDemoMode();
  const pairing = useCurrentPairingKey();

  useKeptFocus(useLocation().pathname);
  useScrollPlaces();
  useDpad();
  usePinchTextSize();
  useInspectSwitch();
  useBuildReport();
  useWhenVisible(unpocketAll);
  useScreenContext();
  useNotifier();
  useHeldShares();
  useEffect(ignoreStraySecondTaps, []);
  useEffect(keepRowChanges, []);
  useEffect(watchHoldChanges, []);
  useEffect(() => (pairing && !demo ? startRoomWarming() : undefined), [pairing, demo]);
  useEffect(() => {
    if (demo) return;
    startScreenStatePoll();
    startBlackReport();
  }, [demo]);
  return null;
}

/** Enables remote debugging of the web view while the user has switched it on. */
function useInspectSwitch(): void {
  const inspectable = useInspectable();
  const on = useAdvancedMode() && inspectable;
  useEffect(() => setWebViewInspectable(on), [on]);
}
