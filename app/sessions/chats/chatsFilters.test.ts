/*
 * Builds a view with every filter switched on, presses each pill and records which fields that
 * press changed. This covers the pills' order and labels as well as what they clear.
 */
import { expect, test } from 'vitest';
import { translate } from '~/i18n/runtime';
import { filterPills } from './chatsFilters';
import { defaultChatsView } from './chatsView';

test('each active filter has a pill that clears only that filter', () => {
  const view = {
    ...defaultChatsView,
    show: 'live' as const,
    harness: 'codex',
    model: 'mini',
    tag: 'sea',
    net: '',
    states: ['approval' as const, 'waiting' as const],
    speech: ['quiet' as const],
    older: true,
  };
  // Each press starts again from the full `view`, so the changes of one pill never carry over to
  // the next.
  let next = view;
  const netName = (id: string) => id || 'No network';
  const pills = filterPills(view, (fields) => (next = { ...view, ...fields } as typeof view), translate, netName);
  expect(pills.map(({ label }) => label)).toEqual([
    'Live',
    'Codex · mini',
    '#sea',
    'No network',
    'Needs you',
    'Waiting',
    'Quiet speech',
    'All time',
  ]);
  const without = Object.fromEntries(
    pills.map(({ key, clear }) => {
      clear();
      // Values are compared by identity, so a list counts as changed only when the pill set a new
      // one.
      const changed = Object.entries(next).filter(([name, value]) => value !== view[name as keyof typeof view]);
      return [key, Object.fromEntries(changed)];
    }),
  );
  expect(without).toEqual({
    show: { show: 'active' },
    harness: { harness: null, model: null },
    tag: { tag: null },
    net: { net: null },
    'state:approval': { states: ['waiting'] },
    'state:waiting': { states: ['approval'] },
    'speech:quiet': { speech: [] },
    older: { older: false },
  });
});
