/*
 * Runs the sign-in rows against a fake shell whose answers share one record of signed-in sites:
 * signing in adds Reddit to it, while signing out fails and leaves Facebook in.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeShell } from '~/core/native/fakeShell';

const signedIn: Record<string, boolean> = { 'facebook.com': true };
const shell = installFakeShell({
  ReadIt: {
    status: () => ({ signedIn }),
    signIn: () => Object.assign(signedIn, { 'reddit.com': true }),
    signOut: () => Promise.reject(new Error('The window is busy')),
  },
});
/**
 * Imported here because static imports are hoisted and would load these modules before the fake
 * shell is installed.
 */
const { render } = await import('~/shell/ui/render');
const { SiteSignIns } = await import('./SiteSignIns');

test('the rows follow the shell’s sign-ins, and a failed sign-out says why', async () => {
  const onNote = vi.fn();
  await render(<SiteSignIns onNote={onNote} />);
  const row = (name: string) => page.getByRole('listitem').filter({ hasText: name });

  await row('Reddit').getByRole('button', { name: 'Sign in' }).click();
  await expect.element(row('Reddit')).toHaveAttribute('data-signed-in', '1');
  expect(shell.calls).toContainEqual(['ReadIt.signIn', { url: 'https://www.reddit.com/', done: 'Done' }]);

  await row('Facebook').getByRole('button', { name: 'Sign out' }).click();
  // Polled, as the click returns before the rejection has come through.
  await expect.poll(() => onNote.mock.lastCall).toEqual(['The window is busy', true]);
  await expect.element(row('Facebook')).toHaveAttribute('data-signed-in', '1');
});
