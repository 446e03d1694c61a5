/*
 * Runs the menu, the section bar and the back keys in a real browser against a stubbed `fetch`.
 * `openAt` starts a router on a chosen path, the helpers press through the menu, and `place` reads
 * the address together with the depth in the history. Address, stores and storage are shared by
 * the tests, so each test starts from what `afterEach` restored.
 */
import { createBrowserRouter, Outlet, useLocation } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { resetAllServerStores } from '~/core/servers/serverStore';
import { room, thread } from '~/core/sessions/rows/testRows';
import { lazyPart } from '~/lib/async/lazyPart';
import { setAccountHidden, showAllAccounts } from '~/sessions/chats/accounts';
import { chatsView, defaultChatsView } from '~/sessions/chats/chatsView';
import { pressOn } from '~/shell/gestures/testPointer';
import { AndroidBackKey } from '~/shell/nav/back/AndroidBackKey';
import { BackButton } from '~/shell/nav/back/BackButton';
import { AppMenuContext } from '~/shell/nav/menu/AppMenuContext';
import { Nav } from '~/shell/nav/Nav';
import { sectionOfPath } from '~/shell/nav/sections';
import { render } from '~/shell/ui/render';
import { AppMenu } from './AppMenu';

/**
 * The address of the test page itself, read before a test changes it.
 */
const testPage = location.href;
const sessions = [thread('Tides'), room('Ada')];

function Page() {
  const { current, inside } = sectionOfPath(useLocation().pathname);
  return (
    <header className="bar">
      <Nav current={current} inside={inside} name={inside ? 'Inside' : undefined} under={inside && <BackButton />} />
    </header>
  );
}

const LazyMenu = lazyPart(async () => AppMenu);
LazyMenu.provide(AppMenu);

const Root = () => (
  <>
    <AppMenuContext value={LazyMenu}>
      <Outlet />
    </AppMenuContext>
    <AndroidBackKey />
  </>
);

let router: ReturnType<typeof createBrowserRouter> | undefined;

/** Loads the app with a path as its first history entry. */
async function openAt(path: string) {
  // The address must be set first, as the router reads its starting location when it is created.
  history.replaceState(null, '', path);
  // Both routes show the same page, which picks its section from the path alone.
  const children = ['/', '/*'].map((path) => ({ path, element: <Page /> }));
  router = createBrowserRouter([{ element: <Root />, children }]);
  await render(<RouterProvider router={router} />);
}

/**
 * React Router keeps the position of an entry as `idx` in the history state. A replaced entry
 * keeps its number, a pushed one gets the next.
 */
const place = () => [location.pathname, history.state?.idx ?? 0];
const menu = page.getByRole('navigation', { name: 'Views' });
const openMenu = () => page.getByRole('button', { name: 'Menu' }).click();
/**
 * Opens the menu itself, so it has to be shut before. The name must match exactly, or a longer
 * label with the same word would match too.
 */
const pick = async (name: string) => {
  await openMenu();
  await menu.getByRole('button', { name, exact: true }).click();
};

beforeEach(() => {
  // Turns on the optional sections, which the server reports at "/features".
  const offers = { org: true, music: true, contacts: true, mail: true, map: true };
  vi.stubGlobal(
    'fetch',
    vi.fn(async (url: string) =>
      Response.json(url.endsWith('/features') ? offers : url.includes('/targets') ? { sessions } : { sessions: [] }),
    ),
  );
});

// The router is disposed first, so it no longer follows the address when that is put back. Stores
// and `localStorage` outlive a test and would carry filters or hidden accounts into the next.
afterEach(() => {
  router?.dispose();
  history.replaceState(null, '', testPage);
  resetAllServerStores();
  chatsView.set(defaultChatsView);
  showAllAccounts();
  localStorage.clear();
});

// Leaving home adds one entry, and going from section to section replaces it: Contacts and Media
// both stand at 1. Home goes back to entry 0 instead of adding a third.
test('moving between sections does not pile up history', async () => {
  await openAt('/');
  await pick('Contacts');
  expect(place()).toEqual(['/people', 1]);
  await pick('Media');
  expect(place()).toEqual(['/media', 1]);
  await openMenu();
  // Pressing an entry inside the current section leaves address and depth as they were.
  await menu.getByRole('button', { name: 'Books' }).click();
  expect(place()).toEqual(['/media', 1]);
  await pick('Home');
  // Going back in the browser finishes later, so the place is polled and not read once.
  await expect.poll(place).toEqual(['/', 0]);
  // False means that there was nothing left to go back to.
  expect(window.__mivoraBack?.()).toBe(false);
});

