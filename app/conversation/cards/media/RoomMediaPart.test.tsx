/*
 * Exercises the media views in a browser, with a fake phone bridge or a stubbed `fetch` supplying
 * the media. Counting the bridge's calls shows when something was asked for again, and answers
 * held back or never given show what happens during the press itself. The phone tests each use an
 * address of their own, so none meets what another has loaded. Stubbed globals are undone at the
 * end of each test that sets them.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { MediaPart } from '~/core/model/messageTypes';
import { render } from '~/lib/testing/render';
import { mediaFacts } from './RoomMediaCard';
import { RoomMediaPart } from './RoomMediaPart';

/**
 * The cast lets a test name just the fields it is about.
 */
const show = (part: Partial<MediaPart>) =>
  render(
    <MemoryRouter>
      <RoomMediaPart {...({ type: 'media', ...part } as MediaPart)} />
    </MemoryRouter>,
  );

// 500,000 / 1024 is 488.3, which reads 488 KB. A duration of 0 is left out along with its
// separator, and minutes don't turn into hours: 3,900,000 ms stay 65:00.
test.each([
  [65_000, 500_000, '1:05 · 488 KB'],
  [0, 100, '1 KB'],
  [0, 1_500_000, '1.4 MB'],
  [3_900_000, 15_000_000, '65:00 · 14 MB'],
])('%i ms and %i bytes read "%s"', (duration, size, facts) => expect(mediaFacts({ duration, size })).toBe(facts));

test('a file that only the phone has can’t be pressed', async () => {
  // The part has an address too, so this also shows that `on_phone` takes precedence over it.
  await show({ kind: 'file', name: 'a.zip', url: '/a', on_phone: true });
  await expect.element(page.getByTestId('room-media-on-phone')).toHaveTextContent('a.zip — on the phone');
  expect(page.getByRole('button').query()).toBeNull();
});

test('a photo of the phone that can’t be drawn is asked for once more, then at a tap', async () => {
  // The bridge does answer, but with something that is no picture, so the failure comes from
  // drawing and not from the request.
  const media = vi.fn(async () => ({ path: 'data:,broken' }));
  vi.stubGlobal('__fakePhoneBridges', { media });
  await show({ kind: 'image', url: 'phone-media:one' });
  await expect.element(page.getByTestId('room-photo-wait')).toHaveTextContent('The phone could not give this photo');
  // One call for the first try and one for the repeat that follows the drawing error without a
  // tap.
  expect(media).toHaveBeenCalledTimes(2);

  await page.getByTestId('room-photo').click();
  await expect.element(page.getByTestId('image-viewer')).toBeInTheDocument();
  expect(media.mock.calls.length).toBeGreaterThan(2);
  vi.unstubAllGlobals();
});

test('a photo that didn’t come is asked for again by a tap in the viewer, which stays open', async () => {
  // Here the request itself is refused, so there is never anything to draw.
  const media = vi.fn(async () => Promise.reject(new Error('asleep')));
  vi.stubGlobal('__fakePhoneBridges', { media });
  await show({ kind: 'image', url: 'phone-media:two' });
  await page.getByTestId('room-photo').click();
  const again = page.getByTestId('image-viewer').getByRole('button', { name: /tap to try again/ });
  await expect.element(again).toBeVisible();
  // Counted right before the tap, so that earlier requests can't pass for the one the tap causes.
  const asked = media.mock.calls.length;
  await again.click();
  await expect.poll(() => media.mock.calls.length).toBeGreaterThan(asked);
  // The repeat is refused as well, so the key is still there, and with it the viewer.
  await expect.element(again).toBeVisible();
  vi.unstubAllGlobals();
});

test.each(['file:///data/app/secrets.xml', 'https://localhost/_capacitor_file_/data/app/secrets.xml'])(
  'media that names a file of the phone by its address does not open: %s',
  async (url) => {
    await show({ kind: 'video', url });
    await page.getByTestId('room-media-card').click();
    await expect.element(page.getByRole('alert')).toHaveTextContent('Could not open the file');
  },
);

