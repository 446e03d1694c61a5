import { useEffect } from 'react';
import { type BuildReport, sendBuildReport } from '~/core/api/devices/devices';
import { isNative } from '~/core/device/bridge';
import { refreshDeviceRules } from '~/core/native/rules';
import { shellVersion } from '~/core/native/shell/shellVersion';
import { detectDeviceKind } from '~/core/pairing/thisDevice';
import { onCurrentPairingChange } from '~/core/servers/pairingHooks';
import { readCurrentPairing } from '~/core/servers/pairingStore';
import { isPaired } from '~/core/servers/pairings';
import { onPageVisibility } from '~/lib/dom/visibility';

declare const __BUILD__: string;
declare const __REVISION__: string;

let reported = '';

/** Reports this device's build to the current server once, and then fetches the device rules. */
export async function reportBuild(): Promise<void> {
  if (!isPaired()) return;
  const token = readCurrentPairing()?.token;
  // The current server may change meanwhile; the new one gets its own report.
  const isCurrent = () => readCurrentPairing()?.token === token;
  const report: BuildReport = {
    build: __BUILD__,
    sha: __REVISION__,
    platform: isNative() ? 'android' : 'web',
    shell: (await shellVersion()) ?? undefined,
    kind: await detectDeviceKind(),
  };
  if (!isCurrent()) return;
  const fingerprint = JSON.stringify([token, report]);
  if (fingerprint !== reported) {
    try {
      await sendBuildReport(report);
      reported = fingerprint;
    } catch {
      // The next start reports again.
    }
  }
  if (isCurrent()) await refreshDeviceRules();
}

/** Reports the build to each server that becomes the current one, and keeps the device rules fresh. */
export function useBuildReport(): void {
  useEffect(() => {
    void reportBuild();
    return onCurrentPairingChange(() => void reportBuild());
  }, []);
  useEffect(() => onPageVisibility((visible) => visible && void refreshDeviceRules()), []);
}
