import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { runAlertAction } from '~/core/api/server/alerts';
import { render } from '~/shell/ui/render';
import { AlertCard } from './AlertCard';

vi.mock('~/core/api/server/alerts', async (original) => ({
  ...(await original<typeof import('~/core/api/server/alerts')>()),
  runAlertAction: vi.fn(),
}));

test('the question goes once an action is confirmed, and the action can be tried again after a failure', async () => {
  let fail = (_: Error) => {};
  vi.mocked(runAlertAction).mockReturnValue(new Promise((_, reject) => (fail = reject)));
  const alert = { id: 'disk', level: 'warn', title: 'Disk full', actions: [{ id: 'prune', label: 'Prune' }] };
  await render(
    <MemoryRouter>
      <AlertCard alert={alert as never} now={0} onAck={() => {}} onActed={() => {}} onClose={() => {}} />
    </MemoryRouter>,
  );
  const prune = page.getByRole('button', { name: 'Prune' });
  const question = page.getByRole('alertdialog');
  await prune.click();
  await page.getByTestId('alert-action-yes').click();
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(prune).toHaveTextContent('…');
  fail(new Error('No room'));
  await expect.element(page.getByText('No room')).toBeVisible();
  await prune.click();
  await expect.element(question).toBeVisible();
});
