import { createStore } from '~/lib/store';

/** Whether this device holds back the threads' replies, to read them in their turn. The speech side sets it. */
export const threadsHeld = createStore(false);

/** Tells when the hold ends. Returns an unsubscribe function. */
export const onThreadsReleased = (listener: () => void): (() => void) =>
  threadsHeld.subscribe(() => threadsHeld.get() || listener());
