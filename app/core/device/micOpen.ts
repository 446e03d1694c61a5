import { apiRequest } from '~/core/net/request';
import { readCurrentPairing } from '~/core/pairing/pairings';

const beatMs = 10_000;
const longestHoldMs = 300_000;

interface MicOpenDoors {
  /** Whether a server can be told now. */
  canPost(): boolean;
  post(open: boolean): void;
}

/**
 * Tells that a microphone is open, again and again while anyone holds it open. Holds may overlap: the listener sees one
 * stretch from the first to the last.
 */
export function createMicOpenKeeper({ canPost, post }: MicOpenDoors) {
  let holds = 0;
  let told = false;
  let beat: ReturnType<typeof setInterval> | undefined;

  const tellOpen = () => {
    if (!canPost()) return;
    told = true;
    post(true);
  };
  const tellClosed = () => {
    clearInterval(beat);
    if (told) post(false);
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
  canPost: () => readCurrentPairing() !== null,
  post: (open) => void apiRequest('POST', '/device/mic', { open }, { keepalive: !open }).catch(() => {}),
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
