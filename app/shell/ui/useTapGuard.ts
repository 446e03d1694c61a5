import { useLayoutEffect, useRef } from 'react';

/** How long keys must have stood there before a press can be meant for them. */
const settleMs = 800;

/**
 * Tells a press that was aimed at what stood there before: the keys have appeared, or have come to mean something else,
 * only just now. `wasThere`: they stood in the same place before, on the page that led here.
 */
export function useTapGuard(meaning?: string | boolean, wasThere = false) {
  const since = useRef(0);
  const isNew = useRef(!wasThere);
  const restart = () => {
    since.current = Date.now();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts again when `meaning` changes
  useLayoutEffect(() => {
    if (isNew.current) restart();
    isNew.current = true;
  }, [meaning]);
  const isEarly = () => {
    const age = Date.now() - since.current;
    // Below zero if the device's clock was set back.
    return age >= 0 && age < settleMs;
  };
  return {
    isEarly,
    restart,
    /** Runs an action, unless it is too early. */
    guarded(action: () => unknown) {
      if (!isEarly()) action();
    },
  };
}
