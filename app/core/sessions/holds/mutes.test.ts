/*
 * Checks how local and listed mutes combine as a fake clock advances.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { currentMute, muteChoices, rememberMute } from './mutes';

// Starting at zero makes `hour.until` exactly 3600 seconds.
beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => vi.useRealTimers());

test('a local mute applies immediately, and the lists take over after two minutes', () => {
  const [hour] = muteChoices();
  rememberMute('a', { until: hour.until });
  rememberMute('b', null);
  const shown = () => [currentMute('a', false), currentMute('b', { until: null })];
  vi.advanceTimersByTime(119_999);
  expect(shown()).toEqual([{ until: 3_600 }, null]);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual([null, { until: null }]);
  // The clock now stands at 120 seconds; a mute ends in the very second that its `until` names.
  expect([currentMute('c', { until: 121 }), currentMute('c', { until: 120 })]).toEqual([{ until: 121 }, null]);
});
