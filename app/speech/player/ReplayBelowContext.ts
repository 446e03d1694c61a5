import { createContext } from 'react';

/** The element under a thread's composer that the speech bar draws into; null outside a thread or in a read-only one. */
export const ReplayBelowContext = createContext<HTMLElement | null>(null);
