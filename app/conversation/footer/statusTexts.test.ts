/*
 * Checks the status line's wording for restarts and usage at the values where it changes.
 */
import { expect, test } from 'vitest';
import { type Translate, translate } from '~/i18n/runtime';
import { restartText, usageAlertText } from './statusTexts';

const t = translate as Translate;

// At 1,000, an eta of 1,020 is 20 seconds away and is raised to a minute; 990 has passed, so the
// deadline shows.
test.each([
  [{ state: 'waiting', eta: 1_020 }, /in about 1 min$/],
  [{ state: 'waiting', eta: 990 }, /at the latest \d/],
  [{ state: 'firing', eta: 2_000 }, /restarting now$/],
])('a restart %j', (hold, text) => {
  expect(restartText(t, { deadline: 3_000, waiting_on: [], ...hold }, 1_000)).toMatch(text);
});

test('the credit is mentioned only once a window is really used up', () => {
  const credit = { limit_reached: false, left: 0, currency: '' };
  const text = (percent: number) =>
    usageAlertText(t, { kind: 'session', label: '', severity: 'normal', percent }, credit);
  // 99.6 is displayed as 100 but is not yet used up.
  expect([text(99.6), text(100)]).toEqual(['5-hour 100%', '5-hour 100% · credit used up']);
});
