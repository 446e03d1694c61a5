/*
 * Measures where a row, a sentence or the whole view stands in a real browser page, does something
 * that could move it, and measures again. The threads are seeded on a test server that the test
 * also steers, so a reply, a seek or a late answer can be set off from outside the page. Where
 * movement is expected the tests poll for it; where nothing may move they wait a fixed time first,
 * because a check made at once would pass before a late scroll had begun. Positions are mostly
 * compared on the screen and not by scroll offset, since rows above may change their height.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { go, openFind, openPaired, type Page, say, startServer, threadPath } from './driver';

/**
 * Polling in Vitest gives up after one second by default, which is short for a scroll that has to
 * follow the server.
 */
const patiently = { timeout: 8_000 };
/**
 * Indexes count from zero and texts from one, so index 30 is "Message 31".
 */
const words = (at: number) => `Message ${at + 1} ${'word '.repeat(30)}`;
/**
 * The blank lines make each sentence a paragraph of its own, which puts sentences 12 and 30 far
 * apart on the page.
 */
const longReply = Array.from({ length: 40 }, (_, at) => `Sentence ${at} tells of the tide.`).join('\n\n');

/**
 * The offset can be fractional, and rounding lets two readings be compared with toBe.
 */
const scrolledTo = (page: Page) => page.locator('.viewport').evaluate((view) => Math.round(view.scrollTop));
const spokenIsInSight = (page: Page) =>
  page.evaluate(() => {
    // With no sentence marked, top falls back to -1 and the answer is false. Otherwise the whole
    // sentence must lie between the top of the window and the footer: with a footer at 700, a
    // sentence from 300 to 340 is in sight and one from 690 to 730 is not.
    const { top = -1, bottom = 0 } = document.querySelector('.sentence.now')?.getBoundingClientRect() ?? {};
    return top >= 0 && bottom <= (document.querySelector('.viewport > .footer')?.getBoundingClientRect().top ?? 0);
  });

/**
 * Gives the speech tests a page that is known to be following the voice. It returns only after a
 * seek to sentence 12 has brought that sentence into sight, so a later stillness means that
 * following was given up and not that it never began.
 */
async function openReading() {
  const thread = sampleThread('Tides', numberedMessages(60, words));
  const server = await startServer([thread]);
  const page = await openPaired(server);
  // Local storage belongs to the page's origin, so this can run only once a page is open, and it
  // has to come before the thread is opened.
  await page.evaluate(() => localStorage.setItem('mivora.tipsOff', '1'));
  await go(page, threadPath(thread));
  await page.getByText('Message 60').waitFor();
  const state = server.state(speech);
  // The reading is started in the server's state and not by a press on the page, which leaves the
  // test holding the reader that it later seeks, finishes and asks whether it is paused.
  readAloud(state, thread, thread.say(message('assistant', longReply)));
  await page.locator('.sentence.now').waitFor();
  state.reader.goTo(12);
  await expect.poll(() => spokenIsInSight(page), patiently).toBe(true);
  return { thread, server, page, reader: state.reader };
}

test('pausing leaves a reader where they scrolled to, and a seek goes to the new sentence', async () => {
  const { page, reader } = await openReading();
  // Space scrolls a page unless a focused control takes it as a press. Here it must act on the
  // button and must not count as scrolling away.
  const space = page.getByRole('button', { name: 'Next sentence' }).first();
  await space.focus();
  await space.press(' ');
  // A count of zero is true at once, so the pill gets time to appear before it is counted.
  await page.waitForTimeout(800);
  expect(await page.getByTestId('follow-pill').count()).toBe(0);

  // Wheel events go to whatever lies under the pointer, so the pointer must be over the text
  // first.
  await page.mouse.move(190, 300);
  await page.mouse.wheel(0, -3_000);
  await page.getByTestId('follow-pill').waitFor();
  // The pill can show while the scroll is still running; the place is taken once the view has come
  // to rest.
  await page.waitForTimeout(400);
  const place = await scrolledTo(page);
  await page.getByTestId('main-key').click();
  // The click reaches the reader by way of the server, so the pause is polled for.
  await expect.poll(() => reader.paused, patiently).toBe(true);
  await page.waitForTimeout(1_500);
  expect(await scrolledTo(page)).toBe(place);

  // The reader is still paused and the view is still scrolled away, yet a seek must bring the view
  // along.
  reader.goTo(30);
  await expect.poll(() => spokenIsInSight(page), patiently).toBe(true);
});

