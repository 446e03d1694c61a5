import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeShell } from './fakeShell';

const shell = installFakeShell({ Assist: { openInBrowser: {} }, FileOpen: { open: {} } });
const { openExternal, openLink } = await import('./links');

const opened = vi.spyOn(window, 'open').mockReturnValue(null);
const web = 'https://example.test/film';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  opened.mockClear();
  shell.calls.length = 0;
});

test.each([
  'javascript:alert(1)',
  ' java\nscript:alert(1)',
  'data:text/html,x',
  'blob:https://a/b',
  'VBScript:x',
  'file:///etc',
  '',
])('a URL that would run or load in the page is refused: %j', async (url) => {
  openLink(url);
  await openExternal(url);
  expect(opened).not.toHaveBeenCalled();
  expect(shell.calls).toEqual([]);
  openLink(url, web);
  await vi.waitFor(() => expect(shell.calls).toEqual([['Assist.openInBrowser', { url: web }]]));
});

test('the fallback opens when no app has taken the link', async () => {
  openLink(web, 'https://other.test');
  expect(opened).toHaveBeenLastCalledWith(web, '_blank', 'noopener,noreferrer');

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

test('the phone opens a link or a file of its own, and a tab when it cannot', async () => {
  const file = `${location.origin}/_capacitor_file_/data/`;
  await openExternal(file);
  expect(shell.calls.splice(0)).toEqual([['FileOpen.open', { url: file, name: 'file', type: undefined }]]);
  shell.plugins.Assist = { openInBrowser: () => Promise.reject(new Error('no browser')) };
  await openExternal(web);
  expect(opened).toHaveBeenCalledWith(web, '_blank', 'noopener,noreferrer');
});

test.each(['_capacitor_file_', 'x/../_capacitor_file_', '%5Fcapacitor_content_'])(
  'a link to a file of the phone never opens as a page: %s',
  async (root) => {
    const file = `${location.origin}/${root}/Download/invoice.html`;
    const refuse = () => Promise.reject(new Error('no app'));
    Object.assign(shell.plugins, { Assist: { openInBrowser: refuse }, FileOpen: { open: refuse } });
    openLink(file);
    await openExternal(file);
    expect(opened).not.toHaveBeenCalled();
  },
);
