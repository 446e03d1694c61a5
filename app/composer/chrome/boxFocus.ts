import { useSyncExternalStore } from 'react';
import { createStore } from '~/lib/store';
import { BoxFocusTracker } from './BoxFocusTracker';

const boxFocused = createStore(false);
let subscribers = 0;
let tracker: BoxFocusTracker | undefined;

function setBoxFocus(on: boolean): void {
  document.documentElement.classList.toggle('box-focus', on);
  boxFocused.set(on);
}

/** Subscribes to whether the user is writing in a composer. The tracker runs while there are subscribers. */
function subscribeBoxFocus(listener: () => void): () => void {
  const unsubscribe = boxFocused.subscribe(listener);
  subscribers += 1;
  tracker ??= new BoxFocusTracker(setBoxFocus);
  return () => {
    unsubscribe();
    subscribers -= 1;
    if (subscribers) return;
    tracker?.stop();
    tracker = undefined;
  };
}

/** Whether the user is writing in a composer. */
export const useBoxFocus = (): boolean => useSyncExternalStore(subscribeBoxFocus, boxFocused.get, () => false);

/** Folds the composer at once, as after a send. */
export const clearBoxFocus = (): void => tracker?.clear();
