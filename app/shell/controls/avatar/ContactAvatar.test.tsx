/*
 * Runs avatars and `findPicture` in a browser against a stubbed `fetch` that logs each requested
 * path in `asked`. The log and the picture cache behind `findPicture` live for the whole run, so
 * what one test fetched is still known in the next.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setRetryRule } from '~/lib/async/worthRetry';
import { render } from '~/shell/ui/render';
import { ContactAvatar } from './ContactAvatar';
import { findPicture } from './pictures';

const picture = new Blob(['<svg xmlns="http://www.w3.org/2000/svg" />'], { type: 'image/svg+xml' });
const asked: string[] = [];
// Photos of flo and kim fail with 500 on the first request and succeed afterwards, ann's photo is
// a 404, and other paths get the SVG.
vi.stubGlobal('fetch', async (url: string) => {
  const { pathname } = new URL(url);
  // Must be read before the push below, or no request would count as the first.
  const isFirst = !asked.includes(pathname);
  asked.push(pathname);
  if (/\/(flo|kim)\//.test(pathname) && isFirst) return new Response('', { status: 500 });
  return pathname === '/contacts/ann/photo' ? new Response('', { status: 404 }) : new Response(picture);
});
localStorage.setItem('mivora.chat.baseUrl', 'https://home.test');
afterAll(() => localStorage.clear());

const shown = () => page.getByTestId('contact-avatar').all();

// The three ann avatars share cache entries, and `photo={null}` skips the photo and goes straight
// to the row's picture. Bo's `photo` has no etag, so nothing is asked for him. The spacer keeps
// the last avatar out of reach, so it makes no request.
test('a contact without a photo shows the picture of the row, and each is fetched once', async () => {
  const open = vi.fn();
  const ann = { id: 'ann', name: 'Ann Berg', picture: { url: '/avatars/ann' } };
  await render(
    <>
      <ContactAvatar {...ann} />
      <ContactAvatar {...ann} onOpen={open} size="card" />
      <ContactAvatar {...ann} photo={null} />
      <ContactAvatar id="bo" name="Bo" photo={{}} onOpen={open} />
      <div style={{ height: 2_000 }} />
      <ContactAvatar id="far" name="Far Away" />
    </>,
  );
  // Only the card has alt text, so this waits for the second avatar. Its button exists only once
  // the picture has loaded.
  await expect.element(page.getByAltText('Ann Berg')).toBeInTheDocument();
  await page.getByRole('button', { name: /Ann Berg/ }).click();
  expect(open).toHaveBeenCalledOnce();
  expect(asked).toEqual(['/contacts/ann/photo', '/avatars/ann']);
  const initials = shown().map((avatar) => avatar.element().querySelector('.initials')?.textContent);
  expect(initials).toEqual([undefined, undefined, undefined, 'B', 'FA']);
});

test('a failed photo is retried; a missing one is requested again only from another server', async () => {
  // An empty `photo` means the version is unknown, so the photo is requested. With no row picture
  // to fall back on, a failed request rejects.
  const find = (id: string, server = 'https://home.test') =>
    findPicture({ server, id, photo: '' }, new AbortController().signal);
  // Behind an object URL, somebody's SVG picture would run as the app when opened in a tab.
  await expect(find('flo')).rejects.toThrow();
  expect(await find('flo')).toMatch(/^data:image\/svg/);
  const asks = () => asked.filter((path) => path === '/contacts/ann/photo').length;
  // The 404 was cached as null under server and id, so the count stays at 1. Another server makes
  // another key and a second request.
  expect([await find('ann'), asks()]).toEqual([null, 1]);
  expect([await find('ann', 'https://boat.test'), asks()]).toEqual([null, 2]);
});

test('a photo that could not be fetched shows once it is worth asking again', async () => {
  const retry = vi.fn();
  // Keeps `again` instead of scheduling it, so the test picks the moment of the second request.
  setRetryRule((_error, again) => {
    retry.mockImplementation(again);
    return () => {};
  });
  await render(<ContactAvatar id="kim" name="Kim" size="card" />);
  // Waits until the failure has reached the rule; before that, `retry` has no implementation and
  // would do nothing.
  await expect.poll(() => asked.includes('/contacts/kim/photo') && retry.getMockImplementation()).toBeTruthy();
  retry();
  await expect.element(page.getByAltText('Kim')).toBeInTheDocument();
});
