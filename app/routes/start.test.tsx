import { createMemoryRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, expect, test, vi } from 'vitest';
import { setDeviceRules } from '~/core/device/rules';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { routes } from './table';

wireCore();
vi.stubGlobal('fetch', async () => Response.json({ error: 'no such route' }, { status: 404 }));
afterEach(() => {
  localStorage.clear();
  setDeviceRules('', null);
});

const base = 'https://home.test';
const lastRoute = 'mivora.lastRoute';

/** Starts the app at an address; answers where it then stands. */
async function start(address: string, { paired = true, last = '' } = {}) {
  if (paired) localStorage.setItem('mivora.chat.device', JSON.stringify({ token: 'home', server: { base } }));
  if (last) localStorage.setItem(lastRoute, last);
  const router = createMemoryRouter(routes, { initialEntries: [address] });
  await render(<RouterProvider router={router} />);
  await expect.poll(() => document.querySelector('main')).toBeTruthy();
  return { router, place: () => router.state.location.pathname + router.state.location.search };
}

const pairLink = 'pair=ABCD&server=https://s.example';

test.each([
  ['/', { last: '/settings/voice' }, '/settings/voice'],
  ['/', { last: '/settings/voice', paired: false }, '/settings/voice'],
  ['/?x=1', { last: '/settings/voice' }, '/?x=1'],
  ['/', { last: '//evil.test/' }, '/'],
  ['/', { last: `/?${pairLink}` }, '/'],
  ['/', { paired: false }, '/welcome'],
  ['/chats', { paired: false }, '/pairing'],
  ['/find', { paired: false }, '/find'],
  ['/maps', { paired: false }, '/maps'],
  [`/?${pairLink}`, { last: '/chats' }, `/pairing?${pairLink}`],
  [`/approve?${pairLink}`, {}, `/approve?${pairLink}`],
  ['/app/settings/voice?x=1', {}, '/settings/voice?x=1'],
  ['/nowhere', {}, '/'],
])('a start at %s with %o leads to %s', async (address, stored, shown) => {
  const { place } = await start(address, stored);
  expect(place()).toBe(shown);
});

test('the place of before counts for the start alone, and no pairing link becomes one', async () => {
  setDeviceRules(base, { kind: null, rules: { home: { value: 'stage', source: 'owner' } } });
  const { router, place } = await start('/');
  expect(place()).toBe('/media');
  await router.navigate('/');
  await expect.poll(() => localStorage.getItem(lastRoute)).toBe('/');
  expect(place()).toBe('/');

  await router.navigate('/chats');
  await expect.poll(() => localStorage.getItem(lastRoute)).toBe('/chats');
  await router.navigate(`/?${pairLink}`);
  await expect.poll(place).toBe(`/pairing?${pairLink}`);
  expect(localStorage.getItem(lastRoute)).toBe('/chats');
});
