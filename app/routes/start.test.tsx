/*
 * Runs the real route table in a memory router, with a fetch that answers 404 to each request, and
 * checks where addresses lead: restored routes, pairing redirects, and whether screens render. A
 * test calls start(), which seeds localStorage, renders the app and waits for its main element; it
 * then navigates the returned router and reads place(). Requested URLs collect in one shared list,
 * which is emptied after each test together with the storage and the device rules.
 */
import { createMemoryRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, expect, test, vi } from 'vitest';
import { setDeviceRules } from '~/core/native/rules';
import { switchPairing } from '~/core/servers/pairings';
import { wireCore } from '~/core/wire';
import { translate } from '~/i18n/runtime';
import { render } from '~/shell/ui/render';
import { PageFailed } from './PageFailed';
import { routes } from './table';

wireCore();
const sent: string[] = [];
vi.stubGlobal('fetch', async (url: string) => {
  sent.push(url);
  return Response.json({ error: 'no such route' }, { status: 404 });
});
afterEach(() => {
  sent.length = 0;
  localStorage.clear();
  setDeviceRules('', null);
});

/** The test server transforms a screen's modules when it is first opened. */
const firstLoad = { timeout: 10_000 };

const base = 'https://home.test';
const lastRoute = 'mivora.lastRoute';

/** Starts the app at a URL; `place()` returns its current path and query. */
async function start(address: string, { paired = true, last = '' } = {}) {
  // Storage has to be filled before the router is created, because creating it already starts the
  // root loader.
  if (paired) localStorage.setItem('mivora.chat.device', JSON.stringify({ token: 'home', server: { base } }));
  if (last) localStorage.setItem(lastRoute, last);
  const router = createMemoryRouter(routes, { initialEntries: [address] });
  await render(<RouterProvider router={router} />);
  await expect.poll(() => document.querySelector('main'), firstLoad).toBeTruthy();
  return { router, place: () => router.state.location.pathname + router.state.location.search };
}

const pairLink = 'pair=ABCD&server=https://s.example';

// A row holds the address, what is stored, and the expected place. The last route counts only for
// a bare "/": with "/?x=1" the stored /settings/voice is ignored, and so are stored values that
// point to another host or carry pairing or enrolment parameters. Unpaired, /chats leads to
// pairing, while /find and /maps stay because the table marks them as open.
test.each([
  ['/', { last: '/settings/voice' }, '/settings/voice'],
  ['/', { last: '/settings/voice', paired: false }, '/settings/voice'],
  ['/?x=1', { last: '/settings/voice' }, '/?x=1'],
  ['/', { last: '//evil.test/' }, '/'],
  ['/', { last: `/?${pairLink}` }, '/'],
  ['/', { last: '/settings?enrol=https://s.example' }, '/'],
  ['/', { paired: false }, '/welcome'],
  ['/chats', { paired: false }, '/pairing'],
  ['/find', { paired: false }, '/find'],
  ['/maps', { paired: false }, '/maps'],
  [`/?${pairLink}`, { last: '/chats' }, `/pairing?${pairLink}`],
  [`/approve?${pairLink}`, {}, `/approve?${pairLink}`],
  ['/app/settings/voice?x=1', {}, '/settings/voice?x=1'],
  ['/nowhere', {}, '/'],
])('starting at %s with %o leads to %s', async (address, stored, shown) => {
  const { place } = await start(address, stored);
  expect(place()).toBe(shown);
});

// The thread route is open, so both addresses stay as they are; only the link to pairing inside
// the page differs by session.
test.each([
  ['/t/a', true],
  ['/t/phone.sms.1', false],
])('without a server, %s leads to pairing: %s', async (path, leads) => {
  const { place } = await start(path, { paired: false });
  expect(place()).toBe(path);
  expect(document.querySelector('main a[href="/pairing"]') !== null).toBe(leads);
});

