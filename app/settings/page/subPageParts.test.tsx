/*
 * Checks, in a real browser, that a form opened from the keyboard takes the focus itself, so that
 * a repeated Enter reaches nothing inside it, and that the back key then closes it.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Key } from '~/shell/ui/Key';
import { render } from '~/shell/ui/render';
import { InlineForm } from './subPageParts';

/**
 * Stands for both the submit and the key inside, so one check covers both ways a second Enter
 * could go wrong.
 */
const choose = vi.fn();

function Row() {
  const [open, setOpen] = useState(false);
  if (!open) return <Key onClick={() => setOpen(true)}>Change</Key>;
  return (
    <InlineForm busy={false} onSubmit={choose} onCancel={() => setOpen(false)}>
      <Key onClick={choose}>Other</Key>
    </InlineForm>
  );
}

test('a second press of what opened a form chooses nothing in it, and the back key closes it', async () => {
  await render(<Row />);
  const key = page.getByRole('button', { name: 'Change' });
  key.element().focus();
  await userEvent.keyboard('{Enter}{Enter}');
  expect(choose).not.toHaveBeenCalled();
  expect(window.__mivoraBack?.()).toBe(true);
  await expect.element(key).toBeVisible();
});
