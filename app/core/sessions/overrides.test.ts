import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as overrides from './overrides';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => vi.useRealTimers());

const told = () => overrides.overridesVersion.get();
const listed = (fields: object) => overrides.reconcileOverrides([{ session: 's', title: '', ...fields }]);

test('what was set here counts until the lists agree or ten minutes have passed', () => {
  expect(overrides.setArchivedOverride('s', true)).toBeUndefined();
  const before = told();
  listed({ archived: false });
  expect([overrides.isArchived('s', false), told()]).toEqual([true, before]);
  vi.advanceTimersByTime(600_000);
  expect(overrides.isArchived('s', false)).toBe(true);
  vi.advanceTimersByTime(1);
  expect(overrides.isArchived('s', false)).toBe(false);

  overrides.setProjectOverride('s', null);
  overrides.setSealedOverride('s', true);
  expect(overrides.effectiveProject('s', 'old')).toBeUndefined();
  const unsettled = told();
  listed({ sealed: true });
  expect(told()).toBe(unsettled + 1);
  expect([overrides.isSealed('s'), overrides.effectiveProject('s', 'old')]).toEqual([false, 'old']);
});

test('a refused change gives way to the one before it', () => {
  overrides.setArchivedOverride('s', true);
  const earlier = overrides.setArchivedOverride('s', false);
  overrides.restoreArchivedOverride('s', earlier);
  expect(overrides.isArchived('s', false)).toBe(true);
  overrides.clearArchivedOverride('s');
  expect(overrides.isArchived('s', false)).toBe(false);
});

test('a run that was ended here may be listed as live for half a minute', () => {
  overrides.markLocalLive('s');
  vi.advanceTimersByTime(30_000);
  listed({ live: true });
  expect(overrides.isLocalLive('s')).toBe(true);
  vi.advanceTimersByTime(1);
  listed({ live: false });
  expect(overrides.isLocalLive('s')).toBe(true);
  listed({ live: true });
  expect(overrides.isLocalLive('s')).toBe(false);
});
