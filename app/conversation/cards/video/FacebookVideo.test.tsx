/*
 * Follows one non-public Facebook video through a first sign-in that does not take and a second
 * that does, in a real browser page with a fake native shell. The shell records the requests it
 * gets, so the test can check which windows opened and in what order.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeShell } from '~/core/native/fakeShell';
import { render } from '~/lib/testing/render';

vi.mock('~/core/net/features/featureHooks', { spy: true });
const status = vi.fn();
const shell = installFakeShell({ ReadIt: { signIn: {}, status } });
const { useFeature } = await import('~/core/net/features/featureHooks');
/**
 * Imported after the fake shell is installed; a static import would be evaluated before that.
 */
const { FacebookVideo } = await import('./FacebookVideo');

test('a video that is not public opens in the signed-in window, and only once signing in has worked', async () => {
  vi.mocked(useFeature).mockReturnValue(true);
  const url = 'https://fb.watch/abc';
  await render(
    <FacebookVideo
      link={{ site: 'facebook', url, href: url, short: true, tall: false }}
      preview={{ title: 'Pier', url: 'https://www.facebook.com/reel/12', embeddable: false }}
    />,
  );
  const windows = () => shell.calls.filter(([method]) => method === 'ReadIt.signIn').map(([, request]) => request);
  const signInPage = { url: 'https://www.facebook.com/', done: 'Done' };

  status.mockReturnValue({ signedIn: {} });
  await page.getByLabelText('Play Pier').click();
  await expect.poll(() => status).toHaveBeenCalled();

  status.mockReturnValue({ signedIn: { 'facebook.com': true } });
  await page.getByText('Sign in to Facebook').click();
  // The first sign-in page comes from the play key and leads nowhere, as the status was still
  // empty. The second is followed by the reel's address from the preview, not the short link.
  await expect.poll(windows).toMatchObject([signInPage, signInPage, { url: 'https://m.facebook.com/reel/12' }]);
  await expect.element(page.getByTestId('video-link-signed')).toHaveTextContent('Open signed in');
  expect(page.getByTestId('image-viewer').query()).toBeNull();
});
