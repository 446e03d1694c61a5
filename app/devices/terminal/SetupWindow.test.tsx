/*
 * Runs SetupWindow in a browser against mocked pane calls. The first test follows a sign-in
 * command from typing to its end and closing; the second closes a window whose command refuses to
 * stop.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { closePane, fetchPaneScreen, sendPaneKeys } from '~/core/api/server/serverSetup';
import { lateNews } from '~/core/notices/newsList';
import { render } from '~/lib/testing/render';
import { SetupWindow } from './SetupWindow';

vi.mock('~/core/api/server/serverSetup', () => ({
  fetchPaneScreen: vi.fn(),
  sendPaneKeys: vi.fn(),
  closePane: vi.fn(),
}));
// Restores the clock even if an assertion fails before the test does so itself.
afterEach(() => void vi.useRealTimers());

test('types into a running command, offers its sign-in, and stops polling once it has ended', async () => {
  const screen = {
    cmd: 'login',
    lines: ['Open https://a.example/login. Code: WDJB-MJHT'],
    done: false,
    exit: undefined,
  };
  vi.mocked(fetchPaneScreen).mockResolvedValue(screen);
  vi.mocked(sendPaneKeys).mockResolvedValue({});
  // Closing fails in this test, and onClose is expected all the same.
  vi.mocked(closePane).mockRejectedValue(new Error('gone'));
  const onClose = vi.fn();
  await render(<SetupWindow pane="%1" server="https://boat.test" label="Sign in" onClose={onClose} />);
  const offer = page.getByRole('link', { name: 'Copy code & open sign-in page' });
  await expect.element(offer).toHaveAttribute('href', 'https://a.example/login');

  await page.getByRole('textbox').click();
  // The first Enter sends the line and empties the box, so the second goes out without a text.
  await userEvent.keyboard('yes{Enter}{Enter}');
  expect(vi.mocked(sendPaneKeys).mock.calls).toEqual([
    ['%1', { text: 'yes', key: 'Enter' }, { server: 'https://boat.test' }],
    ['%1', { key: 'Enter' }, { server: 'https://boat.test' }],
  ]);

  // Fakes only setTimeout, and only from here on, as the steps before rely on real time.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  vi.mocked(fetchPaneScreen).mockResolvedValue({ ...screen, done: true, exit: 0 });
  // Makes the window read the screen at once, which now says that the command is done. Advancing
  // by 0 ms lets that answer arrive.
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(0);
  // Forgets the reads so far, so that any call within the next ten seconds would be a poll after
  // the end.
  vi.mocked(fetchPaneScreen).mockClear();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(fetchPaneScreen).not.toHaveBeenCalled();
  vi.useRealTimers();

  await page.getByRole('button', { name: 'Done' }).click();
  await expect.element(offer).not.toBeInTheDocument();
  expect(onClose).toHaveBeenCalledOnce();
});

test('a command whose Stop was refused is told of, though its window has closed', async () => {
  vi.mocked(fetchPaneScreen).mockResolvedValue({ cmd: 'install', lines: [], done: false, exit: undefined });
  vi.mocked(closePane).mockRejectedValue(new Error('HTTP 500'));
  const onClose = vi.fn();
  await render(<SetupWindow pane="%2" server="https://boat.test" label="Install" onClose={onClose} />);
  await page.getByRole('button', { name: 'Stop' }).click();
  // Waits for the window to close despite the refusal. The error then has to turn up in the late
  // news, led by the window's label.
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  expect(lateNews.get()).toMatchObject([{ text: 'Install: HTTP 500', failed: true }]);
});
