/*
 * Tests the storage probe and its figures against an in-memory area, so no browser storage is
 * touched.
 */
import { expect, test } from 'vitest';
import { isStorageInTrouble, percentFull, probeStorage } from './storageFigures';

function areaOf(items: Record<string, string>) {
  const stored = new Map(Object.entries(items));
  return {
    // A getter, so the length follows later writes and removals.
    get length() {
      return stored.size;
    },
    key: (index: number) => [...stored.keys()][index] ?? null,
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  };
}

const refuse = (): never => {
  throw new DOMException('full', 'QuotaExceededError');
};

// The sizes are a 2, b 5, c 2 and d 3, which make 12. The stable sort keeps a before c, so a takes
// third place.
test('counts keys and values, names the three largest, and leaves nothing behind', () => {
  const area = areaOf({ a: '1', b: '1234', c: '1', d: '12' });
  const report = probeStorage(() => area);
  expect(report).toMatchObject({ count: 4, chars: 12, refused: undefined });
  expect(report.largest.map(({ key }) => key)).toEqual(['b', 'd', 'a']);
  expect(area.length).toBe(4);
});

// The cases are a write that vanishes, a write that throws and an area that cannot be opened.
test.each([
  [() => ({ ...areaOf({ a: '' }), setItem: () => {} }), { count: 1, refused: 'not kept' }],
  [() => ({ ...areaOf({ a: '' }), setItem: refuse }), { count: 1, refused: 'QuotaExceededError' }],
  [refuse, { count: 0, refused: 'QuotaExceededError' }],
])('says why saving fails (%#)', (getArea, report) => {
  expect(probeStorage(getArea)).toMatchObject(report);
});

// 89.51 rounds up to 90 and so counts as trouble, while 150 percent is capped at 100.
test.each([
  [0.894, 89, false],
  [0.8951, 90, true],
  [1.5, 100, true],
])('a share of %d shows as %i percent', (share, percent, inTrouble) => {
  const chars = share * 5 * 1024 * 1024;
  expect([percentFull(chars), isStorageInTrouble({ chars, count: 1, largest: [] })]).toEqual([percent, inTrouble]);
});
