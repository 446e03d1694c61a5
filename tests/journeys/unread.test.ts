/*
 * Checks which threads a list shows in bold as unread, by comparing what the page was shown with
 * the times on the server's rows and messages. The tests write those times themselves, in whole
 * seconds, and change a row and its messages together so that the two agree. Because a second is
 * the smallest step, several waits last a little longer than one, to put two events into different
 * seconds. The cases cover a wrong clock, a reply watched to its end, news from the phone's shell,
 * pushed counts and a lost network.
 */
import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { pushUnheard } from '../server/subjects/lists/sessions';
import { go, openPaired, type Page, savedText, startServer, threadPath } from './driver';

type Window = typeof globalThis & { fakeShell: ReturnType<typeof installFakeShell> };

/**
 * Rounds down, so a time can lie up to a second before the moment it was taken.
 */
const nowSeconds = () => Math.floor(Date.now() / 1_000);
const bold = (page: Page) => page.locator('.thread-row.unread').allTextContents();

// The number is what the page's clock is ahead, in seconds; a negative one puts it behind. The
// times of the messages come from the test's own clock and stay right.
test.each([
  ['right', 0],
  ['three minutes ahead', 180],
  ['a day ahead', 86_400],
  ['an hour behind', -3_600],
])(
  'what an agent has written while the app was closed is unread everywhere until it was read, with a clock that is %s',
  async (_, ahead) => {
    const thread = sampleThread('Tides');
    const server = await startServer([thread, sampleThread('Berths')]);
    const page = await openPaired(server);
    // While the clock is installed, the page's time is 0.
    await page.goto('about:blank');
    await page.clock.install({ time: Date.now() + ahead * 1_000 });
    await go(page, '/');
    await page.getByText('Berths').first().waitFor();
    // Puts the message into a later second than the page's first look. With a look at 100.9 and a
    // message at 100.95, the message would be stamped 100 and seem older than the look; after the
    // wait it is stamped 102.
    await page.waitForTimeout(1_100);

    const at = nowSeconds();
    thread.row.recap = { text: 'High water is at noon.', at };
    thread.say(message('assistant', 'High water is at noon.', { at }));
    await go(page, '/');
    await page.getByText('Unread replies').waitFor();
    await go(page, '/threads');
    // The whole list is compared, so “Berths”, which got no message, must not be bold.
    await expect.poll(() => bold(page)).toEqual([expect.stringContaining('Tides')]);
    await go(page, '/chats');
    await expect.poll(() => bold(page)).toEqual([expect.stringContaining('Tides')]);

    // The page knows the server's time only to the second.
    await page.waitForTimeout(1_100);
    await go(page, threadPath(thread));
    await page.getByRole('textbox').waitFor();
    await page.waitForTimeout(1_100);
    await go(page, '/threads');
    // The row has to be there first, or an empty result could come from a list that isn't drawn
    // yet.
    await page.getByText('Tides').waitFor();
    expect(await bold(page)).toEqual([]);
    await go(page, '/');
    await page.getByText('Berths').first().waitFor();
    expect(await page.getByText('Unread replies').count()).toBe(0);
  },
);

/** A chat with a person that was read to its end. */
function readChat(title: string) {
  // The last message and the mark of what was read share one time, a minute ago, so nothing is
  // unread at the start.
  const at = nowSeconds() - 60;
  const read = { recap: { text: 'Hello', at }, read_up_to: { at } };
  return sampleThread(title, [message('assistant', 'Hello', { at })], { harness: 'matrix', at, ...read });
}

test('a reply that the user has watched to its end is read, though it has the time of its end', async () => {
  const thread = sampleThread('Tides', [message('user', 'When is high water?')]);
  const page = await openPaired(await startServer([thread]), threadPath(thread));
  thread.setState('working');
  const reply = thread.say(message('assistant', 'High water', { turn: { running: true } }));
  await page.getByText('High water', { exact: true }).waitFor();
  // The reply ends in a later second than the one in which the thread was opened. A page that went
  // by the time of opening alone would take it for unread.
  await page.waitForTimeout(1_100);
  const at = nowSeconds();
  thread.row.recap = { text: 'High water is at noon.', at };
  // Spreading `reply` keeps what identifies the message, so this replaces the running one with its
  // finished text and the time of its end.
  thread.say({ ...reply, parts: [{ type: 'text', text: 'High water is at noon.' }], at, turn: { running: false } });
  thread.setState('waiting');
  await page.getByText('High water is at noon.').waitFor();
  await go(page, '/threads');
  await page.getByText('Tides').waitFor();
  expect(await bold(page)).toEqual([]);
});

