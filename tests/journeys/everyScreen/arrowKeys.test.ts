import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../../server/fixtures';
import { message } from '../../server/SampleThread';
import { readAloud, speech } from '../../server/subjects/speech/speech';
import { go, openConversation, openPaired, startServer, threadPath } from '../driver';
import { startStillServer, Walk, walkTimeout } from './Walk';

const screens = ['/', '/chats', '/media', '/settings', '/new', '/t/tide-api'];
/** At each size, the thread's last reply is in another state. */
const sizes = [
  { width: 390, height: 844, reply: 'silent' },
  { width: 1280, height: 720, reply: 'read aloud' },
  { width: 960, height: 540, reply: 'finished' },
];

/** Created in the test, so that it gets the walk's time, by which the lists sort it and name its day. */
const longReply = () => message('assistant', 'High water is at noon. '.repeat(9));

/** Runs in the page. Follows all four arrows from every control that they reach, and returns what is wrong. */
function followArrows(): string[] {
  const controls = 'a[href], button, input, select, textarea, summary, [tabindex]:not([tabindex="-1"], main)';
  const leftOut = ':disabled, [inert] *, [aria-hidden="true"], [aria-hidden="true"] *, [data-dpad-skip]';
  const isShown = (element: Element) => {
    const { width, height } = element.getBoundingClientRect();
    return width > 0 && height > 0 && element.checkVisibility({ visibilityProperty: true });
  };
  const isCovered = (element: Element) => {
    const area = element.matches('[type=checkbox], [type=radio], select') ? element.closest('label') : element;
    const { left, right, top, bottom } = (area ?? element).getBoundingClientRect();
    const seen = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
    // The arrow over the end of a strip goes once that end is reached, and a notice by itself.
    return !seen?.closest('[aria-hidden=true], .notice-toast') && !area?.contains(seen) && !seen?.contains(area);
  };

  const placeOf = (element: Element | null): number =>
    element ? element.scrollTop + placeOf(element.parentElement) : 0;
  /** What the browser does with Up and Down if the app leaves them to it: it moves the caret, and scrolls. */
  const leaveToBrowser = (focused: Element, key: string) => {
    const [by, end] = key === 'ArrowUp' ? [-40, 0] : [40, 1e6];
    if (focused instanceof HTMLTextAreaElement) focused.setSelectionRange(end, end);
    const before = placeOf(focused);
    for (let at: Element | null = focused; at && placeOf(focused) === before; at = at.parentElement) {
      if (at === document.documentElement || /auto|scroll/.test(getComputedStyle(at).overflowY))
        at.scrollBy({ top: by, behavior: 'instant' });
    }
  };
  /** Presses a key until it has moved the focus, or nothing moves. */
  const follow = (from: HTMLElement, key: string) => {
    from.focus({ preventScroll: true });
    from.scrollIntoView({ block: 'center', inline: 'center' });
    // The player and an open composer reach above the middle of a low screen.
    if (isCovered(from)) from.scrollIntoView();
    const middle = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    const places = () => placeOf(from) + placeOf(middle);
    for (let place = Number.NaN; document.activeElement === from && place !== places(); ) {
      place = places();
      const isLeft = from.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
      if (isLeft && /Up|Down/.test(key)) leaveToBrowser(from, key);
    }
    return document.activeElement as HTMLElement;
  };

  const faults = new Set<string>();
  const name = (element: Element) => element.outerHTML.slice(0, 140);
  const reached = new Set([follow(document.body, 'ArrowDown')]);
  for (const from of reached) {
    for (const key of ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight']) {
      const next = follow(from, key);
      if (next !== from && isCovered(next)) faults.add(`${key} leads to a covered place: ${name(next)}`);
      reached.add(next);
    }
  }
  for (const element of document.querySelectorAll<HTMLElement>(controls)) {
    if (!element.matches(leftOut) && isShown(element) && !reached.has(element)) {
      faults.add(`out of the arrows’ reach: ${name(element)}`);
    }
  }
  return [...faults];
}

test('arrow keys reach every control', walkTimeout, async () => {
  const server = await startStillServer();
  const thread = server.thread('tide-api');
  const walk = await Walk.start(server);
  await walk.page.evaluate(() => localStorage.setItem('mivora.dpad', '1'));
  await walk.load();
  const faults: string[] = [];
  for (const { reply, ...size } of sizes) {
    await walk.page.setViewportSize(size);
    if (reply === 'read aloud') readAloud(server.state(speech), thread, thread.say(longReply()));
    if (reply === 'finished') server.state(speech).reader.finish();
    for (const screen of screens) {
      await walk.to(screen);
      // A notice comes and goes at its own time.
      const dismiss = walk.page.locator('.notice-toast').getByRole('button', { name: 'Dismiss' });
      const dismissAll = () => dismiss.evaluateAll((keys: HTMLElement[]) => keys.map((key) => key.click()).length);
      while (await dismissAll());
      const found = await walk.page.evaluate(followArrows);
      faults.push(...found.map((fault) => `${screen}, ${size.width} × ${size.height}: ${fault}`));
    }
  }
  expect(faults).toEqual([]);
});

test('in a thread, Up and Down pass the messages in order before they reach a bar', async () => {
  const thread = sampleThread(
    'Tides',
    numberedMessages(40, (at) => `Message ${at + 1}.`),
  );
  const page = await openPaired(await startServer([thread]), '/', { viewport: { width: 960, height: 540 } });
  await page.evaluate(() => localStorage.setItem('mivora.dpad', '1'));
  await go(page, threadPath(thread));
  await page.getByText('Message 40').waitFor();
  await page.locator('.composer textarea').focus();
  // The messages slide up to stay clear of the footer, which grows.
  await page.waitForTimeout(500);

  const messageAfter = async (key: string) => {
    await page.keyboard.press(key);
    const text = await page.evaluate(() => document.activeElement?.closest('.msg')?.textContent);
    return Number(text?.match(/Message (\d+)/)?.[1] ?? 0);
  };
  /** Presses a key until it has led out of a bar, through messages, and to the next bar. */
  const passed = async (key: string) => {
    const messages: number[] = [];
    for (let at = 0; at || messages.length === 0; ) {
      at = await messageAfter(key);
      if (at) messages.push(at);
    }
    return messages;
  };
  const upwards = await passed('ArrowUp');
  expect(upwards).toEqual(upwards.toSorted((one, other) => other - one));
  expect([upwards[0], upwards.at(-1)]).toEqual([40, 1]);
  expect(await page.evaluate(() => document.activeElement?.closest('header.bar'))).not.toBeNull();

  const downwards = await passed('ArrowDown');
  expect(downwards).toEqual(downwards.toSorted((one, other) => one - other));
  expect([downwards[0], downwards.at(-1)]).toEqual([1, 40]);
});

test('on a small screen, Down leads from the text box to the player', async () => {
  const { page, server, thread } = await openConversation();
  await page.evaluate(() => localStorage.setItem('mivora.dpad', '1'));
  await page.reload();
  readAloud(server.state(speech), thread, thread.say(longReply()));
  await page.getByTestId('main-key').waitFor();
  await page.getByRole('textbox').focus();
  await expect
    .poll(async () => {
      await page.keyboard.press('ArrowDown');
      return page.evaluate(() => document.activeElement?.closest('.speech-bar') !== null);
    })
    .toBe(true);
});
