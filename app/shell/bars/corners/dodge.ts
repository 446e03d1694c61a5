import type { Box } from '~/lib/dom/layout';

/** A key that floats over the page. */
export interface FloatingKey {
  /** Its default position. */
  home: Box;
  /** With no free position it stays at `home`, covering something, instead of being hidden. */
  stays: boolean;
}

/** A control that a key should not cover. */
export interface Obstacle extends Box {
  /** Not even a part of it may be covered. */
  whole: boolean;
}

/** What the placement needs to know about the window. */
export interface CornerView<Control> {
  height: number;
  /** The bottom edge of the thread's own keys, if it has any. */
  threadKeysEnd?: number;
  keys: FloatingKey[];
  /** All controls at a point, including covered ones. */
  controlsAt(x: number, y: number): Iterable<Control>;
  /** Undefined when the user can scroll the control out from under a key. */
  obstacle(control: Control): Obstacle | undefined;
}

// In px.
const grid = 8;
const columnWidth = 16;
const edge = 4;
const inset = 3;
const gap = 6;
/** A control is still usable when less than this fraction of it is covered. */
const coveredPart = 0.25;

/** Samples the keys' column of the window for controls, or only the keys' default positions. */
function findObstacles<Control>(
  { height, keys, controlsAt, obstacle }: CornerView<Control>,
  onlyAtHome: boolean,
): Obstacle[] {
  const left = Math.min(...keys.map(({ home }) => home.left)) + inset;
  const width = Math.max(...keys.map(({ home }) => home.right)) - inset - left;
  const columns = Math.max(1, Math.ceil(width / columnWidth));
  const found = new Set<Control>();
  const isAtHome = (y: number) => keys.some(({ home }) => y > home.top - grid && y < home.bottom + grid);
  for (let y = 1; y < height; y += grid) {
    if (onlyAtHome && !isAtHome(y)) continue;
    for (let column = 0; column <= columns; column += 1) {
      for (const control of controlsAt(left + (width * column) / columns, y)) found.add(control);
    }
  }
  return [...found].flatMap((control) => obstacle(control) ?? []);
}

/** Whether a box, shifted vertically, covers too much of an obstacle. */
function isBlocked(box: Box, by: number, obstacle: Obstacle): boolean {
  const width = Math.min(box.right, obstacle.right) - Math.max(box.left, obstacle.left);
  const height = Math.min(box.bottom + by, obstacle.bottom) - Math.max(box.top + by, obstacle.top);
  if (width <= 0 || height <= 0) return false;
  const area = (obstacle.right - obstacle.left) * (obstacle.bottom - obstacle.top);
  return obstacle.whole || width * height >= coveredPart * area;
}

/** A placed key as an obstacle for the others, with a gap around it. */
const around = ({ left, right, top, bottom }: Box): Obstacle => ({
  left: left - gap,
  right: right + gap,
  top: top - gap,
  bottom: bottom + gap,
  whole: true,
});

/** The smallest vertical shift, in grid steps, to a free position between two limits. Up wins a tie. */
function nearestFree(home: Box, obstacles: Obstacle[], highest: number, lowest: number): number | undefined {
  const first = Math.ceil((highest - home.top) / grid);
  const last = Math.floor((lowest - home.bottom) / grid);
  const blocked = new Uint8Array(Math.max(0, last - first + 1));
  for (const obstacle of obstacles) {
    // Only the steps that overlap this obstacle are checked, which keeps the cost linear.
    const to = Math.min(last, Math.floor((obstacle.bottom - home.top) / grid));
    for (let step = Math.max(first, Math.ceil((obstacle.top - home.bottom) / grid)); step <= to; step += 1) {
      if (isBlocked(home, step * grid, obstacle)) blocked[step - first] = 1;
    }
  }
  let nearest: number | undefined;
  for (const [at, isTaken] of blocked.entries()) {
    const step = first + at;
    if (!isTaken && (nearest === undefined || Math.abs(step) < Math.abs(nearest))) nearest = step;
  }
  return nearest;
}

/** How far each key moves from its home to clear the obstacles, in px. */
function placeKeys(
  { height, threadKeysEnd, keys }: CornerView<unknown>,
  obstacles: Obstacle[],
): (number | undefined)[] {
  const underThreadKeys = threadKeysEnd === undefined ? edge : threadKeysEnd + gap;

  const place = ({ home, stays }: FloatingKey): number | undefined => {
    const highest = home.top >= underThreadKeys ? underThreadKeys : edge;
    const step = nearestFree(home, obstacles, highest, height - edge) ?? (stays ? 0 : undefined);
    if (step === undefined) return undefined;
    const by = step * grid;
    obstacles.push(around({ ...home, top: home.top + by, bottom: home.bottom + by }));
    return by;
  };

  const offsets = new Map<FloatingKey, number | undefined>();
  for (const key of [...keys].sort((one, other) => one.home.top - other.home.top)) offsets.set(key, place(key));
  return keys.map((key) => offsets.get(key));
}

/** Returns each floating key's vertical offset in px at which it covers no control, or undefined if there is none. */
export function dodgeCornerKeys<Control>(view: CornerView<Control>): (number | undefined)[] {
  if (!view.keys.length) return [];
  // Sampling is slow on a long page, and usually no key has to move.
  const atHome = placeKeys(view, findObstacles(view, true));
  return atHome.every((by) => by === 0) ? atHome : placeKeys(view, findObstacles(view, false));
}
