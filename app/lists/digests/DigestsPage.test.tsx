import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type Digest, fetchDigests } from '~/core/api/server/alerts';
import { leaveAndReturn } from '~/lib/testing/leaveAndReturn';
import { render } from '~/shell/ui/render';
import { DigestsPage } from './DigestsPage';

vi.mock('~/core/api/server/alerts', async (original) => ({
  ...(await original<typeof import('~/core/api/server/alerts')>()),
  fetchDigests: vi.fn(),
}));
vi.mock('~/speech/player/LazySpeechControls', () => ({ LazySpeechControls: () => null }));

test('the morning after, the new digest comes first, and those that were loaded by hand stay', async () => {
  const day = (n: number): Digest => ({ id: 'daily', n, title: `Day ${n}`, changed_at: n });
  const newest = Array.from({ length: 60 }, (_, index) => day(90 - index));
  vi.mocked(fetchDigests).mockImplementation(async ({ before } = {}) => ({ digests: before ? [day(30)] : newest }));
  await render(
    <MemoryRouter>
      <DigestsPage />
    </MemoryRouter>,
  );
  await page.getByRole('button', { name: 'Load earlier' }).click();
  await expect.element(page.getByText('Day 30')).toBeInTheDocument();
  newest.unshift(day(91));
  leaveAndReturn();
  await expect.element(page.getByRole('listitem').first()).toHaveTextContent('Day 91');
  await expect.element(page.getByText('Day 30')).toBeInTheDocument();
});
