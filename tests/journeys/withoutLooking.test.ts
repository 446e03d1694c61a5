/*
 * Checks the app as it is used without sight or a fine pointer: where the keyboard focus goes,
 * what live regions announce, and how large the controls are. Each check reads the browser's own
 * state through a helper: the active element, the accessibility tree or the measured boxes.
 * Questions come from the server's side by thread.ask while the page is open, so that a test can
 * press keys just as one arrives or gives way to the next.
 */
import { expect, test } from 'vitest';
import { numberedMessages, permission, question, sampleThread } from '../server/fixtures';
import { go, openConversation, openPaired, type Page, ready, say, startServer, threadPath } from './driver';

const focused = (page: Page) =>
  page.evaluate(() => {
    // An element without a label has null here, which the defaults don't replace, so the || below
    // falls back to its text.
    const { tagName = '', textContent = '', ariaLabel = '' } = document.activeElement ?? {};
    return tagName === 'BODY' ? 'nothing' : `${tagName.toLowerCase()} ${ariaLabel || textContent}`;
  });

test('the focus follows navigation, and is never lost', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([sampleThread('Moon', numberedMessages(4)), thread]);
  const page = await openPaired(server, '/');
  await page.getByRole('link', { name: 'Tides' }).press('Enter');
  await expect.poll(() => focused(page)).toBe('h1 Tides');
  await page.goBack();
  await expect.poll(() => focused(page)).toMatch(/^a Tides/);

  // Sooner, an Enter may still be meant for what had the focus before.
  await page.waitForTimeout(500);
  await page.keyboard.press('Enter');
  await page.getByRole('textbox').focus();
  // Both questions are handed over at once, and the second comes up when the first has been
  // answered.
  thread.ask(permission, { ...permission, key: 'permission-2', question: 'Delete the tables?' });
  await expect.poll(() => focused(page)).toBe(`section ${permission.question}`);
  // A user who was about to type must not answer by accident.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Space');
  expect(server.seen('/session/answer')).toEqual([]);
  const yes = page.locator('.ask-dock').getByRole('button', { name: /Yes$/ });
  await ready(yes);
  // The focus is on the question's section, so one Tab has to reach Yes.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  // Nor does a second press answer the next question unread.
  await expect.poll(() => focused(page)).toBe('section Delete the tables?');
  await page.keyboard.press('Enter');
  expect(server.seen('/session/answer')).toHaveLength(1);
  await ready(yes);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.locator('.ask-dock').waitFor({ state: 'detached' });
  // Nor does it press anything after the last question: the last message has the focus.
  const last = page.getByRole('article').last();
  const hasFocus = () => last.evaluate((row) => row === document.activeElement);
  await expect.poll(hasFocus).toBe(true);
  await page.keyboard.press('Enter');
  expect(await hasFocus()).toBe(true);
  expect(server.seen('/session/answer')).toHaveLength(2);

  await page.getByRole('button', { name: 'Full screen' }).press('Enter');
  await page.getByRole('button', { name: 'Show the bars' }).waitFor();
  await expect.poll(() => focused(page)).not.toBe('nothing');
});

test('after sending, by pointer or by keyboard, the text box has the focus', async () => {
  const { page } = await openConversation();
  const send = page.getByRole('button', { name: 'Send', exact: true });
  const text = page.getByRole('textbox');
  await text.fill('Low water');
  await send.click();
  await page.getByText('You said: Low water').waitFor();
  expect(await focused(page)).toMatch(/^textarea/);
  await text.fill('High water');
  // press first moves the focus to Send, so the text box has it afterwards only if the app puts it
  // back.
  await send.press('Enter');
  await expect.poll(() => focused(page)).toMatch(/^textarea/);
});

