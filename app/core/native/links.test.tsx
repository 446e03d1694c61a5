/*
 * Runs the link functions against a fake phone shell and checks which way each address leaves the
 * page: through `window.open`, through the shell's `openInBrowser`, or not at all. The tests share
 * one shell and one `window.open` spy, whose records are emptied after each test, and fake timers
 * drive the wait before a fallback.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeShell } from './fakeShell';

const shell = installFakeShell({ Assist: { openInBrowser: {} }, FileOpen: { open: {} } });
/**
 * Loaded dynamically because static imports run first, and `links` registers its plugin while
 * loading, when the shell must already exist.
 */
const { openExternal, openLink } = await import('./links');

const opened = vi.spyOn(window, 'open').mockReturnValue(null);
const web = 'https://example.test/film';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  opened.mockClear();
  // Emptied in place, since the shell keeps pushing to this same array.
  shell.calls.length = 0;
});

test.each([
  'javascript:alert(1)',
  ' java\nscript:alert(1)',
  'data:text/html,x',
  'blob:https://a/b',
  'VBScript:x',
  'file:///etc',
  'content://media/external/images/1',
  `${location.origin}/_capacitor_file_/Download/invoice.html`,
  `${location.origin}/x/../_capacitor_file_/Download/invoice.html`,
  '/%5Fcapacitor_content_/media/1',
  '',
])('a URL that would run in the page or open a file of the phone is refused: %j', async (url) => {
  // The missing fallback becomes an empty address, which `openExternal` refuses as well.
  openLink(url);
  await openExternal(url);
  expect(opened).not.toHaveBeenCalled();
  expect(shell.calls).toEqual([]);
  openLink(url, web);
  // `openLink` returns nothing to await, so the call is polled for.
  await expect.poll(() => shell.calls).toEqual([['Assist.openInBrowser', { url: web }]]);
});

test('the fallback opens when no app has taken the link', async () => {
  openLink(web, 'https://other.test');
  expect(opened).toHaveBeenLastCalledWith(web, '_blank', 'noopener,noreferrer');

  // In the shell, a hidden page means that another app took the link; focus isn't asked.
  const visible = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  openLink('film://7', web);
  expect(opened).toHaveBeenLastCalledWith('film://7', '_self');
  await vi.advanceTimersByTimeAsync(1_500);
  expect(shell.calls).toEqual([]);

  visible.mockReturnValue('visible');
  openLink('film://7', web);
  await vi.advanceTimersByTimeAsync(1_499);
  expect(shell.calls).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(shell.calls).toEqual([['Assist.openInBrowser', { url: web }]]);
  visible.mockRestore();
});

test('a link opens in a tab when the phone has no browser for it', async () => {
  // The fake looks up a method's result at call time, so replacing it works after installation.
  shell.plugins.Assist = { openInBrowser: () => Promise.reject(new Error('no browser')) };
  await openExternal(web);
  expect(opened).toHaveBeenCalledWith(web, '_blank', 'noopener,noreferrer');
});