test('the next reply that is read aloud leaves alone who has scrolled away', async () => {
  const { thread, page, server, reader } = await openReading();
  await page.mouse.move(190, 300);
  await page.mouse.wheel(0, -3_000);
  await page.getByTestId('follow-pill').waitFor();
  await page.waitForTimeout(500);
  const place = await scrolledTo(page);
  // The second reply is handed over while the first is still being read, and finish then ends the
  // first, so the voice passes from one to the other with the reader scrolled away.
  readAloud(server.state(speech), thread, thread.say(message('assistant', 'The next one begins.')));
  reader.finish();
  // The new sentence is expected far below what is on the screen, so it need only be in the
  // document.
  await page.locator('.sentence.now', { hasText: 'The next one begins.' }).waitFor({ state: 'attached' });
  await page.waitForTimeout(1_500);
  expect(await scrolledTo(page)).toBe(place);
});

test('closing the find bar leaves the text where it is, also right after a hit and at the end', async () => {
  const thread = sampleThread('Tides', numberedMessages(60, words));
  const page = await openPaired(await startServer([thread]), threadPath(thread));
  await page.getByText('Message 60').waitFor();
  // The second hit is the last message, where there is no more text below to scroll into when the
  // bar changes the height of the view.
  for (const found of ['Message 31', 'Message 60']) {
    await openFind(page);
    await page.getByRole('searchbox').fill(`"${found}"`);
    const hit = page.locator('.jump-hit', { hasText: found });
    await hit.waitFor();
    // The handle stays with this element. The locator would stop matching as soon as the row loses
    // its mark.
    const row = await hit.elementHandle();
    // A row that has gone counts as very far away, so the comparison fails instead of passing by
    // accident.
    const top = async () => (await row?.boundingBox())?.y ?? 9_999;
    const before = await top();
    // The bar is open when the position is first taken, so this closes, opens and closes it again,
    // and the row must keep its place after each step.
    for (const press of [
      () => page.keyboard.press('Escape'),
      () => openFind(page),
      () => page.keyboard.press('Escape'),
    ]) {
      await press();
      await page.waitForTimeout(500);
      expect(Math.abs((await top()) - before), found).toBeLessThan(4);
    }
  }
});

test('another size of the text, and a bar above it, leave the line that is read at the top', async () => {
  // One reply much taller than the screen means that the place to keep lies inside a message.
  // Holding the top of the row would not be enough.
  const text = Array.from({ length: 60 }, (_, at) => `Paragraph ${at} ${'goes on and on '.repeat(12)}`).join('\n\n');
  const thread = sampleThread('Tides', [...numberedMessages(4), message('assistant', text)]);
  const page = await openPaired(await startServer([thread]), threadPath(thread));
  const paragraph = page.getByText('Paragraph 17 ');
  await paragraph.waitFor();
  await paragraph.evaluate((element) => element.scrollIntoView({ block: 'start' }));
  // A script's scroll brings no wheel event, so a small turn of the wheel follows to make this a
  // place that the reader chose.
  await page.mouse.move(190, 400);
  await page.mouse.wheel(0, 20);
  await page.waitForTimeout(500);
  const top = async () => (await paragraph.boundingBox())?.y ?? 9_999;
  const before = await top();
  await openFind(page);
  await page.waitForTimeout(500);
  // The position is measured on the screen, so a bar that pushed the text down by its own height
  // would show up here.
  expect(Math.abs((await top()) - before)).toBeLessThan(4);
  await page.keyboard.press('Escape');
  await page.waitForTimeout(500);
  expect(Math.abs((await top()) - before)).toBeLessThan(4);

  await page.evaluate(() => {
    const size = { id: 'large' };
    // The event carries the name of the size, while the custom property set after it changes the
    // letters themselves.
    dispatchEvent(new CustomEvent('mivora:textsize', { detail: size.id }));
    document.documentElement.style.setProperty('--text-size', '22px');
  });
  await page.waitForTimeout(1_500);
  // Larger letters wrap into other lines above the paragraph, so the limit is wider than the 4 px
  // for the bar.
  expect(Math.abs((await top()) - before)).toBeLessThan(12);
});

