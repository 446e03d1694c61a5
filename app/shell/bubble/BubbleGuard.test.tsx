/*
 * Mounts BubbleGuard in an in-memory router next to two links, then checks which tap navigates and
 * which one reaches the faked native shell instead.
 */
import { createMemoryRouter, Link } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeShell } from '~/core/native/fakeShell';
import { render } from '~/shell/ui/render';

test('a bubble stays on its thread, and what is tapped opens in the full app', async () => {
  const shell = installFakeShell({ BackgroundNotify: { openInApp: {}, openBubble: {} } });
  // Has to be stored before the import below, because bubble.ts works out its target once, while
  // the module loads.
  sessionStorage.setItem('mivora.bubble', JSON.stringify({ session: 'abc' }));
  const { BubbleGuard } = await import('./BubbleGuard');
  await import('./outside');
  const element = (
    <>
      <BubbleGuard />
      <Link to="/settings">Settings</Link>
      <Link to="/t/abc/agents/1">Agent</Link>
    </>
  );
  const router = createMemoryRouter([{ path: '*', element }], { initialEntries: ['/t/abc'] });
  const redraw = await render(<RouterProvider router={router} />);
  expect(document.documentElement.classList).toContain('in-bubble');

  await page.getByText('Agent').click();
  await expect.poll(() => router.state.location.pathname).toBe('/t/abc/agents/1');
  // The second tap proves that the blocker was reset after the first: each tap on the foreign link
  // must add one more shell call.
  for (const times of [1, 2]) {
    await page.getByText('Settings').click();
    await expect.poll(() => shell.calls).toHaveLength(times);
  }
  expect(shell.calls[0]).toEqual(['BackgroundNotify.openInApp', { route: '/settings' }]);
  expect(router.state.location.pathname).toBe('/t/abc/agents/1');
  // Rendering null unmounts the guard, whose effect cleanup takes the class off again.
  await redraw(null);
  expect(document.documentElement.classList).not.toContain('in-bubble');
  sessionStorage.clear();
});
