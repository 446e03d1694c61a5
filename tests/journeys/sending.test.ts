/*
 * Journeys of a message from the text box to the server, and back again when it fails or is
 * withdrawn. Each test shapes the server first, by holding a path, adding faults, fixing an answer
 * or slowing its pace, then sends through the page and compares what is shown with the requests
 * the server has seen. Counting requests matters as much as looking at the page, because a message
 * sent twice or to the wrong place may look right. Later tests cover chats with people,
 * cancelling, unsending and stopping.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { go, openConversation, openPaired, ready, say, startServer, threadPath } from './driver';

test('a message is sent by button and by keyboard, and shows once', async () => {
  const { server, page } = await openConversation();
  // While the reply is held, the message has to show and the box has to be empty before any answer
  // exists.
  const release = server.hold('/reply');
  const box = page.getByRole('textbox');
  const said = (text: string) => page.locator('.msg.user', { hasText: text });

  await say(page, 'When does it turn?');
  await said('When does it turn?').waitFor();
  expect(await box.inputValue()).toBe('');
  // Its page ends before the answer.
  await page.reload();
  release();
  await page.getByText('You said: When does it turn?').waitFor();
  // One bubble and one request: the reload neither doubled the message nor sent it again.
  expect([await said('When does it turn?').count(), server.seen('/reply').length]).toEqual([1, 1]);

  await box.fill('And tomorrow?');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('You said: And tomorrow?').waitFor();
  expect(await said('And tomorrow?').count()).toBe(1);
});

test('after Send, even pressed twice, the next words go into the box', async () => {
  const { server, page } = await openConversation();
  const box = page.getByRole('textbox');
  // What watches over second taps comes with it.
  await page.locator('.bars-corner-top').waitFor();
  await box.fill('One');
  // The second press lands just after the box was emptied. It must not send again, nor take the
  // focus away from the box.
  await page.getByRole('button', { name: 'Send', exact: true }).dblclick();
  await expect.poll(() => box.inputValue()).toBe('');
  // Typed without choosing the box, so the words arrive there only if it has the focus.
  await page.keyboard.type('Two');
  expect(await box.inputValue()).toBe('Two');
  await expect.poll(() => server.seen('/reply').map(({ body }) => body.text)).toEqual(['One']);
});

test('a failed message keeps its text and can be retried or discarded', async () => {
  const { thread, server, page } = await openConversation();
  // Two drops cover the first sending and the first Retry, so the second Retry is the one that
  // gets through.
  server.faults = [{ path: '/reply', times: 2, do: 'drop' }];
  const failed = page.locator('.msg.user', { hasText: 'Set the alarm' });

  await say(page, 'Set the alarm');
  await failed.getByText('Could not reach Workbench').waitFor();
  expect(server.seen('/reply')).toHaveLength(1);
  await failed.getByRole('button', { name: 'Discard' }).waitFor();
  // The words are kept in the thread's draft on the server too, and not just in the failed bubble.
  await expect.poll(() => thread.draft.text).toBe('Set the alarm');

  await page.reload();
  await failed.getByText('Could not reach Workbench').waitFor();
  await failed.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => server.seen('/reply').length).toBe(2);
  await failed.getByText('Could not reach Workbench').waitFor();
  await failed.getByRole('button', { name: 'Retry' }).click();
  await page.getByText('You said: Set the alarm').waitFor();
  expect(await failed.count()).toBe(1);
  expect(await page.getByRole('textbox').inputValue()).toBe('');

  server.faults = [{ path: '/reply', times: 1, do: 503 }];
  const unwanted = page.locator('.msg.user', { hasText: 'Never mind' });
  await say(page, 'Never mind');
  await unwanted.getByRole('button', { name: 'Discard' }).click();
  await unwanted.waitFor({ state: 'detached' });
  await page.reload();
  await page.getByText('You said: Set the alarm').waitFor();
  expect(await unwanted.count()).toBe(0);
  // Three tries of the first message and one of the discarded one. A fifth request would mean that
  // discarding or reloading had sent something again.
  expect(server.seen('/reply')).toHaveLength(4);
});

test('a message without an answer, or with one that can’t be read, fails with its reason and keeps its words', async () => {
  const { server, page } = await openConversation();
  const failed = page.locator('.msg.user', { hasText: 'Set the alarm' });
  server.faults = [{ path: '/reply', times: 1, do: 'webPage' }];
  await say(page, 'Set the alarm');
  await failed.getByText('The server’s answer could not be understood').waitFor();
  // The page's clock is replaced before the reload, so that the timers of the freshly loaded page
  // are under the test's control from the start.
  await page.clock.install();
  await page.reload();

  server.faults = [{ path: '/reply', times: 1, do: 'wait' }];
  await failed.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => server.seen('/reply').length).toBe(2);
  // The limit is 120 s: after 119 s the message still counts as being sent, and one more second
  // turns it into a failure.
  await page.clock.runFor(119_000);
  await failed.getByText('sending…').waitFor();
  await page.clock.runFor(1_000);
  await failed.getByText('Workbench is slow to answer').waitFor();
  await failed.getByRole('button', { name: 'Retry' }).click();
  await page.getByText('You said: Set the alarm').waitFor();
  expect(await failed.count()).toBe(1);
});

test('a button in the conversation works at the first press while the text box has the focus', async () => {
  const thread = sampleThread('Tides', numberedMessages(20));
  const server = await startServer([thread]);
  server.faults = [{ path: '/reply', times: 1, do: 503 }];
  const page = await openPaired(server, threadPath(thread));
  await say(page, 'Set the alarm');
  // Filling puts the focus into the box. Pressing Retry takes it away again, and that change must
  // not cost the press.
  await page.getByRole('textbox').fill('Half a sentence');
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByText('You said: Set the alarm').waitFor();
});

test('after a message has left a folded composer, Stop works at the first press, and nothing moves under it', async () => {
  const thread = sampleThread('Tides', numberedMessages(60));
  // The turn enters the working state and does nothing more, so Stop stays on the page for as long
  // as the test needs it.
  thread.runTurn = async () => thread.setState('working');
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  // Wheel events go to what is under the pointer, so the pointer has to rest on the conversation
  // before scrolling.
  await page.getByText('Message 60', { exact: true }).hover();
  const scroll = async (by: number) => {
    await page.mouse.wheel(0, by);
    await page.waitForTimeout(300);
  };
  await scroll(-3_000);
  // Four steps of 200 px go 800 px back down after the way up, which leaves the composer folded.
  for (let step = 0; step < 4; step++) await scroll(200);
  await page.getByRole('textbox').waitFor({ state: 'hidden' });
  await page.locator('.keyboard-key').click();
  await say(page, 'Go on');

  const stop = page.getByTestId('turn-stop');
  await ready(stop);
  await stop.hover();
  // The place is taken before the button goes down and compared 600 ms later, still pressed. If
  // the button slid away in between, the release would land elsewhere and no click would follow.
  const before = await stop.boundingBox();
  await page.mouse.down();
  await page.waitForTimeout(600);
  expect(await stop.boundingBox()).toEqual(before);
  await page.mouse.up();
  await expect.poll(() => server.seen('/session/stop').length).toBe(1);
});

test('a suggested reply is sent with one tap, and can be taken back for editing', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  thread.more = { suggestions: [{ text: 'Only Bergen', source: 'agent', agent: 'Claude' }] };
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  const chip = page.getByRole('button', { name: 'Only Bergen' });
  await chip.waitFor();
  // A tap that comes at once was aimed at what stood there before.
  await page.waitForTimeout(900);
  await chip.click();
  await page.getByText('You said: Only Bergen').waitFor();
  await page.getByTestId('chip-edit-key').click();
  await page.getByText('Taken back').waitFor();
  expect(await page.getByRole('textbox').inputValue()).toBe('Only Bergen');
  // The request carries the source of the suggestion, so the server can tell a tapped reply from a
  // typed one.
  expect(server.seen('/reply')[0]?.body).toMatchObject({ text: 'Only Bergen', from_chip: 'agent' });
  await page.reload();
  await page.getByText('Taken back').waitFor();
});

test('a failed slash command returns to the text box', async () => {
  const { server, page } = await openConversation();
  server.faults = [{ path: '/rename', times: 1, do: 503 }];
  const box = page.getByRole('textbox');
  // The command goes to /rename and not to /reply. Its single fault makes the first try fail, so
  // the same text can be sent again from the box.
  await say(page, '/rename Low water');
  await expect.poll(() => server.seen('/rename').length).toBe(1);
  await expect.poll(() => box.inputValue()).toBe('/rename Low water');
  await box.press('Control+Enter');
  await page.getByRole('heading', { name: 'Low water' }).waitFor();
  expect(await box.inputValue()).toBe('');
});

test('a send shows a working agent, but not in a chat with a person', async () => {
  const agent = sampleThread('Tides', numberedMessages(2));
  // The matrix harness is what makes this thread a chat with a person.
  const room = sampleThread('Ingrid', numberedMessages(2), { harness: 'matrix' });
  const server = await startServer([agent, room]);
  server.wordMs = 60_000;
  // Never released, so the signs of work have to come from the sending itself and not from an
  // answer.
  server.hold('/reply');
  const page = await openPaired(server, threadPath(agent));
  const signsOfWork = page.locator('.working-dots, .turn-stop');
  await say(page, 'When does it turn?');
  await signsOfWork.first().waitFor();

  await go(page, threadPath(room));
  await page.getByPlaceholder('Write a message…').waitFor();
  await say(page, 'Are you there?');
  // Waiting for the message first gives the signs of work their chance to appear; a count taken
  // earlier would prove nothing.
  await page.locator('.msg.user', { hasText: 'Are you there?' }).waitFor();
  expect(await signsOfWork.count()).toBe(0);
});

test('a message whose wording is still being checked leaves as typed when the page ends', async () => {
  const room = sampleThread('Ingrid', numberedMessages(2), { harness: 'matrix' });
  const server = await startServer([room]);
  // The check of the wording never gets an answer, so the message is still waiting for it when the
  // reload ends the page.
  server.hold('/voice/tidy');
  const page = await openPaired(server, threadPath(room));
  await page.getByRole('textbox').fill('um, come to the station at seven');
  await page.getByTestId('tidy-key').waitFor();
  await page.getByRole('textbox').press('Control+Enter');
  await expect.poll(() => server.seen('/voice/tidy').length).toBe(1);
  await page.reload();
  // The leading "um," is still there, which shows that the words left unchanged, and the single
  // entry shows that they left once.
  await expect
    .poll(() => server.seen('/reply').map(({ body }) => body.text))
    .toEqual(['um, come to the station at seven']);
});

test('a message from the phone is not taken back for a first one that was cancelled', async () => {
  // The slow start leaves time for both presses on the cancel key.
  const server = await startServer([], { pace: { start: [15_000, 15_000] } });
  const laptop = await openPaired(server, '/new');
  await say(laptop, 'Hello there');
  const cancel = laptop.getByTestId('my-cancel');
  await cancel.click();
  // Cancelling takes two presses: the first one asks, the second one carries it out.
  await cancel.click();
  await laptop.getByText('Taken back').waitFor();
  const [thread] = server.listedThreads;
  // Written on the phone.
  thread?.say(message('user', 'When is low water?'));
  await laptop.getByText('When is low water?').waitFor();
  // That something does not happen can't be polled for, so a wrong second retraction gets a second
  // to show itself.
  await laptop.waitForTimeout(1_000);
  expect(server.seen('/session/retract').map(({ body }) => body.text)).toEqual(['Hello there']);
});

test('a second message that is sent as the chat opens goes there', async () => {
  const server = await startServer();
  const page = await openPaired(server, '/new');
  // As slow as a phone.
  const browser = await page.context().newCDPSession(page);
  // The processor runs at a quarter of its speed, which widens the gap between the new address and
  // a chat that is ready. The command goes over the DevTools protocol, so this test needs
  // Chromium.
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await say(page, 'Hello there');
  await page.waitForURL(/\/t\//);
  await say(page, 'And a second one');
  await page.waitForTimeout(3_000);
  // A request to /ask opens a chat. If the second message were listed here, too, it would have
  // begun a chat of its own.
  expect(server.seen('/ask').map(({ body }) => body.text)).toEqual(['Hello there']);
});

test('what was unsent goes from people, although the chat was left', async () => {
  const chat = sampleThread('Bo', numberedMessages(2), { harness: 'matrix' });
  // The chat shows the message 3 s after it was sent, which is long enough to cancel it and leave
  // before that.
  const server = await startServer([chat], { pace: { echo: [3_000, 3_000] } });
  // Their network has it already.
  server.answers['POST /session/retract'] = {};
  const page = await openPaired(server, '/chats');
  await page.getByText('Bo', { exact: true }).first().click();
  await page.getByText('Message 2').waitFor();
  await say(page, 'Oops');
  const unsend = page.getByTestId('my-cancel').last();
  await unsend.click();
  await unsend.click();
  await page.getByText('Taken back').waitFor();
  await page.goBack();
  await page.waitForURL(/chats/);
  // The chat had two messages, so the third is the cancelled one turning up after all. The app
  // must answer it with an unsend, although another page is open by then.
  await expect.poll(() => chat.messages.length, { timeout: 6_000 }).toBe(3);
  await expect.poll(() => server.seen('/session/unsend').length, { timeout: 8_000 }).toBe(1);
});

test('“Unsend for everyone” keeps its first press when the server shows the message meanwhile', async () => {
  const chat = sampleThread('Bo', numberedMessages(2), { harness: 'matrix' });
  const server = await startServer([chat], { pace: { echo: [2_000, 2_000] } });
  const page = await openPaired(server, `/t/${chat.row.session}`);
  await page.getByText('Message 2').waitFor();
  await say(page, 'Oops,\nwrong chat');
  const unsend = page.getByTestId('my-cancel').last();
  // The first press comes about 1 s before the message arrives at 2 s, and the second one after
  // it. If the arrival replaced the key with a fresh one, the second press would count as a first
  // and no unsend would be sent.
  await page.waitForTimeout(1_000);
  await unsend.click();
  await expect.poll(() => chat.messages.length).toBe(3);
  await page.waitForTimeout(500);
  await unsend.click();
  await expect.poll(() => server.seen('/session/unsend').length).toBe(1);
});

test('“Send now” after leaving and coming back stops nothing more', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  // An answer that says the message is queued is what brings up the "Send now" key.
  server.answers['POST /reply'] = { session: thread.row.session, queued: true, driver: 'headless' };
  const page = await openPaired(server, '/chats');
  const open = () => page.getByText('Tides').first().click();
  await open();
  await page.getByText('Message 4').waitFor();
  await say(page, 'One');
  // The stop is never answered, so it is still under way when the chat is left and opened again.
  server.hold('/session/stop');
  const key = page.getByRole('button', { name: 'Send now' });
  await key.click();
  await page.goBack();
  await page.waitForURL(/chats/);
  await open();
  // Both outcomes are fine here: the key may be gone or may not take a press, or it is pressed and
  // must do nothing. Hence the short timeout and the ignored failure; the count of stops below
  // decides.
  await key.click({ timeout: 3_000 }).catch(() => {});
  await page.waitForTimeout(500);
  expect(server.seen('/session/stop').length).toBe(1);
});
