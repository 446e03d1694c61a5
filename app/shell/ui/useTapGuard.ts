import { useLayoutEffect, useRef } from 'react';
import type { Id } from '~/lib/data/fields';
import { steadyNow } from '~/lib/time';

/** How long keys must have stood there before a press can be meant for them. */
const settleMs = 800;

/**
 * Tells a press that was aimed at what stood there before: the keys have appeared, or have come to mean something else,
 * only just now. `wasThere`: they stood in the same place before, on the page that led here. It is asked once what they
 * replace has gone.
 */
export function useTapGuard(meaning?: Id | boolean, wasThere?: () => boolean) {
  const since = useRef(0);
  const isMounted = useRef(false);
  const restart = () => {
    since.current = steadyNow();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts again when `meaning` changes
  useLayoutEffect(() => {
    if (isMounted.current || !wasThere?.()) restart();
    isMounted.current = true;
  }, [meaning]);
  const isEarly = () => steadyNow() - since.current < settleMs;
  return {
    isEarly,
    restart,
    /** Runs an action, unless it is too early. */
    guarded(action: () => unknown) {
      if (!isEarly()) action();
    },
  };
}
