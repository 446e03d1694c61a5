/*
 * Walks through asking, reloading, answering a question, starting a conversation and dictating,
 * all on one page and against a slow server. At each long wait it gathers every line that sounds
 * like a failure and expects none. The steps build on each other: the requests counted at the end
 * include those from the start.
 */
import { expect, test } from 'vitest';
import { numberedMessages, permission, sampleThread } from '../server/fixtures';
import { samplePace } from '../server/samples';
import { go, openPaired, type Page, say, startServer, threadPath } from './driver';
import { installRecogniser, speak } from './fakeRecogniser';

/** As slow as real servers, but for the longest waits. */
const pace = { ...samplePace, start: [5_000, 6_000], echo: [3_000, 4_000] } as const;
/**
 * Far more than the longest start and echo in the pace above take together.
 */
const slowly = { timeout: 40_000 };

/** Looks again and again until something shows, and returns whatever it saw meanwhile that says that it failed. */
async function waitCalmly(page: Page, text: string): Promise<string[]> {
  // A line that stands through many looks is reported once.
  const complaints = new Set<string>();
  // Gathering at every look also catches a complaint that is gone again by the time the text
  // shows.
  const look = async () => {
    const words = await page.innerText('body');
    // The dot stops at a line break, so each match is a single line of the page.
    for (const [line] of words.matchAll(/No messages yet.*|Not sent.*|.*isn’t known.*|Could not.*/g))
      complaints.add(line);
    return words.includes(text);
  };
  await expect.poll(look, slowly).toBe(true);
  return [...complaints];
}

test('the main roads are calm with a server that takes its time', { timeout: 240_000 }, async () => {
  const open = sampleThread('Tides', numberedMessages(4));
  const closed = sampleThread('Berths', numberedMessages(2), { live: false });
  const server = await startServer([open, closed], { pace });
  const page = await openPaired(server, threadPath(closed));
  await installRecogniser(page);
  const said = (text: string) => page.locator('.msg.user', { hasText: text }).count();

  await page.getByText('Message 2').waitFor();
  await say(page, 'Which berth is free?');
  // The page ends before the answer, and before the agent has started.
  await page.reload();
  // This poll lasts a second by default, so the question must be back on the page long before the
  // slow answer.
  await expect.poll(() => said('Which berth')).toBe(1);
  expect(await waitCalmly(page, 'You said: Which berth is free?')).toEqual([]);
  // One row and one request: the reload must neither lose the question nor send it twice.
  expect([await said('Which berth'), server.seen('/reply').length]).toEqual([1, 1]);

  await go(page, threadPath(open));
  await page.getByText('Message 4').waitFor();
  open.ask(permission);
  await page.locator('.ask-dock').getByRole('button', { name: 'Yes' }).first().click();
  await page.locator('.ask-dock').waitFor({ state: 'detached' });
  await go(page, '/chats');
  await page.getByText('Berths').waitFor();
  // Nothing brings the question back.
  expect(await waitCalmly(page, 'Tides')).toEqual([]);
  expect(await page.getByText('npm publish').count()).toBe(0);

  await go(page, '/new');
  await say(page, 'Plan the week');
  await page.waitForURL(/\/t\//);
  await expect.poll(() => said('Plan the week')).toBe(1);
  await page.locator('.working-dots, .turn-stop').first().waitFor();
  expect(await waitCalmly(page, 'You said: Plan the week')).toEqual([]);
  expect(await said('Plan the week')).toBe(1);

  // The delay holds the button down for 900 ms, which makes it a long press.
  await page.getByTestId('mic').click({ delay: 900 });
  await speak(page, 'And the weekend?');
  expect(await waitCalmly(page, 'You said: And the weekend?')).toEqual([]);
  // The two are the question about the berth and the dictated one; the new conversation's first
  // message does not come this way.
  expect(server.seen('/reply')).toHaveLength(2);
});
