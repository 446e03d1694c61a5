import { isNative } from '~/core/native/bridge';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';

/** Why a microphone has to close: another one was opened, or nobody is at the page any more. */
export type MicLoss = 'elsewhere' | 'hidden';

let otherTabs: BroadcastChannel | undefined;
/** Closes the microphone that was claimed last on this page. */
let closeHere: ((why: MicLoss) => void) | undefined;

function loseToOther(): void {
  const close = closeHere;
  closeHere = undefined;
  close?.('elsewhere');
}

/** Follows the other tabs and the page. The phone's shell has one page, which hears with the screen off, too. */
function follow(): void {
  if (otherTabs || isNative() || !globalThis.document || typeof BroadcastChannel === 'undefined') return;
  otherTabs = new BroadcastChannel('mivora.mic');
  otherTabs.onmessage = loseToOther;
  onPageVisibility((visible) => !visible && closeHere?.('hidden'));
}

/**
 * There is one microphone in a browser, for one conversation. Call this before you open it: whoever had it closes theirs,
 * on this page or in another tab. `close` has to close yours, and does nothing if that has happened already.
 */
export function claimMic(close: (why: MicLoss) => void): void {
  follow();
  loseToOther();
  closeHere = close;
  otherTabs?.postMessage('open');
}

/** Resolves once somebody may be at the page. */
export async function pageShown(): Promise<void> {
  if (isNative() || isPageVisible()) return;
  await new Promise<void>((resolve) => {
    const stop = onPageVisibility((visible) => {
      if (!visible) return;
      stop();
      resolve();
    });
  });
}
