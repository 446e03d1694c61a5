import { post, rawAnswer } from '~/core/net/call';
import { currentServerBase } from '~/core/servers/serverBase';
import { createStore } from '~/lib/store';

/** Whether this device holds back the threads' replies, to read them in their turn. Change it with `setThreadsHeld`. */
export const threadsHeld = createStore(false);

const holdThreads = (held: boolean) => post('/threads/hold', { held }, rawAnswer, { server: currentServerBase() });

/** Holds the threads' replies back or lets them go, here and on the server. */
export function setThreadsHeld(held: boolean): void {
  if (held === threadsHeld.get()) return;
  // A server that misses this learns it from the next stream that is opened.
  holdThreads(held).catch(() => {});
  threadsHeld.set(held);
}

/** Calls the listener when the hold ends. Returns an unsubscribe function. */
export const onThreadsReleased = (listener: () => void): (() => void) =>
  threadsHeld.subscribe(() => threadsHeld.get() || listener());
