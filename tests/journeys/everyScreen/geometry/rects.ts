export type Rect = Readonly<Record<'left' | 'top' | 'right' | 'bottom', number>>;

export const widthOf = ({ left, right }: Rect) => right - left;
export const heightOf = ({ top, bottom }: Rect) => bottom - top;
export const middleOf = ({ left, top, right, bottom }: Rect) => ({ x: (left + right) / 2, y: (top + bottom) / 2 });

/** What two rectangles share. Its width or height is negative where they are apart. */
export const shared = (one: Rect, other: Rect): Rect => ({
  left: Math.max(one.left, other.left),
  top: Math.max(one.top, other.top),
  right: Math.min(one.right, other.right),
  bottom: Math.min(one.bottom, other.bottom),
});

export const isLargerThan = (rect: Rect, width: number, height = width) =>
  widthOf(rect) > width && heightOf(rect) > height;

/** Lies within the other, but for a pixel. */
export const isWithin = (inner: Rect, outer: Rect) =>
  inner.left >= outer.left - 1 &&
  inner.top >= outer.top - 1 &&
  inner.right <= outer.right + 1 &&
  inner.bottom <= outer.bottom + 1;

/** The pairs that share more than so many pixels both ways. */
export function overlappingPairs<T extends { rect: Rect }>(items: T[], width: number, height = width): [T, T][] {
  const fromTop = items.toSorted((one, other) => one.rect.top - other.rect.top);
  return fromTop.flatMap((one, index) => {
    const pairs: [T, T][] = [];
    for (let next = index + 1; next < fromTop.length; next++) {
      const other = fromTop[next];
      if (!other || other.rect.top > one.rect.bottom - height) break;
      if (isLargerThan(shared(one.rect, other.rect), width, height)) pairs.push([one, other]);
    }
    return pairs;
  });
}
