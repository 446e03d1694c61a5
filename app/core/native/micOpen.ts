import { post, rawAnswer } from '~/core/net/call';
import { readCurrentPairing } from '~/core/servers/pairingStore';
import { currentServerBase } from '~/core/servers/serverBase';

const beatMs = 10_000;
const longestHoldMs = 300_000;

interface MicOpenDeps {
  /** Whether there is a server to report to. */
  canReport(): boolean;
  report(open: boolean): void;
}

/** Reports an open microphone with a heartbeat while any hold is active. Overlapping holds count as one period. */
export function createMicOpenKeeper({ canReport, report }: MicOpenDeps) {
  let holds = 0;
  let reported = false;
  let beat: ReturnType<typeof setInterval> | undefined;

  const reportOpen = () => {
    if (!canReport()) return;
    reported = true;
    report(true);
  };
  const reportClosed = () => {
    clearInterval(beat);
    if (reported) report(false);
    reported = false;
  };

  return {
    /** Starts a hold and returns a function that releases it. A forgotten hold expires by itself. */
    open(): () => void {
      holds += 1;
      if (holds === 1) {
        reportOpen();
        beat = setInterval(reportOpen, beatMs);
      }
      let held = true;
      const release = () => {
        if (!held) return;
        held = false;
        clearTimeout(limit);
        holds -= 1;
        if (!holds) reportClosed();
      };
      const limit = setTimeout(release, longestHoldMs);
      return release;
    },
    isOpen: () => holds > 0,
    /** Call on unload: it is the last chance to report the microphone as closed. */
    unload: reportClosed,
  };
}

/** Lets the user's server know while this device may be hearing the user. */
const micOpenKeeper = createMicOpenKeeper({
  canReport: () => readCurrentPairing() !== null,
  report: (open) =>
    void post('/device/mic', { open }, rawAnswer, { server: currentServerBase(), keepalive: !open }).catch(() => {}),
});

export const isMicOpen = micOpenKeeper.isOpen;

/** Reports the microphone as open until the returned function is called. */
export function openMicHold(): () => void {
  // Adding the same listener again has no effect.
  globalThis.addEventListener?.('pagehide', micOpenKeeper.unload);
  return micOpenKeeper.open();
}

export async function withMicOpen<T>(task: () => Promise<T>): Promise<T> {
  const release = openMicHold();
  try {
    return await task();
  } finally {
    release();
  }
}
