import { isNative } from '~/core/device/bridge';

let otherTabs: BroadcastChannel | undefined;
/** Who has the microphone on this page, and how it is closed. */
let holder: { close(): void } | undefined;

function loseToOther(): void {
  const { close } = holder ?? {};
  close?.();
  holder = undefined;
}

/** Follows the other tabs. The phone's shell has one page. */
function follow(): void {
  if (otherTabs || isNative() || !globalThis.document || typeof BroadcastChannel === 'undefined') return;
  otherTabs = new BroadcastChannel('mivora.mic');
  otherTabs.onmessage = loseToOther;
}

/**
 * There is one microphone in a browser, for one conversation. Call this before you open it: whoever had it closes theirs,
 * on this page or in another tab. `close` has to close yours, and does nothing if that has happened already. The returned
 * function tells whether the microphone is still yours: whoever has lost it would close that of somebody else.
 */
export function claimMic(close: () => void): () => boolean {
  follow();
  loseToOther();
  const own = { close };
  holder = own;
  otherTabs?.postMessage('open');
  return () => holder === own;
}
