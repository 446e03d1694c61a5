import { useSyncExternalStore } from 'react';
import { createStore } from '~/lib/store';
import { BoxFocusTracker } from './BoxFocusTracker';

const boxFocused = createStore(false);
let followers = 0;
let tracker: BoxFocusTracker | undefined;

boxFocused.subscribe(() => document.documentElement.classList.toggle('box-focus', boxFocused.get()));

/** Follows whether the user is writing in a composer. The document is watched for as long as anyone follows. */
export function subscribeBoxFocus(listener: () => void): () => void {
  const unfollow = boxFocused.subscribe(listener);
  followers += 1;
  tracker ??= new BoxFocusTracker(boxFocused);
  return () => {
    unfollow();
    followers -= 1;
    if (followers) return;
    tracker?.stop();
    tracker = undefined;
  };
}

/** Whether the user is writing in a composer. */
export const useBoxFocus = (): boolean => useSyncExternalStore(subscribeBoxFocus, boxFocused.get, () => false);

/** Folds the composer at once, as after a send. */
export const clearBoxFocus = (): void => tracker?.clear();
