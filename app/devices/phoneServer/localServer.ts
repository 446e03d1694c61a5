import type { DeviceServerStatus } from '~/core/native/deviceServer';
import type { AdbSetupState } from '~/core/native/shell/adbSetup';
import { translate } from '~/i18n/runtime';

const localServerBase = 'http://127.0.0.1:8781';
const probeLimitMs = 2_000;

/** Whether a server runs on this phone. Any answer counts, so it needs no CORS headers. */
export const probeLocalServer = (): Promise<boolean> =>
  fetch(`${localServerBase}/healthz`, {
    mode: 'no-cors',
    cache: 'no-store',
    signal: AbortSignal.timeout(probeLimitMs),
  }).then(
    () => true,
    () => false,
  );

/** What still lets Android stop the server, and what to do about it. */
export function keepRunningNeeds(status: DeviceServerStatus, adb: AdbSetupState | null | undefined) {
  const { stage = 'idle', applied = false } = adb ?? {};
  // Where the limit cannot be read, a fix that was applied is trusted to have lifted it.
  const childLimit = status.childLimit ?? (applied ? false : null);
  return {
    childLimit,
    offersFix: !status.batteryExempt || childLimit !== false || stage !== 'idle',
    /** The phone had the fix and has lost its battery exemption since. */
    reapplies: status.termux && !status.batteryExempt && applied && (stage === 'idle' || stage === 'done'),
  };
}

/** The texts of the notifications through which the shell leads the setup. */
export const adbNotificationTexts = () => ({
  channel: translate('adb.noteChannel'),
  codeTitle: translate('adb.noteCodeTitle'),
  codeText: translate('adb.noteCodeText'),
  codeHint: translate('adb.noteCodeHint'),
  codeAction: translate('adb.noteCodeAction'),
  noPairing: translate('adb.noteNoPairing'),
  noConnect: translate('adb.noteNoConnect'),
  noTermux: translate('adb.noteNoTermux'),
  runningTitle: translate('adb.noteRunning'),
  doneTitle: translate('adb.noteDoneTitle'),
  doneText: translate('adb.noteDoneText'),
  failedTitle: translate('adb.noteFailedTitle'),
});