/** Collects what a screen reader announces while the page changes. */
async function listen(page: Page): Promise<() => Promise<string[]>> {
  const tools = await page.context().newCDPSession(page);
  // All calls share this list, so it grows over the whole test, and words gone from the page stay
  // in it.
  const heard: string[] = [];
  return async () => {
    const { nodes } = await tools.send('Accessibility.getFullAXTree');
    const byId = new Map(nodes.map((node) => [node.nodeId, node]));
    // The tree comes as a flat list of nodes, so the words are gathered by following child ids
    // down to the StaticText leaves. An unknown id yields no words.
    const wordsOf = (id: string): string[] => {
      const { role, name, childIds = [] } = byId.get(id) ?? {};
      return role?.value === 'StaticText' ? [String(name?.value)] : childIds.flatMap(wordsOf);
    };
    const live = nodes.filter(({ role }) => ['status', 'alert', 'log'].includes(role?.value));
    const open = live.filter(({ properties = [] }) =>
      properties.some((one) => one.name === 'live' && one.value.value !== 'off'),
    );
    for (const words of open.flatMap(({ nodeId }) => wordsOf(nodeId))) if (!heard.includes(words)) heard.push(words);
    return heard;
  };
}

test('a screen reader announces a finished reply, a question, and a failure', async () => {
  const { thread, server, page } = await openConversation();
  server.wordMs = 100;
  const heard = await listen(page);

  await say(page, 'When does it turn?');
  await expect.poll(heard, { interval: 30 }).toContain('You said: When does it turn?');
  // The reply grows by a word every 100 ms, and polling every 30 ms would catch "You" or "You
  // said:" as entries of their own. A single entry means that only the finished text was
  // announced.
  expect((await heard()).filter((words) => /^You/.test(words))).toHaveLength(1);
  thread.ask(permission);
  await expect.poll(heard).toContain(`Needs you: ${permission.question}`);
  // Without arguments, ask clears the question and sets the thread back to waiting.
  thread.ask();
  server.faults = [{ path: '/reply', times: 1, do: 503 }];
  await say(page, 'Set the alarm');
  await expect.poll(heard).toContain('a fault');
  expect(await heard()).not.toContain('Message 4');
});

/**
 * In CSS pixels. It is handed to the page as an argument, since code that runs there can't see
 * this module's constants.
 */
const minTargetSize = 40;

/** The controls that are too small to touch, counting a hit area enlarged by `::after`. */
const tooSmall = (page: Page) =>
  page.evaluate((least) => {
    const keys = [...document.querySelectorAll<HTMLElement>('button, a[href]:not(.msg-link), [role="separator"], hr')];
    return keys.flatMap((key) => {
      const { width, height } = key.getBoundingClientRect();
      // An icon of 24 by 24 with an ::after of 44 by 44 counts as 44 by 44. A size of "auto"
      // parses to NaN and becomes 0, so the element's own box decides.
      const around = getComputedStyle(key, '::after');
      const sides = [
        Math.max(width, Number.parseFloat(around.width) || 0),
        Math.max(height, Number.parseFloat(around.height) || 0),
      ];
      const shown = key.checkVisibility() && key.tabIndex >= 0;
      // Half a pixel is allowed for: a side of 39.5 passes, one of 39.4 is reported.
      return shown && Math.min(...sides) < least - 0.5 ? `${key.ariaLabel || key.textContent} ${sides}` : [];
    });
  }, minTargetSize);

test('every key is large enough for a thumb', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const asking = sampleThread('Moon', numberedMessages(4));
  // An open question adds its answer keys to those that are measured.
  asking.ask(question);
  const server = await startServer([thread, asking]);
  const page = await openPaired(server, '/threads', { hasTouch: true, isMobile: true });
  await page.getByText('Tides').waitFor();
  expect(await tooSmall(page)).toEqual([]);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Show Chats' }).click();
  expect(await tooSmall(page)).toEqual([]);
  for (const one of [thread, asking]) {
    await go(page, threadPath(one));
    await page.getByText('Message 4').waitFor();
    expect(await tooSmall(page)).toEqual([]);
  }
});