test('words that are selected in a reply, and its code, stay as they are when the voice begins to read it', async () => {
  // Twenty times 16 characters make one line of 320, too wide for the box, so the code can be
  // scrolled sideways.
  const code = `\`\`\`\n${'const tide = 1; '.repeat(20)}\n\`\`\``;
  const thread = sampleThread('Tides', [
    message('user', 'Tides?'),
    message('assistant', `High water is at noon.\n\n${code}\n\nLow water is at six.`),
  ]);
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  // A double click selects the word under it, and this close to the corner that is the first one.
  await page.getByText('High water is at noon.').dblclick({ position: { x: 4, y: 6 } });
  const pre = page.locator('.msg pre');
  await pre.evaluate((box) => box.scrollTo({ left: 120 }));
  const selected = () => page.evaluate(() => getSelection()?.toString());
  expect(await selected()).toBe('High');
  const reply = thread.messages[1];
  if (reply) readAloud(server.state(speech), thread, reply);
  await page.locator('.sentence.now').waitFor();
  // Marking a sentence changes the elements around its text. Replacing the selected text would
  // lose the selection, and a rebuilt code box would start again at 0.
  expect([await selected(), await pre.evaluate((box) => box.scrollLeft)]).toEqual(['High', 120]);
});

test('after a jump, the reading can be followed again at once, and a sent message is in sight', async () => {
  const { thread, page } = await openReading();
  const id = thread.messages[3]?.id;
  let visits = 0;
  // The rising number gives each jump an address of its own, though both lead to the same message.
  const jump = () => go(page, `${threadPath(thread)}?at=${id}&visit=${++visits}`);
  await jump();
  await page.locator('.jump-hit').waitFor();
  await page.waitForTimeout(300);
  // The jump still holds its message in place at this moment, and the pill must win over it.
  await page.getByTestId('follow-pill').click();
  await expect.poll(() => spokenIsInSight(page), patiently).toBe(true);
  expect(await page.getByTestId('follow-pill').count()).toBe(0);

  // The second jump leads away from the end again, so the sent message can be in sight only if
  // sending moves the view.
  await jump();
  await page.locator('.jump-hit').waitFor();
  await say(page, 'Where was I?');
  const sent = page.locator('.msg.user', { hasText: 'Where was I?' });
  await expect.poll(async () => (await sent.boundingBox())?.y ?? 9_999, patiently).toBeLessThan(800);
});

test('a jump whose message comes late leaves alone who has gone on, and what is opened at the end stays in sight', async () => {
  const thread = sampleThread('Tides', numberedMessages(200, words));
  const steps = Array.from({ length: 14 }, (_, at) => ({
    type: 'tool' as const,
    name: 'Read',
    title: `Step ${at}`,
    status: 'done',
  }));
  const reply = message('assistant', 'All is read.');
  // The steps come before the text in the same reply, so opening them pushes the text below them
  // down.
  thread.say({ ...reply, parts: [...steps, ...reply.parts] });
  const server = await startServer([thread]);
  const page = await openPaired(server);
  // The answer that holds the old message is kept back until release is called, which leaves time
  // to send something first.
  const release = server.hold('/conversation/log');
  await go(page, `${threadPath(thread)}?at=${thread.messages[2]?.id}`);
  await page.getByText('All is read.').waitFor();
  await say(page, 'I go on');
  const sent = page.locator('.msg.user', { hasText: 'I go on' });
  await sent.waitFor();
  release();
  // The late answer is in by now, and its message must not pull the view away from what was just
  // sent.
  await page.waitForTimeout(1_500);
  expect((await sent.boundingBox())?.y).toBeLessThan(800);
  await page.getByTestId('go-to-message').click();
  // The pattern asks for a space after the 3, so "Message 30" does not match. A message that is
  // not there gives -1, and the poll goes on.
  await expect
    .poll(async () => (await page.getByText(/^Message 3\s/).boundingBox())?.y ?? -1, patiently)
    .toBeGreaterThan(0);
  await go(page, threadPath(thread));
  await page.getByText('All is read.').waitFor();

  const work = page.getByRole('button', { name: /14 steps/ });
  const before = (await work.boundingBox())?.y ?? 0;
  await work.click();
  await page.getByText('Step 3').waitFor();
  await page.waitForTimeout(800);
  // At the end of a thread, keeping to the bottom would push the button up by the height of the
  // opened steps. It must stay under the finger instead.
  expect(Math.abs(((await work.boundingBox())?.y ?? 0) - before)).toBeLessThan(4);
});

