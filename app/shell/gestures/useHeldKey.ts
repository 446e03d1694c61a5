import { type KeyboardEvent, useEffect, useRef } from 'react';

/** How long a finger or a key is down for a long press, in ms. */
export const longPressMs = 500;

/** Runs an action once a press has lasted for long enough. Returns a function that ends the wait. */
export function afterHold(action: () => void, ms = longPressMs): () => void {
  let timer = setTimeout(() => {
    // A busy page runs this late, and before a release that came in time. That gets its turn first.
    timer = setTimeout(action);
  }, ms);
  return () => clearTimeout(timer);
}

interface HeldKeyOptions {
  ms?: number;
  /** Called when the wait begins, and when it ends for any reason. */
  onHolding?: (holding: boolean) => void;
}

/**
 * Handlers for a control with a long press: Enter, or OK on a remote, runs its action when it is held. So a short press
 * counts only once the key comes up.
 */
export function useHeldKey(action?: () => void, { ms = longPressMs, onHolding }: HeldKeyOptions = {}) {
  const held = useRef<{ control: EventTarget; endWait: () => void }>(undefined);
  const end = () => {
    if (!held.current) return;
    held.current.endWait();
    held.current = undefined;
    onHolding?.(false);
  };
  useEffect(() => () => held.current?.endWait(), []);

  return {
    onKeyDown(event: KeyboardEvent) {
      const { key, altKey, ctrlKey, metaKey, shiftKey, target } = event;
      if (!action || event.defaultPrevented || key !== 'Enter' || altKey || ctrlKey || metaKey || shiftKey) return;
      event.preventDefault();
      if (event.repeat) return;
      const act = () => {
        end();
        action();
      };
      held.current = { control: target, endWait: afterHold(act, ms) };
      onHolding?.(true);
    },
    onKeyUp({ key, target }: KeyboardEvent) {
      if (key !== 'Enter' || target !== held.current?.control) return;
      end();
      if (target instanceof HTMLElement) target.click();
    },
    onBlur: end,
  };
}
