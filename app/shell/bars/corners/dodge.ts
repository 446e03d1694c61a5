export type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

/** A key that floats over the page. */
export interface FloatingKey {
  /** Where it stands when nothing is in its way. */
  home: Box;
  /** Where no place is free it stays at home, and covers something, instead of disappearing. */
  stays: boolean;
}

/** Something on the page that can be pressed or written in. */
export interface Obstacle extends Box {
  /** Not even a part of it may be covered. */
  whole: boolean;
}

/** What the placing of the keys asks of the window. */
export interface CornerView<Control> {
  height: number;
  /** Where the thread's own keys end, if it has any. */
  threadKeysEnd?: number;
  keys: FloatingKey[];
  /** What can be pressed at a point, on top or beneath. */
  controlsAt(x: number, y: number): Iterable<Control>;
  /** Nothing when the user can scroll it out from under a key. */
  obstacle(control: Control): Obstacle | undefined;
}

// In px.
const grid = 8;
const columnWidth = 16;
const edge = 4;
const inset = 3;
const gap = 6;
/** A control that is covered by less than this part of it can still be pressed. */
const coveredPart = 0.25;

/** Looks at the strip of the window in which the keys stand, point by point, or only where they are at home. */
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

/** Whether a box that has moved up or down lies in an obstacle's way. */
function isBlocked(box: Box, by: number, obstacle: Obstacle): boolean {
  const width = Math.min(box.right, obstacle.right) - Math.max(box.left, obstacle.left);
  const height = Math.min(box.bottom + by, obstacle.bottom) - Math.max(box.top + by, obstacle.top);
  if (width <= 0 || height <= 0) return false;
  const area = (obstacle.right - obstacle.left) * (obstacle.bottom - obstacle.top);
  return obstacle.whole || width * height >= coveredPart * area;
}

/** What a placed key is to the others: they also keep a distance. */
const around = ({ left, right, top, bottom }: Box): Obstacle => ({
  left: left - gap,
  right: right + gap,
  top: top - gap,
  bottom: bottom + gap,
  whole: true,
});

/** The fewest steps up or down that bring a box between two lines where nothing blocks it; up goes before down. */
function nearestFree(home: Box, obstacles: Obstacle[], highest: number, lowest: number): number | undefined {
  const first = Math.ceil((highest - home.top) / grid);
  const last = Math.floor((lowest - home.bottom) / grid);
  const blocked = new Uint8Array(Math.max(0, last - first + 1));
  for (const obstacle of obstacles) {
    // Only these steps reach it, so that a long list costs no more than its length.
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

/**
 * Finds each floating key a place where it covers no control: how far it moves from its home, in px. Nothing for a key
 * that has no place.
 */
export function dodgeCornerKeys<Control>(view: CornerView<Control>): (number | undefined)[] {
  if (!view.keys.length) return [];
  // Each look takes longer the more the page holds, and mostly no key has to leave its home.
  const atHome = placeKeys(view, findObstacles(view, true));
  return atHome.every((by) => by === 0) ? atHome : placeKeys(view, findObstacles(view, false));
}
