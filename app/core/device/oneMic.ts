import { isNative } from '~/core/native/bridge';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { createEvent } from '~/lib/store';

/** Why a microphone has to close: another tab has opened one, or nobody is at the page any more. */
export type MicLoss = 'elsewhere' | 'hidden';

const losses = createEvent<MicLoss>();

let otherTabs: BroadcastChannel | undefined;

/** Follows the other tabs and the page. The phone's shell has one page, which hears with the screen off, too. */
function follow(): void {
  if (otherTabs || isNative() || !globalThis.document || typeof BroadcastChannel === 'undefined') return;
  otherTabs = new BroadcastChannel('mivora.mic');
  otherTabs.onmessage = () => losses.emit('elsewhere');
  onPageVisibility((visible) => !visible && losses.emit('hidden'));
}

/**
 * There is one microphone in a browser, for one conversation. Calls the listener when it has to close here. Returns an
 * unsubscribe function.
 */
export function onMicLost(listener: (why: MicLoss) => void): () => void {
  follow();
  return losses.on(listener);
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

/** Call it when a microphone opens: those of the other tabs close. */
export function takeMic(): void {
  follow();
  otherTabs?.postMessage('open');
}
