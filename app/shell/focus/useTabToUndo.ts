import { type RefObject, useEffect } from 'react';
import { focusOn } from './focusOn';
import { canHaveFocus, type FocusPlace, successorOf } from './places';
import { returnFocusFrom } from './trackFocus';

/**
 * While a toast offers Undo, the first Tab leads to its keys, which may come after a long list, and the next goes on from
 * where the focus was.
 */
export function useTabToUndo(toast: RefObject<HTMLElement | null>, undo: (() => void) | undefined): void {
  useEffect(() => {
    const box = toast.current;
    if (!undo || !box) return;
    let hasEntered = false;
    let from: FocusPlace | undefined;
    const onKeyDown = (event: KeyboardEvent) => {
      const keys = [...box.querySelectorAll('button')];
      const [first] = keys;
      if (event.key !== 'Tab' || event.defaultPrevented || !first || !canHaveFocus(first)) return;
      if (!hasEntered && !event.shiftKey && !box.contains(document.activeElement)) {
        hasEntered = true;
        from = returnFocusFrom(box);
        first.focus();
        event.preventDefault();
      } else if (document.activeElement === (event.shiftKey ? first : keys.at(-1))) {
        focusOn(from && successorOf(from, false));
        if (from && event.shiftKey) event.preventDefault();
        from = undefined;
      }
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [toast, undo]);
}