test('a link to an old message says that it is looked for, goes there, and can be stopped', async () => {
  const thread = sampleThread('Tides', numberedMessages(2_000, words));
  const server = await startServer([thread]);
  const page = await openPaired(server);
  // Returns with the answer still held, so the notice is certain to be seen before the search can
  // end.
  const open = async (at: number) => {
    const release = server.hold('/conversation/log');
    await go(page, `${threadPath(thread)}?at=${thread.messages[at]?.id}`);
    await page.getByText('Looking for the message…').waitFor();
    return release;
  };
  const release = await open(500);
  release();
  const found = page.getByText('Message 501 ');
  await expect
    .poll(async () => (await found.count()) && (await found.boundingBox())?.y, { timeout: 20_000 })
    .toBeGreaterThan(0);
  await page.getByText('Looking for the message…').waitFor({ state: 'detached' });

  // The answer is let through at once here, and the search for message 11 is stopped by hand.
  (await open(10))();
  await page.getByRole('button', { name: 'Stop looking for the message' }).click();
  await page.waitForTimeout(1_500);
  expect(await page.getByText('Message 2000 ').isVisible()).toBe(true);
});

test('the keys scroll a conversation that was just opened, and on the way back the same rows are in sight', async () => {
  const thread = sampleThread('Tides', numberedMessages(60, words));
  const page = await openPaired(await startServer([thread]), threadPath(thread));
  await page.getByText('Message 60').waitFor();
  await page.waitForTimeout(500);
  const end = await scrolledTo(page);
  // Nothing is clicked or focused beforehand, so the keys must reach the text by themselves.
  await page.keyboard.press('PageUp');
  await page.keyboard.press('PageUp');
  await expect.poll(() => scrolledTo(page), patiently).toBeLessThan(end - 300);
  await page.waitForTimeout(700);
  // A place is a row and its distance from the top. The scroll offset alone would not do, since
  // the same offset can show other rows once heights differ.
  const inSight = () =>
    page.evaluate(() => {
      const row = document.elementFromPoint(190, 400)?.closest('.msg');
      return { id: row?.getAttribute('data-mid'), top: row?.getBoundingClientRect().top ?? 0 };
    });
  const { id, top } = await inSight();
  // A precision of -0.5 allows half of 10 to the power of 0.5, which is about 1.6 px either way.
  const place = { id, top: expect.closeTo(top, -0.5) };
  // pushState fires no event, so popstate is sent by hand to make the app show the other page
  // without loading the document anew. Going back then stays within the same document.
  await page.evaluate(() => history.pushState({ key: 'elsewhere', idx: 9 }, '', '/settings'));
  await page.evaluate(() => dispatchEvent(new PopStateEvent('popstate', { state: history.state })));
  await page.locator('.settings').waitFor();
  await page.goBack();
  await expect.poll(inSight, patiently).toEqual(place);
  // A reload drops everything in memory, so the place must have been kept elsewhere.
  await page.reload();
  await expect.poll(inSight, patiently).toEqual(place);
});

