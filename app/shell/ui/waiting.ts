import { createContext, use } from 'react';

/** Everything inside that can be changed or pressed waits for a request. */
export const WaitingContext = createContext(false);

/** Whether a control waits: for a request of its own, or because all around it does. */
export function useWaits(own = false): boolean {
  return use(WaitingContext) || own;
}
