/*
 * Checks what becomes of a press on “Pair” when the question disappears while the server is still
 * making the code. Closing the question must send the TV no answer, whereas leaving the page must
 * not stop one. The test holds the code back, removes the question, and only then delivers the
 * code.
 */
import { useState } from 'react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { askServerTime } from '~/core/api/devices/devices';
import { makePairCode, type PairCode } from '~/core/api/devices/pairRequests';
import { refreshFeaturesOf } from '~/core/net/features/features';
import { render } from '~/lib/testing/render';
import { answerRelayRequest } from '~/shell/pairing/relay/relay';
import { PairTvPanel } from './PairTvPanel';

vi.mock('~/core/api/devices/devices', { spy: true });
vi.mock('~/core/api/devices/pairRequests', { spy: true });
vi.mock('~/core/net/features/features', { spy: true });
vi.mock('~/shell/pairing/relay/relay', { spy: true });
// The rows share the mocks and count calls, so each has to start from zero.
beforeEach(() => void vi.clearAllMocks());

const asking = { id: 'tv', pub: 'AAAA', name: 'TV', created: 0, isProven: true };

function Question() {
  const [open, setOpen] = useState(true);
  const close = () => setOpen(false);
  return (
    <MemoryRouter>
      <main>
        {open && <PairTvPanel pageServer="https://home.test" asking={asking} onClose={close} onAllowed={close} />}
      </main>
    </MemoryRouter>
  );
}

// The number serves twice: it picks the way the question goes away, and it is the count of answers
// expected at the end.
test.each([
  ['closes the question', 0],
  ['leaves the page', 1],
])('whoever presses “Pair” and then %s lets in %i TVs', async (_, letIn) => {
  vi.mocked(askServerTime).mockResolvedValue({});
  vi.mocked(refreshFeaturesOf).mockResolvedValue();
  vi.mocked(answerRelayRequest).mockResolvedValue();
  let answer = (_: PairCode) => {};
  vi.mocked(makePairCode).mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const draw = await render(<Question />);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  // Waits until the code has been asked for, so that the question goes away in the middle of the
  // approval and not before it.
  await expect.poll(() => vi.mocked(makePairCode).mock.calls.length).toBe(1);
  if (letIn) await draw(null);
  else await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(page.getByTestId('pair-tv')).not.toBeInTheDocument();

  answer({ code: 'ABCD', name: 'TV', expires: 0, links: { app: '' }, server: undefined });
  // A call that must not happen can't be awaited, so this gives the remaining steps a moment to
  // run.
  await new Promise((done) => setTimeout(done, 50));
  expect(answerRelayRequest).toHaveBeenCalledTimes(letIn);
});