test.each(['at rest', 'flicking up', 'turning the wheel down'])(
  'a reader who loads earlier messages %s keeps the rows that they see',
  async (how) => {
    const thread = sampleThread('Long', numberedMessages(160, words));
    const server = await startServer([thread]);
    const page = await openPaired(server, threadPath(thread));
    await page.getByText('Message 160').waitFor();
    await page.mouse.move(190, 400);
    await page.waitForTimeout(500);
    const more = page.getByRole('button', { name: 'Load earlier' });
    // Every look turns the wheel again, because one long turn need not reach the top while rows on
    // the way still change their height.
    await expect
      .poll(async () => {
        await page.mouse.wheel(0, -20_000);
        return scrolledTo(page);
      }, patiently)
      .toBe(0);
    await page.waitForTimeout(300);
    // With the answer held, the wheel can be turned while the earlier messages are on their way.
    const release = server.hold('/conversation/log');
    const count = await page.locator('.msg').count();
    await more.click();
    if (how !== 'at rest') await page.mouse.wheel(0, how === 'flicking up' ? -300 : 700);
    await page.waitForTimeout(500);
    // The row is chosen after the wheel has come to rest and before the messages arrive, so any
    // later movement comes from the rows put in above it.
    const row = await page.evaluateHandle(() => document.elementFromPoint(190, 300)?.closest('.msg'));
    const top = () => row.evaluate((element) => Math.round(element?.getBoundingClientRect().top ?? 0));
    const before = await top();
    release();
    await expect.poll(() => page.locator('.msg').count(), patiently).toBeGreaterThan(count);
    await page.waitForTimeout(1_500);
    expect(Math.abs((await top()) - before)).toBeLessThan(4);
  },
);

/** Two fingers, 100 px apart, that spread or close to another distance. */
const pinch = (page: Page, distance: number) =>
  page.evaluate((to) => {
    const target = document.body;
    for (const [type, apart] of [
      ['touchstart', 100],
      ['touchmove', to],
      ['touchend', 0],
    ] as const) {
      // The two numbers become the x of finger 0 and finger 1: 100 gives fingers at 0 and 100, and
      // a later 150 moves only the second one.
      const touches = [0, apart].map((clientX, identifier) => new Touch({ identifier, target, clientX, clientY: 300 }));
      // Lifted fingers are not listed in touches, so the end of the gesture carries an empty list.
      const options = { touches: apart ? touches : [], bubbles: true, cancelable: true };
      target.dispatchEvent(new TouchEvent(type, options));
    }
  }, distance);

test('links, reloads and keys find their place in a long conversation, most of which the browser skips', async () => {
  // Lengths run from 0 to 59 sentences: index 40 gives 280 % 60 = 40 of them, and index 60 gives
  // none. A guess at the height of a skipped row is therefore often far off.
  const lengths = (at: number) => `Message ${at + 1}\n\n${'A sentence that wraps on a phone. '.repeat((at * 7) % 60)}`;
  const thread = sampleThread('Tides', numberedMessages(400, lengths));
  const server = await startServer([thread]);
  const page = await openPaired(server);
  const row = (at: number) => page.locator(`[data-mid="${thread.messages[at]?.id}"]`);
  const isInSight = (at: number) =>
    row(at).evaluate((element) => {
      const { top, bottom } = element.getBoundingClientRect();
      // The option makes checkVisibility say false for a row whose content the browser skips. The
      // row must also start in the upper half of the window and reach below 100 px.
      return element.checkVisibility({ contentVisibilityAuto: true }) && top < innerHeight / 2 && bottom > 100;
    });
  // Each link is followed from where the last one ended, so the rows between them have been shown
  // only in part.
  for (const at of [40, 101, 207, 263]) {
    await go(page, `${threadPath(thread)}?at=${thread.messages[at]?.id}`);
    await row(at).waitFor({ state: 'attached' });
    await page.waitForTimeout(2_000);
    expect(await isInSight(at), `message ${at}`).toBe(true);
  }
  await page.reload();
  await row(263).waitFor({ state: 'attached' });
  await expect.poll(() => isInSight(263), patiently).toBe(true);

  // A message that was jumped to stays in the middle for a moment.
  await page.waitForTimeout(1_600);
  // Looks at 20 points, 8 px apart, downwards from the top of the view, and keeps the first line
  // that ends below that edge. The range stays with its text, so it can be measured again after
  // the letters change size.
  const lineAtTop = await page.evaluateHandle(() => {
    const { top } = document.querySelector('.viewport')?.getBoundingClientRect() ?? { top: 0 };
    const lines = Array.from({ length: 20 }, (_, at) => document.caretRangeFromPoint(190, top + at * 8));
    return lines.find((line) => (line?.getBoundingClientRect().bottom ?? 0) > top);
  });
  // Without a line the result is NaN, which is never less than 12, so the check fails.
  const top = () => lineAtTop.evaluate((line) => line?.getBoundingClientRect().top ?? Number.NaN);
  const before = await top();
  // The fingers start 100 px apart, so 150 spreads them and 60 closes them.
  for (const spread of [150, 60]) {
    await pinch(page, spread);
    await page.waitForTimeout(1_500);
    expect(Math.abs((await top()) - before), `pinched to ${spread} px`).toBeLessThan(12);
  }
  await page.mouse.move(190, 300);
  await page.mouse.wheel(0, -300);
  await page.getByRole('button', { name: 'To the bottom' }).click();
  await expect.poll(() => isInSight(399), patiently).toBe(true);
});

