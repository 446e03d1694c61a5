import { useEffect } from 'react';
import { refreshDeviceRules } from '~/core/device/refreshRules';
import { onCurrentPairingChange } from '~/core/pairing/followCurrent';
import { onPageVisibility } from '~/lib/dom/visibility';
import { reportBuild } from './reportBuild';

/** Lets every server that becomes the current one know this device, and keeps the rules that it answers with fresh. */
export function useBuildReport(): void {
  useEffect(() => {
    void reportBuild();
    return onCurrentPairingChange(() => void reportBuild());
  }, []);
  useEffect(() => onPageVisibility((visible) => visible && void refreshDeviceRules()), []);
}
