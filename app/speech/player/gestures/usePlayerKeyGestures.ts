import { type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { hapticTick } from '~/core/native/haptics';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { isMainPress, type PointerAt } from '~/shell/gestures/press';
import { swallowNextClick } from '~/shell/gestures/swallowClick';
import { followDrag, tickArmed, tickNotch } from './followDrag';
import { gestureAt, type KeyGestureOptions, runGesture, type ShownGesture } from './keyGesture';

const holdMs = 500;
const holdTickMs = 24;

const isArmedAction = (gesture: ShownGesture | null) => gesture !== null && gesture.n === undefined;

function tickChange(before: ShownGesture | null, now: ShownGesture | null): void {
  if (isArmedAction(before) || isArmedAction(now)) tickArmed(isArmedAction(now));
  else if (now && now.n !== (before?.n ?? 0)) tickNotch();
}

interface GestureDeps {
  options(): KeyGestureOptions;
  show(gesture: ShownGesture | null): void;
  /** The press has become a drag, so it is no tap. */
  onDrag(): void;
}

/** Follows one press on the key. Returns a function that drops it. */
function followGesture(start: PointerAt, { options, show, onDrag }: GestureDeps): () => void {
  let reached: ShownGesture | null = null;
  const holdTimer = options().hold ? setTimeout(hold, holdMs) : undefined;
  const stopFollowing = followDrag(start, {
    move(mode, offset) {
      clearTimeout(holdTimer);
      onDrag();
      const next = gestureAt(mode, offset, options());
      if (next?.kind === reached?.kind && next?.n === reached?.n) return;
      tickChange(reached, next);
      reached = next;
      show(next);
    },
    end(cancelled) {
      drop();
      if (reached && !cancelled) runGesture(reached, options());
    },
  });

  function drop() {
    clearTimeout(holdTimer);
    stopFollowing();
    show(null);
  }

  function hold() {
    drop();
    // The action may move the key, and then the click would hit whatever is under the finger.
    swallowNextClick();
    hapticTick(holdTickMs);
    options().hold?.();
  }

  return drop;
}

/** Drag and hold gestures for a player's main key. Spread `props` on it; nothing runs until the finger lifts. */
export function usePlayerKeyGestures(enabled: boolean, options: KeyGestureOptions) {
  const [shown, setShown] = useState<ShownGesture | null>(null);
  const latest = useRef(options);
  const drop = useRef<() => void>(undefined);
  const dragged = useRef(false);
  useEffect(() => {
    latest.current = options;
  });
  useEffect(() => (enabled ? () => drop.current?.() : undefined), [enabled]);

  const handlers = {
    'data-no-sheet-drag': '',
    'data-no-seek': '',
    'data-sentence-drag': '',
    onPointerDown(event: PointerEvent) {
      preventWhileKeyboardUp(event);
      dragged.current = false;
      if (!isMainPress(event)) return;
      drop.current?.();
      drop.current = followGesture(event.nativeEvent, {
        options: () => latest.current,
        show: setShown,
        onDrag: () => {
          dragged.current = true;
        },
      });
    },
    onClickCapture(event: MouseEvent) {
      // A click with `detail` 0 comes from the keyboard, not from a drag.
      if (dragged.current && event.detail > 0) event.stopPropagation();
      dragged.current = false;
    },
    onContextMenu: (event: MouseEvent) => event.preventDefault(),
  };
  const props: Partial<typeof handlers> = enabled ? handlers : {};
  return { props, shown, held: shown !== null };
}
