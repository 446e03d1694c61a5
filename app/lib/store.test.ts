import { afterEach, expect, test, vi } from 'vitest';
import { storedFlag } from './store';

afterEach(() => vi.unstubAllGlobals());

test('a stored value touches nothing until it is used, and then follows other tabs, with or without subscribers', () => {
  const stored = new Map<string, string>();
  const page = new EventTarget();
  const addEventListener = vi.fn(page.addEventListener.bind(page));
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null });
  vi.stubGlobal('addEventListener', addEventListener);
  const otherTabWrites = (text: string) => {
    stored.set('flag', text);
    page.dispatchEvent(Object.assign(new Event('storage'), { key: 'flag' }));
  };

  const flag = storedFlag('flag');
  expect(addEventListener).not.toHaveBeenCalled();
  otherTabWrites('1');
  expect(flag.get()).toBe(true);
  otherTabWrites('0');
  expect(flag.get()).toBe(false);

  const seen: boolean[] = [];
  flag.subscribe(() => seen.push(flag.get()));
  otherTabWrites('1');
  expect(seen).toEqual([true]);
  expect(addEventListener).toHaveBeenCalledOnce();
});
