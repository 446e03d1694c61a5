import { createStore } from '~/lib/store';

/** What has the focus without the user's doing. */
export const movedTo = createStore<HTMLElement | undefined>(undefined);
/** Whether the last key was one of an on-screen keyboard. Its users need no frame around what has the focus. */
export const screenKey = createStore(false);

export function focusOn(element: HTMLElement | undefined): void {
  // A title or a page as a whole takes the focus only once it has a tab index.
  if (element && element.tabIndex < 0) element.tabIndex = -1;
  element?.focus({ preventScroll: true, focusVisible: screenKey.get() ? false : undefined });
  movedTo.set(element);
}
