import { createStore } from '~/lib/store';

interface ActionToast {
  text: string;
  failed?: boolean;
  undo?: () => void;
  /** Called without a failure once the toast can be read: a notice that tells the same goes. */
  report?: (failure?: Error) => void;
}

/** How the last action on a thread went. It waits for the next list if none is open. */
export const actionToast = createStore<ActionToast | undefined>(undefined);
