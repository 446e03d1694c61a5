/*
 * Renders the two exported run slot views in a browser with made-up server reports and checks the
 * texts that they show. Both tests replace the answer of `fetchRunSlots`; the second also fixes
 * which server the thread belongs to. They share one holder, from which the second test derives
 * another.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fetchRunSlots } from '~/core/api/conversations/conversations';
import { serverOf } from '~/core/net/routing/threadServers';
import { render } from '~/shell/ui/render';
import { QueuedReasons, SlotWait } from './runSlots';

// With `spy`, the modules keep their real code and record calls, until a test sets its own answer
// for a function.
vi.mock('~/core/api/conversations/conversations', { spy: true });
vi.mock('~/core/net/routing/threadServers', { spy: true });

/**
 * Reason `tasks` with detail `3` becomes "3 background tasks", and `quiet` adds the speech note.
 */
const holder = {
  session: 'a',
  title: 'Tides',
  reason: 'tasks',
  detail: '3',
  speech: 'quiet',
  run_now: false,
  next: false,
};

test('queued threads are explained by each server on its own', async () => {
  vi.mocked(fetchRunSlots).mockImplementation(async (_, server) => ({
    live: 1,
    max: server === 'https://busy.test' ? 1 : 4,
    holders: server === 'https://busy.test' ? [holder] : [],
    held: [],
    bumped: [],
  }));
  // The idle server reports no holders, so it renders nothing and one `slot-holders` element is
  // left to match.
  const servers = ['idle', 'busy'].map((name) => ({ base: `https://${name}.test`, name }));
  await render(
    <MemoryRouter>
      <QueuedReasons servers={servers} />
    </MemoryRouter>,
  );
  await expect.element(page.getByTestId('slot-holders')).toHaveTextContent('busy · Sessions in use (1 of 1):');
});

test('a waiting message shows the slots of its own thread’s server', async () => {
  // The router needs no real thread for `here`, as its server is fixed by this answer.
  vi.mocked(serverOf).mockReturnValue('https://other.test');
  vi.mocked(fetchRunSlots).mockResolvedValue({
    live: 2,
    max: 2,
    holders: [holder, { ...holder, session: 'b', title: '', run_now: true }],
    held: [{ session: 'here', title: '', slot: 'high', slot_from: 'speech' }],
    bumped: [{ session: 'here', title: '', why: '', for_from: '' }],
  });
  await render(
    <MemoryRouter>
      <SlotWait session="here" onRunNow={async () => {}} />
    </MemoryRouter>,
  );
  // This waits for the report to arrive. The checks after it read the page at once, so they must
  // follow it.
  await expect.element(page.getByTestId('slot-marked')).toHaveTextContent('Runs now by itself');
  expect(fetchRunSlots).toHaveBeenCalledWith(expect.any(AbortSignal), 'https://other.test');
  expect(
    page
      .getByTestId('slot-holder')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['Tides — 3 background tasks · speech level Quiet: paused first', 'Untitled chat — running a Run now']);
  // The `high` slot hides the key, and the only paused thread is `here`, which the list leaves
  // out. `query` gives null where nothing matches.
  expect([page.getByTestId('run-now').query(), page.getByTestId('slot-bumped').query()]).toEqual([null, null]);
});
