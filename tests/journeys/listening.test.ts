/*
 * Checks how the page follows a reply that the server reads aloud, and when a reply or a room
 * counts as heard or read. openReading starts a conversation, lets the server read a long reply
 * and hands out its reader, so a test can move the voice without touching the page. The page is
 * then judged by the sentence in view and by the requests it sends. The tests about read marks
 * switch the page between hidden and visible with setHidden, because a mark may be sent only for
 * what could be seen.
 */
import { expect, test, vi } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { go, longPress, openConversation, openPaired, type Page, say, startServer, threadPath } from './driver';

/**
 * Each paragraph is one sentence, so the number in the text equals the index in data-i: index 15
 * holds "Sentence 15 tells". The last index is 29.
 */
const longReply = Array.from({ length: 30 }, (_, at) => `Sentence ${at} tells of the tide and of the boats.`).join(
  '\n\n',
);

/** The index of the highlighted sentence while it can be seen above the footer; otherwise -1. */
const visibleSentence = (page: Page) =>
  page.evaluate(() => {
    // A missing element gives a box of zeros instead of an error. Without a highlighted sentence
    // the result is NaN or -1, and neither passes a check for an index of 0 or more.
    const boxOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect() ?? new DOMRect();
    const { top, bottom } = boxOf('.sentence.now');
    const isVisible = top >= boxOf('.viewport').top && bottom <= boxOf('.viewport > .footer').top;
    return isVisible ? Number(document.querySelector<HTMLElement>('.sentence.now')?.dataset.i) : -1;
  });

/** A sentence that moves away under the pointer cancels a hold. */
async function untilAtRest(page: Page): Promise<void> {
  const tops: number[] = [];
  const isAtRest = async () => {
    tops.unshift(await page.locator('.viewport').evaluate((view) => view.scrollTop));
    // The newest position stands first, and tops[4] is undefined until five samples exist. The
    // view thus has to show the same position four intervals apart, which is 800 ms.
    return tops[0] === tops[4];
  };
  await expect.poll(isAtRest, { interval: 200, timeout: 8_000 }).toBe(true);
}