test('the last route is restored only at start, and pairing links are never stored as one', async () => {
  // With no last route stored, this home rule decides where a start at "/" leads: to /media.
  setDeviceRules(base, { kind: null, rules: { home: { value: 'stage', source: 'owner' } } });
  const { router, place } = await start('/');
  expect(place()).toBe('/media');
  // The same address reached by navigation stays, since neither the rule nor the last route
  // applies after the start.
  await router.navigate('/');
  await expect.poll(() => localStorage.getItem(lastRoute)).toBe('/');
  expect(place()).toBe('/');

  await router.navigate('/chats');
  await expect.poll(() => localStorage.getItem(lastRoute)).toBe('/chats');
  const codeLink = 'server=https://s.example&code=ABCD';
  for (const [link, query] of [
    [`/?${pairLink}`, pairLink],
    [`/app/pairing?${codeLink}`, codeLink],
  ]) {
    await router.navigate(link ?? '');
    await expect.poll(place).toBe(`/pairing?${query}`);
    // The redirect to pairing leaves the earlier /chats in place, so a later start can't replay a
    // used code.
    expect(localStorage.getItem(lastRoute)).toBe('/chats');
  }
});

test('a reload of home stays there, whatever another window has shown since', async () => {
  // The type is a getter on the prototype, so a plain assignment would not take effect; it has to
  // be defined as an own property.
  const reload = Object.create(PerformanceNavigationTiming.prototype, { type: { value: 'reload' } });
  vi.spyOn(performance, 'getEntriesByType').mockReturnValue([reload]);
  const first = await start('/', { last: '/settings/voice' });
  expect(first.place()).toBe('/settings/voice');
  await first.router.navigate('/');
  await expect.poll(() => localStorage.getItem(lastRoute)).toBe('/');
  // Storage says /settings/voice again, as if another window had written it, yet the reload must
  // keep the "/" that this window showed last.
  const { place } = await start('/', { last: '/settings/voice' });
  expect(place()).toBe('/');
  vi.restoreAllMocks();
});

test('switching servers requests the new server’s language, build report and rules once', async () => {
  const boat = 'https://boat.test';
  localStorage.setItem('mivora.chat.otherPairings', JSON.stringify([{ token: 'boat', server: { base: boat } }]));
  await start('/find');
  await switchPairing(boat);
  // Sorted, so the order of the requests doesn't matter; the comparison with an exact list also
  // fails on a duplicate.
  const asked = () => sent.filter((url) => /^https:\/\/boat.*(language|app|rules)$/.test(url)).sort();
  await expect.poll(asked).toContain(`${boat}/device/rules`);
  expect(asked()).toEqual(['device/app', 'device/rules', 'settings/language'].map((path) => `${boat}/${path}`));
});

test('the root’s tree stays mounted while a guard redirects', async () => {
  const { router, place } = await start('/find', { paired: false });
  await expect.poll(() => window.__mivoraOpen).toBeDefined();
  const installedByRoot = window.__mivoraOpen;
  await router.navigate('/chats');
  await expect.poll(place).toBe('/pairing');
  await expect.poll(() => document.querySelector('.pairing')).toBeTruthy();
  // Compares identity, so a value installed anew by a remounted root would fail here.
  expect(window.__mivoraOpen).toBe(installedByRoot);
});

test('the home link of the error page does not restore the broken route', async () => {
  localStorage.setItem(lastRoute, '/t/broken');
  await render(<PageFailed />);
  // Keeps the browser from following the link and leaving the test page, so only the link's own
  // click handling takes effect.
  window.addEventListener('click', (event) => event.preventDefault(), { once: true });
  document.querySelector<HTMLElement>('a[href="/"]')?.click();
  expect(localStorage.getItem(lastRoute)).toBe('/');
});

test('every route renders its screen without failing', async () => {
  const { router } = await start('/find');
  const title = () => document.querySelector('.bar h1')?.textContent ?? '';
  // Optional parameters and the welcome screen are left out: their redirects would race with the next navigation.
  const sample = (path: string) => path.replace(/\/:\w+\?/g, '').replace(/:\w+/g, 'x');
  // Turns people/:id into people/x and settings/:group? into settings. Home has an empty path and
  // drops out here.
  const places = routes[0]?.children?.flatMap(({ path }) => (path ? sample(path) : [])) ?? [];
  for (const place of places.filter((path) => !['find', 'welcome', '*'].includes(path))) {
    await router.navigate(`/${place}`);
    await expect
      .poll(() => title() !== 'Search' && document.body.textContent, { ...firstLoad, interval: 5, message: place })
      .toBeTruthy();
    expect(document.body.textContent, place).not.toContain(translate('page.failed'));
    // Going back to search between screens gives the next poll a known title to move away from, so
    // it can't mistake the previous screen's text for the new one's.
    await router.navigate('/find');
    await expect.poll(title, { ...firstLoad, interval: 5, message: `after ${place}` }).toBe('Search');
  }
}, 60_000);
