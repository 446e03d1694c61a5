import { type DragMode, isArmed, notchesIn, type Offset } from './followDrag';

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

export function runGesture(gesture: ShownGesture, options: KeyGestureOptions): void {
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
