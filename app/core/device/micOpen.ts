import { post, whole } from '~/core/api/call';
import { readCurrentPairing } from '~/core/pairing/pairings';

const beatMs = 10_000;
const longestHoldMs = 300_000;

interface MicOpenDeps {
  /** Whether a server can be told now. */
  canTell(): boolean;
  tell(open: boolean): void;
}

/**
 * Tells that a microphone is open, again and again while anyone holds it open. Holds may overlap: the listener sees one
 * stretch from the first to the last.
 */
export function createMicOpenKeeper({ canTell, tell }: MicOpenDeps) {
  let holds = 0;
  let told = false;
  let beat: ReturnType<typeof setInterval> | undefined;

  const tellOpen = () => {
    if (!canTell()) return;
    told = true;
    tell(true);
  };
  const tellClosed = () => {
    clearInterval(beat);
    if (told) tell(false);
    told = false;
  };

  return {
    /** Starts a hold and answers how to end it. A hold that is forgotten ends by itself. */
    open(): () => void {
      holds += 1;
      if (holds === 1) {
        tellOpen();
        beat = setInterval(tellOpen, beatMs);
      }
      let held = true;
      const release = () => {
        if (!held) return;
        held = false;
        clearTimeout(limit);
        holds -= 1;
        if (!holds) tellClosed();
      };
      const limit = setTimeout(release, longestHoldMs);
      return release;
    },
    isOpen: () => holds > 0,
    /** The page goes away: nobody could tell later that the microphone is closed. */
    unload: tellClosed,
  };
}

/** Lets the user's server know while this device may be hearing the user. */
export const micOpenKeeper = createMicOpenKeeper({
  canTell: () => readCurrentPairing() !== null,
  tell: (open) => void post('/device/mic', { open }, whole, { keepalive: !open }).catch(() => {}),
});

globalThis.addEventListener?.('pagehide', micOpenKeeper.unload);

/** Tells that the microphone is open until the answered function is called. */
export const openMicHold = micOpenKeeper.open;

export async function withMicOpen<T>(task: () => Promise<T>): Promise<T> {
  const release = openMicHold();
  try {
    return await task();
  } finally {
    release();
  }
}
