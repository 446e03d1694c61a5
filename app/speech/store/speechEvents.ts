import { createStore } from '~/lib/store';

/** Sent on the window just before a speed command. */
export const speedChangedEvent = 'mivora:speed-changed';
/** Sent on the window when the speech bar shows or hides. */
const speechBarEvent = 'mivora:speech-bar';

export function announceSpeedChange(): void {
  globalThis.dispatchEvent?.(new Event(speedChangedEvent));
}

/** Whether the speech bar is on screen. Change it with `setSpeechBarShown`. */
export const speechBarShown = createStore(false);

export const isSpeechBarShown = () => speechBarShown.get();

export function setSpeechBarShown(shown: boolean): void {
  if (shown === isSpeechBarShown()) return;
  speechBarShown.set(shown);
  globalThis.dispatchEvent?.(new Event(speechBarEvent));
}
