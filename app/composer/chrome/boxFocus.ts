import { fedStore } from '~/lib/async/whileUsed';
import { createStore, useStore } from '~/lib/store';
import { BoxFocusTracker } from './BoxFocusTracker';

const boxFocused = createStore(false);
let tracker: BoxFocusTracker | undefined;

function setBoxFocus(on: boolean): void {
  document.documentElement.classList.toggle('box-focus', on);
  boxFocused.set(on);
}

const trackedFocus = fedStore(boxFocused, () => {
  const started = new BoxFocusTracker(setBoxFocus);
  tracker = started;
  return () => {
    started.stop();
    tracker = undefined;
  };
});

/** Whether the user is writing in a composer. */
export const useBoxFocus = (): boolean => useStore(trackedFocus);

/** Folds the composer at once, as after a send. */
export const clearBoxFocus = (): void => tracker?.clear();
