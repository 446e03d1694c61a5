/*
 * Mounts a small page with the ask key in a real browser and router, then checks where the key
 * sits, what it hands to the new conversation, and that a context ends with its page. The tests
 * change the browser's own address, so each one sets its path before the router starts and the
 * address is put back afterwards.
 */
import { useState } from 'react';
import { createBrowserRouter, useNavigate } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { pairPage } from '~/core/pairing/testPairing';
import { render } from '~/shell/ui/render';
import { AskKeySlot } from './AskKeySlot';
import { usePageContext } from './pageInView';
import { pageShotFor } from './pageShot';

/**
 * Read once at load, before a test replaces the address.
 */
const own = location.pathname + location.search;

beforeEach(() => pairPage({ base: 'https://desk.test' }));
afterEach(() => {
  history.replaceState(null, '', own);
  localStorage.clear();
});

/**
 * The list is 100px high and holds 500px of blue above 500px of red, so the colour in a picture
 * tells whether its scroll position was kept.
 */
function Docs() {
  usePageContext({ label: 'Tides', summary: 'two notes' });
  const [hasChip, showChip] = useState(false);
  const navigate = useNavigate();
  return (
    <>
      <header className="bar select-bar" />
      <header className="bar">
        <h1>Documents</h1>
        {hasChip && <button type="button" className="user-chip" data-testid="user-chip" />}
      </header>
      <main>
        <button type="button" onClick={() => showChip(true)}>
          Sign in
        </button>
        <button type="button" onClick={() => navigate('/files')}>
          Files
        </button>
        <div data-testid="list" style={{ width: 300, height: 100, overflow: 'auto' }}>
          <div style={{ height: 500, background: 'rgb(0 0 255)' }} />
          <div style={{ height: 500, background: 'rgb(255 0 0)' }} />
        </div>
      </main>
      <AskKeySlot />
    </>
  );
}

async function open(path: string) {
  history.replaceState(null, '', path);
  // One route matches every path, so the page stays mounted, with its state, as the tests
  // navigate.
  const router = createBrowserRouter([{ path: '*', element: <Docs /> }]);
  await render(<RouterProvider router={router} />);
  return router;
}

const headerKeys = () =>
  [...document.querySelectorAll<HTMLElement>('header button')].map(({ dataset }) => dataset.testid);

test('the key is placed in the page’s header, before the user chip', async () => {
  const router = await open('/docs');
  expect(headerKeys()).toEqual(['ask-key']);
  await page.getByRole('button', { name: 'Sign in' }).click();
  // Polled, because the slot is moved by a mutation observer that waits for a frame.
  await expect.poll(headerKeys).toEqual(['ask-key', 'user-chip']);
  await router.navigate('/t/a');
  await expect.poll(headerKeys).toEqual(['user-chip']);
});

test('it passes on the page’s context and a screenshot taken before navigating', async () => {
  const router = await open('/docs?a=1');
  page.getByTestId('list').element().scrollTop = 600;
  const place = page.getByTestId('list').element().getBoundingClientRect();
  await page.getByRole('button', { name: 'Ask about this page' }).click();
  await expect.poll(() => router.state.location.pathname).toBe('/new');
  const { about, shot } = router.state.location.state;
  expect(about).toEqual({ label: 'Tides', summary: 'two notes', path: '/docs?a=1' });

  const picture = await createImageBitmap((await pageShotFor(shot)?.picture) as Blob);
  // The picture may have more or fewer pixels than the window, so page positions are scaled to it.
  const scale = picture.width / innerWidth;
  const pen = new OffscreenCanvas(picture.width, picture.height).getContext('2d');
  pen?.drawImage(picture, 0, 0);
  // This point lies 50px inside the list. With 600px scrolled away it shows the content at 650px,
  // which is red; an unscrolled copy would show blue. The limits leave room for JPEG loss.
  const [red = 0, , blue = 0] = pen?.getImageData((place.x + 50) * scale, (place.y + 50) * scale, 1, 1).data ?? [];
  expect([red > 200, blue < 50]).toEqual([true, true]);
});

test('a page’s context does not carry over to the next page', async () => {
  const router = await open('/docs');
  await page.getByRole('button', { name: 'Files' }).click();
  await page.getByRole('button', { name: 'Ask about this page' }).click();
  await expect.poll(() => router.state.location.pathname).toBe('/new');
  // The page is still mounted and its registered context has not been cleared. It is passed over
  // because it was registered for another path, so the heading and the path stand in.
  expect(router.state.location.state.about).toEqual({ label: 'Documents', summary: '/files', path: '/files' });
});
