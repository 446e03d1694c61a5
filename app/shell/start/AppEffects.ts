import { useEffect } from 'react';
import { startRoomWarming } from '~/core/cache/warm';
import { useCurrentPairingKey, useDemoMode } from '~/core/pairing/pairingHooks';
import { startBlackReport } from '~/shell/bars/screenOff/blackReport';
import { useAssistKey } from './launch/useAssistKey';
import { useHandsFreeKey } from './launch/useHandsFreeKey';
import { useNotificationTaps } from './launch/useNotificationTaps';
import { useSharedItems } from './launch/useSharedItems';
import { startScreenStatePoll } from './screen/screenStatePoll';
import { useScreenContext } from './screen/useScreenContext';
import { useNotifier } from './useNotifier';

/** What runs for the whole life of the page, whatever it shows. */
export function AppEffects(): null {
  const demo = useDemoMode();
  const pairing = useCurrentPairingKey();

  useScreenContext();
  useNotifier();
  useEffect(() => (pairing && !demo ? startRoomWarming() : undefined), [pairing, demo]);
  useNotificationTaps();
  useAssistKey();
  useHandsFreeKey();
  useSharedItems();
  useEffect(() => {
    if (demo) return;
    startScreenStatePoll();
    startBlackReport();
  }, [demo]);
  return null;
}