// A path opened directly has no earlier entry, so going up replaces it and the depth stays 0. The
// parent need not be a prefix of the path, as the second case shows.
test.each([
  ['/t/abc', '/'],
  ['/settings/voice/', '/settings/speech'],
])('back from %s, opened directly, goes up to %s', async (path, parent) => {
  await openAt(path);
  expect(window.__mivoraBack?.()).toBe(true);
  await expect.poll(place).toEqual([parent, 0]);
  // Only from the root is there no further step up.
  if (parent === '/') expect(window.__mivoraBack?.()).toBe(false);
});

test('the back key returns to where the user came from', async () => {
  await openAt('/chats');
  await openMenu();
  await menu.getByRole('link', { name: 'Settings' }).click();
  expect(place()).toEqual(['/settings', 1]);
  await page.getByRole('link', { name: 'Back' }).click();
  await expect.poll(place).toEqual(['/chats', 0]);
});

test('the open list can be searched, a chat kind filters it, and opens the page when pressed again', async () => {
  // Starts with an account hidden and with filters set. "Clear all" has to drop the filters but
  // leave the hidden account in storage.
  setAccountHidden('work', true);
  chatsView.set({ ...defaultChatsView, show: 'closed', tag: 'sea' });
  await openAt('/');
  await openMenu();
  await menu.getByRole('button', { name: 'Show Chats' }).click();
  await menu.getByRole('button', { name: 'Clear all' }).click();
  await expect.element(menu.getByTestId('filter-pills')).not.toBeInTheDocument();
  expect(localStorage.getItem('mivora.chat.hiddenAccounts')).toBe('["work"]');
  // A trial click only checks that the link could be pressed; the menu stays open for the steps
  // below.
  await menu.getByRole('link', { name: 'Tides' }).click({ trial: true });
  // The list shows the states in memory, and starts no poll of its own.
  expect(vi.mocked(fetch).mock.calls.join()).not.toContain('/sessions/state');
  const search = menu.getByRole('textbox');
  await search.fill('zzzz');
  await expect.element(menu.getByText('Nothing found for “zzzz”.')).toBeVisible();
  await search.fill('');
  // The first press narrows the list to rooms, so "Ada" stays and "Tides" goes. The second press
  // on the same kind opens the page and keeps the filter.
  await menu.getByRole('button', { name: 'People' }).click();
  await expect.element(menu.getByRole('link', { name: 'Tides' })).not.toBeInTheDocument();
  await expect.element(menu.getByRole('link', { name: 'Ada' })).toBeInTheDocument();
  await menu.getByRole('button', { name: 'People' }).click();
  expect(place()).toEqual(['/chats', 1]);
  expect(chatsView.get().kind).toBe('people');
});

test('the menu key is first in tab order and gets the focus back', async () => {
  await openAt('/');
  // One Tab from the top of the page must reach the menu key, otherwise Enter would open nothing.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(menu).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Menu' })).toHaveFocus();
});

// A distance above -1 is a share of the panel's width, others are pixels: -0.25 on a panel 320
// wide moves 80 to the left, -40 moves 40. Distance and time together decide, so 20 pixels in 200
// ms don't shut the menu.
test.each([
  ['a slow quarter of its width', -0.25, 900, true],
  ['a flick', -40, 200, true],
  ['a short drag', -20, 200, false],
])('%s to the left: %f in %i ms', async (_, way, ms, shuts) => {
  await openAt('/');
  await openMenu();
  const panel = menu.element() as HTMLElement;
  const finger = pressOn(panel).to(way > -1 ? way * panel.offsetWidth : way, 0, ms);
  expect(finger.lift()).toBe(false);
  // When the drag is too short, the panel must still sit in its scrim.
  if (shuts) await expect.element(menu).not.toBeInTheDocument();
  else expect(panel.parentElement?.className).toBe('section-scrim');
});

// The finger is lifted only after the action has run, so the hold itself must trigger it. The
// unchanged path shows that lifting doesn't also follow the link.
test('a long press on the back key runs its own action', async () => {
  const held = vi.fn();
  history.replaceState(null, '', '/docs');
  router = createBrowserRouter([{ path: '*', element: <BackButton onHold={held} /> }]);
  await render(<RouterProvider router={router} />);
  const key = page.getByRole('link', { name: 'Back' }).element();
  const finger = pressOn(key);
  await expect.poll(() => held.mock.calls.length).toBe(1);
  finger.lift();
  expect(location.pathname).toBe('/docs');
});
