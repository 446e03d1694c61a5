import { type BuildReport, sendBuildReport } from '~/core/api/devices/devices';
import { refreshDeviceRules } from '~/core/device/refreshRules';
import { isNative } from '~/core/native/bridge';
import { shellVersion } from '~/core/native/shell/shellVersion';
import { detectDeviceKind } from '~/core/pairing/deviceKind';
import { isPaired, readCurrentPairing } from '~/core/pairing/pairings';

declare const __BUILD__: string;
declare const __REVISION__: string;

let reported = '';

/** Tells the current server once what this device runs, and then asks it for the rules of such a device. */
export async function reportBuild(): Promise<void> {
  if (!isPaired()) return;
  const token = readCurrentPairing()?.token;
  // Another server may become the current one meanwhile: it is told by a report of its own.
  const isCurrent = () => readCurrentPairing()?.token === token;
  const report: BuildReport = {
    build: __BUILD__,
    sha: __REVISION__,
    platform: isNative() ? 'android' : 'web',
    shell: (await shellVersion()) ?? undefined,
    kind: await detectDeviceKind(),
  };
  if (!isCurrent()) return;
  const news = JSON.stringify([token, report]);
  if (news !== reported) {
    try {
      await sendBuildReport(report);
      reported = news;
    } catch {
      // The next start of the page tells it again.
    }
  }
  if (isCurrent()) await refreshDeviceRules();
}