test('a phone’s list shows what a person has just written as unread, whatever was read before', async () => {
  const [tides, noor] = [sampleThread('Tides', [message('assistant', 'High water is at noon.')]), readChat('Noor')];
  const page = await openPaired(await startServer([tides, noor]));
  // An init script runs at the next load, so the shell is in place only from the following `go`
  // on.
  await page.addInitScript(installFakeShell, { SecureStore: { get: {}, set: {}, remove: {} }, BackgroundNotify: {} });
  await go(page, '/chats');
  await page.getByText('Tides').click();
  await page.getByText('High water').waitFor();
  // Only the shell tells of the new message. The server's row for Noor isn't touched and still
  // counts as read, so the bold row must come from this event.
  await page.evaluate(
    (thread) =>
      (globalThis as Window).fakeShell.fire('BackgroundNotify', 'roomMessage', {
        thread,
        title: 'Noor',
        sender: 'Noor',
      }),
    noor.row.session,
  );
  await page.locator('.notice-toast').getByText('Noor').waitFor();
  // The wait is set up before going back, so that the new reading of the list can't slip by. The
  // check follows only after that answer, which doesn't know of the message, has had time to be
  // drawn.
  const listed = page.waitForResponse('**/targets');
  await page.goBack();
  await (await listed).finished();
  await page.waitForTimeout(300);
  expect(await bold(page)).toEqual([expect.stringContaining('Noor')]);
  await page.locator('.notice-toast').getByText('Noor').waitFor();
});

test('an open list in a browser is read again as soon as a person has written, and not for each further message', async () => {
  const noor = readChat('Noor');
  const server = await startServer([noor]);
  const page = await openPaired(server, '/messages');
  await page.getByText('Noor').waitFor();
  // A push reaches only those who follow the feed, so the page must have joined before the first
  // one.
  await expect.poll(() => server.feed('unheard').followers).toBe(1);
  // What is from before the device's first look isn't new.
  await page.waitForTimeout(1_100);
  noor.row.recap = { text: 'Tea?', at: nowSeconds() };
  noor.unheard = 1;
  pushUnheard(server);
  await expect.poll(() => bold(page), { timeout: 5_000 }).toEqual([expect.stringContaining('Noor')]);
  // Counted once the row is bold, thus after the reading that the first push caused. The second
  // push must leave the number as it is.
  const reads = server.seen('/targets').length;
  noor.unheard = 2;
  pushUnheard(server);
  await page.waitForTimeout(1_000);
  expect(server.seen('/targets').length).toBe(reads);
});

test('a chat that was opened without a network is read, and its people are told, once that is back', async () => {
  const noor = sampleThread('Noor', [message('assistant', 'Tea?')], { harness: 'matrix', marked_unread: true });
  const server = await startServer([noor, sampleThread('Tides', [message('assistant', 'High water is at noon.')])]);
  const page = await openPaired(server, '/chats');
  await page.getByText('Tides').click();
  await page.getByText('High water').waitFor();
  await page.goBack();
  // Tides has been opened, so the one bold row left is Noor, which the server has marked as
  // unread.
  await expect.poll(() => bold(page)).toHaveLength(1);
  // The chat's text must be stored on the device before the network goes, as it can't be fetched
  // after that.
  await expect.poll(() => savedText(page), { timeout: 10_000 }).toContain('Tea?');

  await page.context().setOffline(true);
  await page.getByText('Noor').click();
  await page.getByText('Tea?').waitFor();
  await page.goBack();
  await page.getByText('Noor').waitFor();
  expect(await bold(page)).toEqual([]);
  await page.context().setOffline(false);
  await expect.poll(() => noor.row.marked_unread, { timeout: 15_000 }).toBe(false);
  // Exactly one report is expected, although the chat was opened without a network and the report
  // had to wait.
  await expect.poll(() => server.seen('/session/read').length).toBe(1);
  expect(await bold(page)).toEqual([]);
});
