import { isNative } from '~/core/native/bridge';

let otherTabs: BroadcastChannel | undefined;
/** Closes the microphone that was claimed last on this page. */
let closeHere: (() => void) | undefined;

function loseToOther(): void {
  const close = closeHere;
  closeHere = undefined;
  close?.();
}

/** Follows the other tabs. The phone's shell has one page. */
function follow(): void {
  if (otherTabs || isNative() || !globalThis.document || typeof BroadcastChannel === 'undefined') return;
  otherTabs = new BroadcastChannel('mivora.mic');
  otherTabs.onmessage = loseToOther;
}

/**
 * There is one microphone in a browser, for one conversation. Call this before you open it: whoever had it closes theirs,
 * on this page or in another tab. `close` has to close yours, and does nothing if that has happened already.
 */
export function claimMic(close: () => void): void {
  follow();
  loseToOther();
  closeHere = close;
  otherTabs?.postMessage('open');
}
