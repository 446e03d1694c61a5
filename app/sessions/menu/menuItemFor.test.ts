/*
 * Checks that a menu key shows either its action's plain label or the state in force, and that
 * picking it has the matching effect.
 */
import { expect, test } from 'vitest';
import { translate, translateRich } from '~/i18n/runtime';
import { menuItemFor } from './menuItemFor';
import type { ActionToggles, ThreadAction } from './threadActions';

const t = Object.assign(translate.bind(null), { rich: translateRich });
const quiet = { until: null, at: 1 };

test.each<[ThreadAction, ActionToggles, string, boolean, string]>([
  ['untop', {}, 'Pinned ✓', true, 'untop'],
  ['untop', { count: 3 }, 'Unpin', false, 'untop'],
  ['mark-unread', { markHereOnly: true }, 'Mark unread (here only)', false, 'mark-unread'],
  ['mute', { muted: { until: null } }, 'Muted', true, 'mute off'],
  ['quiet', { quiet }, 'Quiet', true, 'quiet off'],
  ['quiet', { quiet: { ...quiet, rule: { rule: 'shifts' } } }, 'Quiet: no shifts coming', true, 'quiet'],
  ['remind', { remind: { at: 1 } }, 'Bring back…', false, 'remind'],
])('%s with %o reads “%s”', (action, toggles, label, on, effect) => {
  const effects: string[] = [];
  // Both enders are passed in every case, so the hold with a rule shows that `quietOff` is then
  // ignored: the pick falls through to `onPick`, which records the action's id and so leads to the
  // sheet.
  const item = menuItemFor(action, t, (id) => effects.push(id), {
    ...toggles,
    muteOff: () => effects.push('mute off'),
    quietOff: () => effects.push('quiet off'),
  });
  item.onPick();
  expect([item.label, item.on, effects]).toEqual([label, on, [effect]]);
});
