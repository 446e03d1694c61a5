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
  thread.say({ ...reply, parts: [{ type: 'text', text: 'It turns at noon.' }], turn: { running: false } });
  thread.say(message('user', 'Thanks'));
  await server.start();
  await page.getByText('Thanks').waitFor({ timeout: 20_000 });
  await page.getByText('It turns at noon.').waitFor();

  await page.context().setOffline(true);
  thread.endStreams();
  thread.say(message('assistant', 'You are welcome.'));
  await page.waitForTimeout(500);
  await page.context().setOffline(false);
  await page.getByText('You are welcome.').waitFor({ timeout: 20_000 });

  const all = (await words()).join('\n');
  for (const text of ['Message 1', 'Message 4', 'It turns', 'Thanks', 'You are welcome.']) {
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

  thread.silent = true;
  thread.say(message('assistant', 'Said into the void'));
  thread.silent = false;
  await page.clock.fastForward(46_000);
  await page.clock.fastForward(4_000);
  await page.getByText('Said into the void').waitFor();
});

test('a delivered message shows once, even if the response was lost', async () => {
  const { thread, server, page } = await openConversation();
  await page.route('**/reply', async (route) => {
    await route.fetch();
    await route.abort();
  });
  thread.silent = true;
  await say(page, 'Set the alarm');
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  thread.silent = false;
  thread.endStreams();
  await page.getByText('You said: Set the alarm').waitFor({ timeout: 20_000 });
  expect(await page.locator('.msg.user', { hasText: 'Set the alarm' }).count()).toBe(1);
  await expect.poll(() => thread.draft.text).toBe('');
  expect(server.seen('/reply')).toHaveLength(1);
});
