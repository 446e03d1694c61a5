const event = 'mivora:hands-free-hold';

/** Asks the thread view to turn hands-free on or off, as a hold on its mic key does. */
export const requestHandsFreeHold = () => void dispatchEvent(new Event(event));

/** Returns an unsubscribe function. */
export function onHandsFreeHold(listener: () => void): () => void {
  addEventListener(event, listener);
  return () => removeEventListener(event, listener);
}