test.each([300, -1_500])(
  'a turned phone shows the line that was read, or the end, after a scroll by %i px',
  async (by) => {
    const texts = numberedMessages(60, (at) => `Message ${at + 1} ${'word '.repeat(at * 2)}`);
    const thread = sampleThread('Tides', texts);
    const page = await openPaired(await startServer([thread]), threadPath(thread));
    await page.getByText('Message 60').waitFor();
    await page.waitForTimeout(1_000);
    await page.mouse.move(190, 400);
    // After 200 px up, a turn of 300 down reaches the end again, while -1,500 goes further up. The
    // two cases are a reader at the end and one in the middle.
    for (const turned of [-200, by]) {
      await page.mouse.wheel(0, turned);
      await page.waitForTimeout(500);
    }
    const seen = () =>
      page.locator('.viewport').evaluate((view) => {
        // Less than a pixel from the bottom counts as the end, since offsets can be fractional.
        if (view.scrollHeight - view.clientHeight - view.scrollTop < 1) return { text: 'the end', y: 0 };
        const { top } = view.getBoundingClientRect();
        // A row of which 20 px or less is left at the top edge is passed over for the next one.
        const row = [...view.querySelectorAll('.msg')].find((one) => one.getBoundingClientRect().bottom > top + 20);
        return { text: row?.textContent, y: row?.getBoundingClientRect().top ?? 0 };
      });
    const before = await seen();
    await page.setViewportSize({ width: 844, height: 390 });
    await page.waitForTimeout(500);
    // Lines wrap differently on the wide screen, so only the row is compared here. Its position is
    // compared once the phone is turned back.
    expect((await seen()).text).toBe(before.text);
    await page.setViewportSize({ width: 390, height: 844 });
    await page.waitForTimeout(500);
    expect(await seen()).toEqual({ text: before.text, y: expect.closeTo(before.y, -0.5) });
  },
);

test('the text moves as far as the wheel past replies of very different lengths, up and down again', async () => {
  // Index 5 gets 900 repeats, index 3 gets 250 and most others 5. Index 38 fits both rules, and
  // the first one wins.
  const lengthOf = (at: number) => (at % 11 === 5 ? 900 : at % 7 === 3 ? 250 : 5);
  const texts = numberedMessages(80, (at) => `${at} ${'High water. '.repeat(lengthOf(at))}`);
  const thread = sampleThread('Tides', texts);
  const page = await openPaired(await startServer([thread]));
  await page.evaluate(() => localStorage.setItem('mivora.fullScreenOnScroll', '0'));
  await go(page, threadPath(thread));
  await page.getByText('79 High').waitFor();
  await page.mouse.move(190, 400);
  // Up is 25 turns and down is 24, so the last one ends about 240 px above the bottom and no turn
  // is cut short by the end.
  for (const by of [...Array(25).fill(-240), ...Array(24).fill(240)]) {
    const row = await page.evaluateHandle(() =>
      [...document.querySelectorAll('.msg')].find((one) => one.getBoundingClientRect().bottom > 300),
    );
    const top = () => row.evaluate((element) => element?.getBoundingClientRect().top ?? 0);
    const before = await top();
    await page.mouse.wheel(0, by);
    // A turn of -240 moves the text down by 240, so the difference plus the turn comes to 0.
    await expect.poll(async () => Math.abs((await top()) - before + by), patiently).toBeLessThan(3);
  }
});

