/*
 * Checks that both ways of closing the welcome note hide it, but that only the button removes it
 * from storage. After Escape it must still be readable.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { readWelcomeNote } from '~/core/pairing/pair/storeAnswer';
import { render } from '~/shell/ui/render';
import { WelcomeNoteDialog } from './WelcomeNoteDialog';

test.each([
  ['Escape', () => userEvent.keyboard('{Escape}'), true],
  ['its button', () => page.getByRole('button', { name: 'Get started' }).click(), false],
])('closing the note with %s', async (_how, close, staysStored) => {
  // The note has to be stored before rendering, because the dialog reads storage once, in its
  // initial state.
  localStorage.setItem(
    'mivora.chat.welcome',
    JSON.stringify({ base: 'https://home.test', title: 'Hi', text: 'Welcome' }),
  );
  await render(<WelcomeNoteDialog />);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await close();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(readWelcomeNote() !== null).toBe(staysStored);
});
