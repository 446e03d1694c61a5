/*
 * Renders the two menu sheets in a browser and reads them by role and text. One test presses keys
 * and share marks to tell an explanation from a pick; the other checks which keys of a selection
 * show a count and which a state.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { render } from '~/shell/ui/render';
import { BulkMenuSheet, ThreadMenuSheet } from './ThreadMenuSheet';
import type { ThreadFacts } from './threadActions';

const key = (name: string) => page.getByRole('menuitem', { name });

test('a long press or a tap on the share mark explains it; a tap on the key picks the action', async () => {
  const caps = { mute: 'none', pin: 'both', archive: 'both', mark_unread: 'both' } as const;
  const shares: NetworkCaps = { id: 'signal', name: 'Signal', caps };
  const onPick = vi.fn();
  const facts = { canMute: true } as ThreadFacts;
  await render(<ThreadMenuSheet title="Ann" facts={facts} shares={shares} onPick={onPick} onClose={() => {}} />);
  const note = page.getByTestId('menu-chat-note');

  await key('Archive').getByTestId('share-mark').click();
  await expect.element(note).toHaveTextContent('Kept in step with Signal');
  await key('Mute…')
    .getByText('Mute…')
    .click({ delay: 900, position: { x: 16, y: 16 } });
  await expect.element(note).toHaveTextContent("Signal won't get this");
  expect(onPick).not.toHaveBeenCalled();
  // The corner keeps the click off the share mark behind the label, where a tap would explain and
  // not pick.
  await key('Mute…').click({ position: { x: 16, y: 16 } });
  expect(onPick.mock.calls).toEqual([['mute']]);
});

test('an action that fits only some selected threads shows their count, and no state', async () => {
  const items = [
    { action: 'untop', count: 3 },
    { action: 'mute', count: 5 },
  ] as const;
  const toggles = { muted: { until: null } };
  await render(<BulkMenuSheet count={5} items={[...items]} toggles={toggles} onPick={() => {}} onClose={() => {}} />);
  await expect.element(page.getByRole('heading', { name: '5 threads' })).toBeVisible();
  // An empty name matches every menu item. Mute fits 5 of 5, so its count is dropped and its state
  // shows; unpin fits 3 of 5, so it keeps the count and its plain label. The grid puts the notify
  // group first.
  expect(
    key('')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['Muted', 'Unpin (3)']);
});