test.each([390, 1_000])(
  'the text moves as far as the wheel while the bars fold and return, %i px wide',
  async (width) => {
    const thread = sampleThread('Tides', numberedMessages(60));
    const server = await startServer([thread]);
    const page = await openPaired(server, threadPath(thread), { viewport: { width, height: 800 } });
    await page.getByText('Message 60', { exact: true }).waitFor();
    await page.mouse.move(width / 2, 400);
    const barsHidden = () => page.evaluate(() => document.documentElement.classList.contains('bars-hidden'));
    const seen = new Set<boolean>();
    // A long way up, then small turns down and up again, so the direction changes twice while the
    // bars can fold.
    const turns = [...Array(20).fill(-60), ...Array(8).fill(20), ...Array(8).fill(-20)];
    for (const by of turns) {
      const row = await page.evaluateHandle(() =>
        document.elementFromPoint(innerWidth / 2, 400)?.closest('[data-mid]'),
      );
      const top = () => row.evaluate((element) => element?.getBoundingClientRect().top ?? Number.NaN);
      const before = await top();
      await page.mouse.wheel(0, by);
      await expect.poll(top, patiently).not.toBe(before);
      await page.waitForTimeout(60);
      // A bar that folds changes the space for the text, yet the row may move by nothing but the
      // turn itself.
      expect(Math.round((await top()) - before)).toBe(-by);
      seen.add(await barsHidden());
    }
    // Both states must have occurred, or the turns would have proved nothing about folding.
    expect(seen.size).toBe(2);
  },
);

test('a phone’s keyboard stays while its user gives up a reply or sizes the box, and a look back moves no line', async () => {
  const thread = sampleThread('Tides', numberedMessages(60, words));
  const page = await openPaired(await startServer([thread]), threadPath(thread), { hasTouch: true });
  await page.getByText('Message 60').waitFor();
  await page.getByTestId('my-branch').last().tap();
  const box = page.locator('.composer textarea');
  await box.tap();
  // The lower window stands in for the space that a phone's keyboard takes.
  await page.setViewportSize({ width: 390, height: 500 });
  await page.waitForTimeout(500);
  // A phone shows its keyboard while a text field has the focus, so the focus is what is checked.
  const isWriting = () => box.evaluate((element) => element === document.activeElement);

  await page.getByTestId('reply-strip').getByRole('button').last().tap();
  await page.getByTestId('reply-strip').waitFor({ state: 'detached' });
  expect(await isWriting()).toBe(true);

  const { x, y, width, height } = (await page.getByTestId('composer-grip').boundingBox()) ?? new DOMRect();
  // Playwright's touchscreen can only tap, so the drag is sent through the browser's debugging
  // protocol.
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove', up: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: x + width / 2, y: y + height / 2 - up }] });
  const boxHeight = async () => (await box.boundingBox())?.height ?? 0;
  const before = await boxHeight();
  await touch('touchStart', 0);
  for (const up of [30, 60, 90]) {
    await touch('touchMove', up);
    await page.waitForTimeout(50);
  }
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  // The finger goes up 90 px in all, and more than 60 of them must reach the box.
  expect(await boxHeight()).toBeGreaterThan(before + 60);
  expect(await isWriting()).toBe(true);

  await page.mouse.move(190, 150);
  await page.mouse.wheel(0, -300);
  await page.waitForTimeout(100);
  const top = async () => (await page.getByText('Message 58 ').boundingBox())?.y ?? 9_999;
  const place = await top();
  await page.mouse.wheel(0, -60);
  // The look back takes the focus from the box, and it returns without any further input. At both
  // moments the line must have moved by the 60 px of the last turn alone.
  for (const writes of [false, true]) {
    await expect.poll(isWriting, patiently).toBe(writes);
    await page.waitForTimeout(100);
    expect(Math.round((await top()) - place)).toBe(60);
  }
});
