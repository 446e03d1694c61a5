/*
 * Checks how long local overrides win over fetched lists, on a fake clock that starts at 0 and
 * moves only when a test advances it, so each limit is tried to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as overrides from './overrides';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => vi.useRealTimers());

const version = () => overrides.overridesVersion.get();
const listed = (fields: object) => overrides.reconcileOverrides([{ session: 's', title: '', ...fields }]);

test('a local override applies until the lists agree or ten minutes pass', () => {
  expect(overrides.setArchivedOverride('s', true)).toBeUndefined();
  const before = version();
  // The row says false and the override true, so nothing is settled and the version token must
  // stay the same.
  listed({ archived: false });
  expect([overrides.isArchived('s', false), version()]).toEqual([true, before]);
  vi.advanceTimersByTime(600_000);
  expect(overrides.isArchived('s', false)).toBe(true);
  vi.advanceTimersByTime(1);
  expect(overrides.isArchived('s', false)).toBe(false);

  overrides.setProjectOverride('s', null);
  overrides.setSealedOverride('s', true);
  // An override to no project is kept as an entry whose value is undefined, so the listed 'old'
  // must not show through.
  expect(overrides.effectiveProject('s', 'old')).toBeUndefined();
  const unsettled = version();
  // This row has no project, which agrees with that override, so one list settles both the sealed
  // flag and the project.
  listed({ sealed: true });
  expect(version()).not.toBe(unsettled);
  expect([overrides.isSealed('s'), overrides.effectiveProject('s', 'old')]).toEqual([false, 'old']);
});

test('a refused change restores the previous override', () => {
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
  // Exactly 30,000 ms is not yet more than the limit, so a live row leaves the mark alone.
  listed({ live: true });
  expect(overrides.isLocalLive('s')).toBe(true);
  vi.advanceTimersByTime(1);
  listed({ live: false });
  expect(overrides.isLocalLive('s')).toBe(true);
  listed({ live: true });
  expect(overrides.isLocalLive('s')).toBe(false);
});
