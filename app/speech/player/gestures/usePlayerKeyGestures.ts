import { type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { hapticTick } from '~/core/native/haptics';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { isMainPress, type PointerAt } from '~/shell/gestures/press';
import { swallowNextClick } from '~/shell/gestures/swallowClick';
import { afterHold, useHeldKey } from '~/shell/gestures/useHeldKey';
import { type DragMode, followDrag, isArmed, notchesIn, type Offset, tickArmed, tickNotch } from './followDrag';

const mostNotches = 20;
const diagonalPx = 56;

type Diagonal = 'prevChat' | 'nextChat' | 'unheard' | 'heard';
type Direction = 1 | -1;

/** What a player's main key does when it is dragged or held. */
export interface KeyGestureOptions extends Partial<Record<Diagonal | 'start' | 'end' | 'hold', () => void>> {
  /** Sideways notches; positive to the right. */
  steps(n: number): unknown;
  canStep?(direction: Direction): boolean;
  /** Notches up (positive) and down, in place of `start` and `end`. */
  vertical?: { can(direction: Direction): boolean; steps(n: number): unknown };
}

/** What lifting the finger now would do. */
export type ShownGesture = { kind: 'side' | 'vert'; n: number } | { kind: Diagonal | 'start' | 'end'; n?: undefined };

function diagonalOf(dx: number, dy: number): Diagonal | null {
  if (Math.min(Math.abs(dx), Math.abs(dy)) < diagonalPx) return null;
  const degrees = (Math.atan2(Math.abs(dy), Math.abs(dx)) * 180) / Math.PI;
  if (degrees < 30 || degrees > 60) return null;
  if (dy < 0) return dx < 0 ? 'prevChat' : 'nextChat';
  return dx < 0 ? 'unheard' : 'heard';
}

function allowedNotches(px: number, can?: (direction: Direction) => boolean): number {
  const n = Math.max(-mostNotches, Math.min(mostNotches, notchesIn(px)));
  return n !== 0 && can?.(n > 0 ? 1 : -1) === false ? 0 : n;
}

/** The gesture that a drag has reached; null when lifting would do nothing and there is nothing to show. */
export function gestureAt(mode: DragMode, { dx, dy }: Offset, options: KeyGestureOptions): ShownGesture | null {
  const diagonal = diagonalOf(dx, dy);
  if (diagonal) return options[diagonal] ? { kind: diagonal } : null;
  if (mode === 'side') return { kind: 'side', n: allowedNotches(dx, options.canStep) };
  if (options.vertical) return { kind: 'vert', n: allowedNotches(-dy, options.vertical.can) };
  const kind = mode === 'up' ? 'start' : 'end';
  return options[kind] && isArmed(mode, dy) ? { kind } : null;
}

function runGesture(gesture: ShownGesture, options: KeyGestureOptions): void {
  if (gesture.n === undefined) options[gesture.kind]?.();
  else if (gesture.n !== 0) (gesture.kind === 'side' ? options : options.vertical)?.steps(gesture.n);
}

const badges: Partial<Record<ShownGesture['kind'], string>> = {
  heard: '✓',
  unheard: '●',
  prevChat: '‹',
  nextChat: '›',
};

/** The text on the key during a gesture. */
export function gestureBadge(shown: ShownGesture | null): string {
  if (!shown) return '';
  if (shown.kind !== 'side') return badges[shown.kind] ?? '';
  if (shown.n === 0) return '0';
  return shown.n > 0 ? `+${shown.n}` : `−${-shown.n}`;
}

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
  const endWait = options().hold && afterHold(hold);
  const stopFollowing = followDrag(start, {
    move(mode, offset) {
      endWait?.();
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
    endWait?.();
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
  const heldKey = useHeldKey(options.hold);

  const handlers = {
    ...heldKey,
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
