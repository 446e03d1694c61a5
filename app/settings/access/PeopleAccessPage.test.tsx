/*
 * Drives the real page in a browser while the access module is mocked, so the queue, the draft and
 * the selection of the box work together as they do for a user.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { savePeopleAccess } from '~/core/api/account/access';
import { render } from '~/shell/ui/render';
import { PeopleAccessPage } from './PeopleAccessPage';

vi.mock('~/core/api/account/access', () => ({
  fetchPeopleAccess: async () => ({ people: [] }),
  useWithAccessChanges: (_: object, data: object) => data,
  savePeopleAccess: vi.fn(async ({ email }: { email: string }) => {
    // A plain error without a status passes through `accessError` as it is, so this very message
    // reaches the note.
    if (!email.includes('@')) throw new Error('No address');
    return { people: [] };
  }),
}));

test('whoever types on after a refused address lets in the next one, and can still read which one is missing', async () => {
  await render(
    <MemoryRouter>
      <PeopleAccessPage />
    </MemoryRouter>,
  );
  const box = page.getByRole('textbox');
  await page.getByRole('combobox').selectOptions('Admin');
  await box.click();
  await userEvent.keyboard('bo.example.org{Enter}');
  // Once the address is back, the focused box selects it, and the next keys replace it.
  await expect.element(box, { timeout: 5_000 }).toHaveValue('bo.example.org');
  await userEvent.keyboard('cleo@example.org{Enter}');
  const last = () => vi.mocked(savePeopleAccess).mock.lastCall?.[0];
  // Admin was picked for the refused address. Typing over that sets the role back to the default.
  await expect.poll(last).toEqual({ email: 'cleo@example.org', role: 'member' });
  await expect.element(page.getByRole('alert')).toHaveTextContent('bo.example.org: No address');
});
