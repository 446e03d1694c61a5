/*
 * Breaks the connection between page and server in different ways and checks that messages still
 * arrive, once each. Servers stop, streams fall silent, requests hang and responses get lost,
 * while the thread object goes on taking messages on the server's side. Where the page would wait
 * for many seconds, the browser's clock is replaced and moved on by hand. That has to happen
 * before the conversation is loaded, so that its timers run on the new clock.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { go, openConversation, openPaired, say, startServer, threadPath } from './driver';

test('a conversation loses and duplicates nothing while its server restarts and the network drops', async () => {
  const { thread, server, page } = await openConversation();
  const words = () => page.locator('.msg').allInnerTexts();

  const reply = thread.say(message('assistant', 'It turns', { turn: { running: true } }));
  await page.getByText('It turns').waitFor();
  await server.stop();
  // This is the same message with its final text, changed while the server is down. The page must
  // replace the half it has and not add a second message.
  thread.say({ ...reply, parts: [{ type: 'text', text: 'It turns at noon.' }], turn: { running: false } });
  thread.say(message('user', 'Thanks'));
  await server.start();
  await page.getByText('Thanks').waitFor({ timeout: 20_000 });
  await page.getByText('It turns at noon.').waitFor();

  await page.context().setOffline(true);
  // Ends the open streams from the server's side too, so the next message can't reach the page
  // over one of them.
  thread.endStreams();
  thread.say(message('assistant', 'You are welcome.'));
  await page.waitForTimeout(500);
  await page.context().setOffline(false);
  await page.getByText('You are welcome.').waitFor({ timeout: 20_000 });

  const all = (await words()).join('\n');
  for (const text of ['Message 1', 'Message 4', 'It turns', 'Thanks', 'You are welcome.']) {
    // Splitting at a text that occurs once gives two pieces; a lost text would give one, a
    // duplicate three.
    expect(all.split(text)).toHaveLength(2);
  }
});

test('a stream that has gone silent is opened again', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  const page = await openPaired(server);
  await page.clock.install();
  await go(page, threadPath(thread));
  await page.getByText('Message 4').waitFor();

  // The message is stored in the thread but not announced, and the stream stays open. The page can
  // find it only by asking again.
  thread.silent = true;
  thread.say(message('assistant', 'Said into the void'));
  thread.silent = false;
  await page.clock.fastForward(46_000);
  // A jump of the clock fires a due timer at most once. A timer that is set during the first jump
  // needs this second one to come due.
  await page.clock.fastForward(4_000);
  await page.getByText('Said into the void').waitFor();
});

test('a reply shows within 30 s behind a proxy that blocks streams, though one answer is lost', async () => {
  const { thread, server, page } = await openConversation();
  server.faults = [{ path: `/threads/${thread.row.session}/events`, times: 99, do: 'wait' }];
  await page.clock.install();
  await page.reload();
  // The count falls from 99 to 98 when the page's first request for the stream hangs. Moving the
  // clock earlier could miss the timer that gives up on it.
  await expect.poll(() => server.faults[0]?.times).toBe(98);
  await page.clock.fastForward(5_000);
  await page.getByText('Message 4').waitFor();

  server.faults.push({ path: '/conversation/log', times: 1, do: 'wait' });
  await say(page, 'When does it turn?');
  await expect.poll(() => server.seen('/reply').length).toBe(1);
  // 20 s on the page's clock and at most 10 s of waiting below make up the 30 s.
  await page.clock.fastForward(20_000);
  await page.getByText('You said: When does it turn?').waitFor({ timeout: 10_000 });
});

test('a message leaves the device within 25 s although every read hangs', async () => {
  const { thread, server, page } = await openConversation();
  await page.clock.install();
  server.faults = [{ path: '*', method: 'GET', times: 999, do: 'wait' }];
  await go(page, threadPath(thread));
  // A browser opens no more than six connections to a server.
  await expect.poll(() => 999 - (server.faults[0]?.times ?? 0)).toBeGreaterThan(5);
  await say(page, 'Set the alarm');
  await page.getByText('sending…').waitFor();
  // The hanging reads hold the connections, so the reply has not yet reached the server.
  expect(server.seen('/reply')).toHaveLength(0);
  // 20 s on the page's clock and up to 5 s of polling make up the 25 s.
  await page.clock.runFor(20_000);
  await expect.poll(() => server.seen('/reply').length, { timeout: 5_000 }).toBe(1);
});

test('a delivered message shows once, even if the response was lost', async () => {
  const { thread, server, page } = await openConversation();
  // The request does reach the server, but the page is told that it failed.
  await page.route('**/reply', async (route) => {
    await route.fetch();
    await route.abort();
  });
  // With the thread silent, the stream can't tell the page that its message arrived, so the page
  // has to offer Retry.
  thread.silent = true;
  await say(page, 'Set the alarm');
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  thread.silent = false;
  // Makes the page connect again, and so learn that the message is already there.
  thread.endStreams();
  await page.getByText('You said: Set the alarm').waitFor({ timeout: 20_000 });
  expect(await page.locator('.msg.user', { hasText: 'Set the alarm' }).count()).toBe(1);
  await expect.poll(() => thread.draft.text).toBe('');
  // Retry was never clicked, and the page must not have sent the message again by itself.
  expect(server.seen('/reply')).toHaveLength(1);
});
