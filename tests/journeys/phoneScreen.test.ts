/*
 * Checks that what a user needs stays uncovered on small screens, with a keyboard open or a reply
 * being read. All tests but the last start from a server with a long reply in its player; they
 * open a page of a given size, type or press, and then ask the browser which element lies at a
 * point. That answer, unlike a plain visibility check, also tells of bars that lie over an
 * element. The keyboard is opened after the tap that puts the cursor into a box.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message, type SampleThread } from '../server/SampleThread';
import { sampleServer } from '../server/samples';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { openFind, openKeyboard, openPaired, type Phone, startForTest, startServer, threadPath } from './driver';

/** A question that is higher than what a keyboard leaves, or with more options than a screen has room for. */
function harbours(count = 5) {
  const options = Array.from({ length: count }, (_, at) => ({
    n: at + 1,
    label: `Harbour ${at + 1}`,
    description: '–',
  }));
  return { key: 'harbours', kind: 'question', questions: [{ question: 'Which harbour comes first?', options }] };
}

const upright = { width: 390, height: 740, left: 420 };
const onItsSide = { width: 740, height: 390, left: 130 };

const both = [upright, onItsSide];
const boxes: [what: string, path: (thread: SampleThread) => string, box: string, phones: Phone[]][] = [
  ['an answer in own words', threadPath, '.own-words textarea', both],
  ['an answer on Home', () => '/', '.own-words textarea', both],
  ['a message', threadPath, '.composer textarea', both],
  ['a message to a background agent', () => '/t/accessibility/agents/forms', '.agent-form textarea', both],
  // On its side, the player leaves no room for it.
  ['the name of a person', () => '/new', '.new-to input', [upright]],
];

/** More than a line. */
const words = 'Kiel, because nobody has a complete table of its tides, and two of its ferries wait for one';

/** Runs in the page. Whether the end of the text can be seen, where the cursor is. */
function showsCursor(): boolean {
  const box = document.activeElement as HTMLElement;
  const { left, bottom } = box.getBoundingClientRect();
  const { lineHeight, paddingLeft, paddingBottom } = getComputedStyle(box);
  const [line = 0, paddingStart = 0, paddingEnd = 0] = [lineHeight, paddingLeft, paddingBottom].map(Number.parseFloat);
  // Probes 2 px into the text and half a line above its bottom padding. With a bottom of 400, a
  // padding of 8 and lines of 20, that is a height of 382. The line height has to compute to a
  // length, as the word normal would parse to NaN.
  return document.elementFromPoint(left + paddingStart + 2, bottom - paddingEnd - line / 2) === box;
}

/** Runs in the page. Whether a press on the middle of an element reaches it. */
function isOpen(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  // An icon inside the element counts as the element. A point outside the viewport gives null,
  // which no element contains.
  return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

async function startReading() {
  const server = await startForTest(sampleServer());
  const thread = sampleThread('Tides', numberedMessages(9));
  server.add(thread);
  // Fifty sentences keep the player busy while a test types.
  readAloud(server.state(speech), thread, thread.say(message('assistant', 'High water is at noon. '.repeat(50))));
  return { server, thread };
}

test.each(boxes)('%s is typed in sight while a reply is read', async (_, path, selector, phones) => {
  const { server, thread } = await startReading();
  // The two boxes for own words belong to a question, so one is asked before the page opens.
  if (selector.includes('own-words')) thread.ask(harbours());
  for (const phone of phones) {
    // Each size gets a page of its own, all on the same server and thread.
    const page = await openPaired(server, path(thread), { viewport: phone, hasTouch: true });
    await page.locator(selector).first().tap();
    await openKeyboard(page, phone);
    await page.keyboard.type(words);
    await expect.poll(() => page.evaluate(showsCursor), { message: `${phone.left} px are left` }).toBe(true);
  }
});

test('what is found in a thread shows above the keyboard while a reply is read', async () => {
  const { server, thread } = await startReading();
  const page = await openPaired(server, threadPath(thread), { viewport: upright, hasTouch: true });
  await page.getByTestId('main-key').waitFor();
  await openFind(page);
  await page.locator('.find-bar input').tap();
  await openKeyboard(page, upright);
  await page.keyboard.type('Message 2');
  const isSeen = (text: Element) => {
    // The probe sits 2 px inside the left edge, at half the height; a bar that lies over the text
    // would be hit instead.
    const { left, top, height } = text.getBoundingClientRect();
    return text.contains(document.elementFromPoint(left + 2, top + height / 2));
  };
  await expect.poll(() => page.getByText('Message 2').evaluate(isSeen)).toBe(true);
});

test.each([
  ['at a zoom of 300 %', { width: 455, height: 213 }],
  ['on a closed foldable phone', { width: 280, height: 653 }],
])('while a reply is read, the text box and all keys have room %s', async (_, viewport) => {
  const { server, thread } = await startReading();
  const page = await openPaired(server, threadPath(thread), { viewport });
  await page.getByTestId('main-key').waitFor();
  // The index -1 picks the last match, because a locator must stand for one element to be
  // evaluated.
  for (const key of ['.composer textarea', '.composer .mic', '.mini-keys button >> nth=-1']) {
    await expect.poll(() => page.locator(key).evaluate(isOpen), { message: key }).toBe(true);
  }
  // Once stopped, the player may show other keys, so their places are checked again; waiting for
  // Replay makes sure that the change has arrived.
  server.state(speech).reader.stop();
  await page.getByRole('button', { name: 'Replay' }).waitFor();
  for (const key of await page.locator('.mini-keys button').all()) expect(await key.evaluate(isOpen)).toBe(true);
});

test('once a message is sent, the player, the keys of the text box and the reply are in sight above the keyboard', async () => {
  const { server, thread } = await startReading();
  thread.replyTo = () => 'The tables are ready.';
  const page = await openPaired(server, threadPath(thread), { viewport: upright, hasTouch: true });
  await page.getByTestId('main-key').waitFor();
  await page.locator('.composer textarea').tap();
  await openKeyboard(page, upright);
  await page.keyboard.type('Thanks');
  await page.getByRole('button', { name: 'Send', exact: true }).tap();
  const spoken = page.locator('.live-text', { hasText: 'ready' });
  // The live text has to be seen first: waiting for its removal alone would succeed before the
  // reply has begun.
  await spoken.waitFor();
  await spoken.waitFor({ state: 'detached' });
  for (const part of ['text=The tables are ready.', '.composer-tools button >> nth=0', '[data-testid=main-key]']) {
    await expect.poll(() => page.locator(part).evaluate(isOpen), { message: part }).toBe(true);
  }
});

test('a question that fills the screen begins below the status bar', async () => {
  const thread = sampleThread('Tides', numberedMessages(9));
  thread.ask(harbours(15));
  const page = await openPaired(await startServer([thread]), threadPath(thread), { viewport: upright });
  // As the phone shell does, whose bars lie over the page.
  await page.evaluate(() => document.documentElement.style.setProperty('--bar-top', '40px'));
  // A missing box counts as 0, which is below 40, so the poll goes on until the question is drawn.
  const top = async () => Math.round((await page.locator('.ask-dock').boundingBox())?.y ?? 0);
  await expect.poll(top).toBeGreaterThanOrEqual(40);
});
