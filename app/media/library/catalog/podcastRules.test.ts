/*
 * Pins down the wording of a show's facts and of episode lengths, mostly at the borders where one
 * phrase gives way to another.
 */
import { expect, test } from 'vitest';
import { translate, translateRich } from '~/i18n/runtime';
import { minutesText } from '~/media/ui/times';
import { showFacts } from './podcastRules';

/**
 * Object.assign changes and returns `translate` itself, so `t` is that function with `rich` added.
 */
const t = Object.assign(translate, { rich: translateRich });

test.each([
  [{ episodes: 12, every_days: 1.5 }, '12 episodes · daily'],
  [{ episodes: 12, every_days: 9 }, '12 episodes · weekly'],
  [{ episodes: 12, every_days: 9.4 }, '12 episodes · every 9 days'],
  [{ last_episode: 'long ago' }, '0 episodes · last long ago'],
])('a show with %j reads "%s"', (show, facts) => expect(showFacts(t, show)).toBe(facts));

// Minutes are rounded before hours are split off: 3,590 seconds are 59.8 minutes, thus 60, which
// reads "1 h 0 min" and not "60 min".
test.each([
  [undefined, ''],
  [2_500, '42 min'],
  [3_590, '1 h 0 min'],
  [7_190, '2 h 0 min'],
])('an episode of %s seconds lasts "%s"', (seconds, text) => expect(minutesText(t, seconds)).toBe(text));