const setHidden = (page: Page, hidden: boolean) =>
  page.evaluate((value) => {
    // The own property hides the getter of the prototype. It must be configurable, or the second
    // call could not define it again. The event is needed too, as a changed property alone
    // notifies nobody.
    Object.defineProperty(document, 'hidden', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }, hidden);

async function openReading() {
  const { thread, server, page } = await openConversation();
  await page.evaluate(() => localStorage.setItem('mivora.tipsOff', '1'));
  // The setting is written after the first load, so the page is loaded again to start with it. The
  // reading begins after that, and the reload does not fall into it.
  await page.reload();
  await page.getByText('Message 4').waitFor();
  const player = server.state(speech);
  readAloud(player, thread, thread.say(message('assistant', longReply)));
  await page.locator('.sentence.now').waitFor();
  const sent = (path: string) => server.seen(path, 'POST').map(({ body }) => body);
  return { thread, page, sent, reader: player.reader };
}

test('the view follows the voice until the user scrolls away, and again when asked', async () => {
  const { page, reader, sent } = await openReading();
  const seen = () => expect.poll(() => visibleSentence(page), { timeout: 8_000 });
  await seen().toBeGreaterThanOrEqual(0);
  reader.goTo(15);
  await seen().toBeGreaterThanOrEqual(15);

  // The wheel acts where the pointer is, so the pointer first has to be over the conversation.
  await page.mouse.move(150, 300);
  await page.mouse.wheel(0, -2_000);
  await seen().toBe(-1);
  await page.getByTestId('follow-pill').click();
  await seen().toBeGreaterThanOrEqual(15);

  await untilAtRest(page);
  await page.locator('.sentence[data-i="14"]').click();
  await expect.poll(() => sent('/speech/ctl')).toMatchObject([{ action: 'goto-sentence', arg: 14 }]);
  await longPress(page.locator('.sentence[data-i="15"]'));
  await page.getByTestId('reply-strip').getByText('Sentence 15 tells').waitFor();
  // Still one request, the one from the tap on sentence 14: the long press quotes its sentence for
  // a reply and must not move the voice.
  expect(sent('/speech/ctl')).toHaveLength(1);

  reader.finish();
  const fromBottom = (view: HTMLElement) => view.scrollHeight - view.scrollTop - view.clientHeight;
  await expect.poll(() => page.locator('.viewport').evaluate(fromBottom), { timeout: 8_000 }).toBeLessThan(4);
});

test('a reply that a send interrupted shows what was missed, and resumes there', async () => {
  const { thread, page, reader, sent } = await openReading();
  const session = thread.row.session;
  // With an empty turn the agent answers nothing, so no new reply gets in the way of the
  // interrupted one.
  thread.runTurn = async () => {};
  reader.goTo(20);
  await page.locator('.sentence.said[data-i="19"]').waitFor();
  await say(page, 'Wait a moment');
  await page.locator('.sentence.missed[data-i="29"]').waitFor();
  expect(await page.locator('.sentence.missed[data-i="19"]').count()).toBe(0);

  await page
    .getByRole('button', { name: /^Resume this reply at/ })
    .last()
    .click();
  // The voice may have gone on between goTo(20) and the sending, so the exact sentence is left
  // open here. The next check sets the lower limit of 20.
  await expect.poll(() => sent('/speech/ctl')).toMatchObject([{ action: 'replay-id', sentence: expect.any(Number) }]);
  await expect.poll(() => visibleSentence(page), { timeout: 8_000 }).toBeGreaterThanOrEqual(20);
  expect(sent('/reply')).toEqual([{ session, text: 'Wait a moment' }]);
});

test('an unheard reply counts as heard once it was read on screen, but not on a hidden page', async () => {
  const { thread, server, page } = await openConversation();
  const marks = () => server.seen('/speech/heard').map(({ body }) => body);
  await page.clock.install();
  await setHidden(page, true);
  const reply = server.state(speech).replies.add(thread, thread.say(message('assistant', 'All is done.')), true);
  // The page is visible just long enough to show the unheard reply. It is hidden again before the
  // five seconds run, which therefore must not lead to a report.
  await setHidden(page, false);
  await page.getByText('Play the unheard reply').waitFor();
  await setHidden(page, true);
  await page.clock.runFor(5_000);
  expect(marks()).toEqual([]);

  await setHidden(page, false);
  await expect.poll(marks, { timeout: 8_000 }).toEqual([{ ids: [reply?.id], seen: true }]);
  await page.getByTestId('play-unheard-under').waitFor({ state: 'detached' });
});

test('playing what is unheard reads all of it, in order, though it stands on the screen', async () => {
  const { thread, server, page } = await openConversation();
  const { replies, reader } = server.state(speech);
  const texts = ['Bo is here.', 'Bo has hurt his hand.', 'Please call him tonight.'];
  for (const text of texts) replies.add(thread, thread.say(message('assistant', text)), true);
  const play = vi.spyOn(reader, 'play');
  // At once: what has stood on the screen for some seconds counts as read, and the key goes.
  await page.getByTestId('play-unheard-under').dispatchEvent('click');
  await expect.poll(() => thread.unheard).toBe(0);
  // The spy still calls the real play, so the replies are really played. The first sentence of
  // each shows that none was left out and that the order held.
  expect(play.mock.calls.map(([reply]) => reply.sentences[0])).toEqual(texts);
  // No report of reading was sent, so the count fell to 0 through the playing and not because the
  // replies stood on screen.
  expect(server.seen('/speech/heard')).toEqual([]);
});

test('a room reports each newest message as opened while it is visible, and can be marked read by hand', async () => {
  const room = sampleThread('Ingrid', numberedMessages(2), { harness: 'matrix', read_receipts: 'reply' });
  const { session } = room.row;
  const server = await startServer([room]);
  const receipts = () => server.seen('/session/read').map(({ body }) => body);
  const page = await openPaired(server);
  await go(page, threadPath(room));
  await expect.poll(receipts).toEqual([{ session, why: 'open', id: room.messages.at(-1)?.id }]);

  const markRead = page.getByTestId('mark-read-under');
  await markRead.click();
  await markRead.waitFor({ state: 'detached' });
  expect(receipts().at(-1)).toEqual({ session, why: 'button' });

  await setHidden(page, true);
  const { id } = room.say(message('assistant', 'Are you there?'));
  await markRead.waitFor();
  // The message that came while the page was hidden adds no report to the two before it. Its
  // report follows once the page is visible, with the new message's id.
  expect(receipts()).toHaveLength(2);
  await setHidden(page, false);
  await expect.poll(() => receipts().at(-1)).toEqual({ session, why: 'open', id });
});