/**
 * Has to be playable, since the tests below wait for a duration above zero and for a played range.
 */
const sound = 'data:audio/wav;base64,UklGRiwAAABXQVZFZm10IBAAAAABAAEAQB8AAEAfAAABAAgAZGF0YQgAAACAgICAgICAgA==';

test('a recording whose address has lapsed says so, and the next tap gets it anew', async () => {
  // A mock has recorded the current call by the time its body runs, so the first call sees a
  // length of 1 and gets the unusable address.
  const media = vi.fn(async () => ({ path: media.mock.calls.length > 1 ? sound : 'data:,lapsed' }));
  vi.stubGlobal('__fakePhoneBridges', { media });
  await show({ kind: 'voice', url: 'phone-media:three' });
  const card = page.getByTestId('room-media-card');
  await card.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not open the file');
  // The error has taken the player away, so the next tap has to bring a new one.
  expect(document.querySelector('audio')).toBeNull();

  await card.click();
  await expect.poll(() => document.querySelector('audio')?.duration).toBeGreaterThan(0);
  expect(page.getByRole('alert').query()).toBeNull();
  vi.unstubAllGlobals();
});

test('a recording’s player is there from the press on, and plays once the sound has come', async () => {
  // Replaced by the promise's `resolve` when the bridge is called, which lets the test choose when
  // the sound comes.
  let answer = (_: { path: string }) => {};
  vi.stubGlobal('__fakePhoneBridges', { media: () => new Promise((resolve) => (answer = resolve)) });
  const loaded = vi.spyOn(HTMLMediaElement.prototype, 'load');
  await show({ kind: 'voice', url: 'phone-media:four' });
  await page.getByTestId('room-media-card').click();
  const player = document.querySelector('audio');
  // `load` ran exactly once, on this very element and before any source came, while the player was
  // still hidden.
  expect([loaded.mock.contexts, player?.checkVisibility()]).toEqual([[player], false]);

  answer({ path: sound });
  await expect.poll(() => player?.played.length).toBe(1);
  // It must be the same element as before: a new one would not have been loaded by the press.
  expect([document.querySelector('audio'), player?.checkVisibility()]).toEqual([player, true]);
  loaded.mockRestore();
  vi.unstubAllGlobals();
});

test.each([
  ['application/pdf', 1],
  ['application/zip', 0],
])('in Safari, the press on a file of the type %s opens %i tabs before the file has come', async (mimetype, tabs) => {
  // This request never settles, so a tab that is counted can't have waited for the file.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  const vendor = vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  await show({ kind: 'file', mimetype, url: '/room/media/one' });
  // A direct DOM click runs its handlers before it returns, so the next line sees what was opened
  // within the press.
  (page.getByTestId('room-media-card').element() as HTMLElement).click();
  expect(opened).toHaveBeenCalledTimes(tabs);
  vendor.mockRestore();
  opened.mockRestore();
  vi.unstubAllGlobals();
});

test.each<[what: string, part: Partial<MediaPart>, refused: boolean]>([
  ['a photo', { kind: 'image' }, true],
  ['a PDF', { kind: 'file', mimetype: 'application/pdf' }, true],
  ['a web page', { kind: 'file', mimetype: 'text/html' }, false],
])('a web page that comes in place of %s', async (_, part, refused) => {
  // The preparing request gets an empty JSON answer, and the request for the media itself gets the
  // web page.
  const answer = async (url: string) =>
    url.includes('ready=1') ? Response.json({}) : new Response('<p>', { headers: { 'Content-Type': 'text/html' } });
  vi.stubGlobal('fetch', answer);
  await show({ ...part, url: '/room/media/one' });
  await page.getByTestId('room-media-card').click();
  // HTML is accepted only where the part may itself be a page, and it is then saved. For a photo
  // or a PDF it counts as a wrong answer.
  const outcome = refused ? 'The server’s answer could not be understood' : 'Downloaded';
  await expect.element(page.getByText(outcome)).toBeVisible();
  vi.unstubAllGlobals();
});
