/*
 * Follows a thread that has ended while it is written to, renamed and asked about, and checks that
 * the chat and the list show each change soon. The agent’s pace is slowed so far that it can’t
 * begin during the test.
 */
import { expect, test } from 'vitest';
import { nowSeconds } from '~/lib/time';
import { numberedMessages, question, sampleThread } from '../server/fixtures';
import { realPace } from '../server/habits/pace';
import { openPaired, say, startServer } from './driver';

/** The agent doesn’t begin during the test: a state of “working” would take the place of its question in the lists. */
const pace = { ...realPace, slowAnswer: realPace.answer, start: [0, 0], takeUp: [60_000, 60_000] } as const;

test('a thread that has ended runs again as soon as it is written to, in the list, too', {
  timeout: 90_000,
}, async () => {
  const thread = sampleThread('Tides', numberedMessages(4), { live: false });
  const server = await startServer([thread], { pace });
  thread.state = 'ended';
  const page = await openPaired(server, '/threads');
  const row = page.locator('.thread-row', { hasText: /tides/i });
  await row.click();
  await page.getByText('Message 4').waitFor();
  await say(page, 'Update the tables');
  // One second is far less than the agent takes to begin, so Stop has to follow from the sending
  // itself.
  await page.getByRole('button', { name: 'Stop' }).waitFor({ timeout: 1_000 });
  await expect.poll(() => server.seen('/reply').length).toBe(1);
  await say(page, '/rename High tides');
  await page.getByRole('heading', { name: 'High tides' }).waitFor();
  await page.goBack();
  await row.getByText('High tides').waitFor({ timeout: 1_000 });
  thread.ask({ ...question, asked_at: nowSeconds() });
  await row.getByText(/needs you/i).waitFor({ timeout: 15_000 });
  // Leaves time for later updates of the list, none of which may bring the old title back.
  await page.waitForTimeout(12_000);
  expect(await row.getByText('High tides').count()).toBe(1);
});
