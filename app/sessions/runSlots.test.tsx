import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fetchRunSlots } from '~/core/api/conversations/conversations';
import { threadServer } from '~/core/net/routing/threadServers';
import { render } from '~/shell/ui/render';
import { SlotWait } from './runSlots';

vi.mock('~/core/api/conversations/conversations', { spy: true });
vi.mock('~/core/net/routing/threadServers', { spy: true });

test('a waiting message shows the slots of its own thread’s server', async () => {
  const holder = {
    session: 'a',
    title: 'Tides',
    reason: 'tasks',
    detail: '3',
    speech: 'quiet',
    run_now: false,
    next: false,
  };
  vi.mocked(threadServer).mockReturnValue('https://other.test');
  vi.mocked(fetchRunSlots).mockResolvedValue({
    live: 2,
    max: 2,
    holders: [holder, { ...holder, session: 'b', title: '', run_now: true }],
    held: [{ session: 'here', title: '', slot: 'high', slot_from: 'speech' }],
    bumped: [{ session: 'here', title: '', why: '', for_from: '' }],
  });
  await render(
    <MemoryRouter>
      <SlotWait session="here" onRunNow={() => {}} />
    </MemoryRouter>,
  );
  await expect.element(page.getByTestId('slot-marked')).toHaveTextContent('Runs now by itself');
  expect(fetchRunSlots).toHaveBeenCalledWith(expect.any(AbortSignal), 'https://other.test');
  expect(
    page
      .getByTestId('slot-holder')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['Tides — 3 background tasks · speech level Quiet: paused first', 'Untitled chat — running a Run now']);
  expect([page.getByTestId('run-now').query(), page.getByTestId('slot-bumped').query()]).toEqual([null, null]);
});
