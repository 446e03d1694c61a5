/*
 * Measures what a user would notice while a screen opens: content that jumps, and a thread that is
 * fetched twice. The first test plants an observer that runs in each newly loaded document, visits
 * the screens twice and reads the sum of the shifts after each visit. The second empties the
 * server's record of requests, reloads and counts the requests for the thread's events.
 */
import { expect, test } from 'vitest';
import { sampleServer } from '../server/samples';
import { go, openConversation, openPaired, startForTest } from './driver';

/** Runs in the page: adds up what moves by itself. */
function watchShifts(): void {
  const shifts = { sum: 0 };
  Object.assign(globalThis, { shifts });
  new PerformanceObserver((list) => {
    // Shifts soon after a user's input are left out, as they are expected.
    for (const entry of list.getEntries() as (PerformanceEntry & { value: number; hadRecentInput: boolean })[])
      if (!entry.hadRecentInput) shifts.sum += entry.value;
  }).observe({ type: 'layout-shift', buffered: true });
  // The boot screen waits 1.5 s for the server, in which a busy machine may not even have started.
  const later = setTimeout;
  globalThis.setTimeout = ((work: () => void, ms?: number) => later(work, ms === 1_500 ? 10_000 : ms)) as typeof later;
}

/**
 * Each path goes with a selector that shows its content has rendered. The order matters: “/” comes
 * straight after the release thread and so expects that thread's dock.
 */
const screens = [
  ['/t/release', '.ask-dock'],
  // The app opens again where the user has left it.
  ['/', '.ask-dock'],
  ['/t/accessibility', '.agents-strip'],
  ['/t/tide-api', '.thread-tags'],
  ['/t/tide-tests', '.reply-chips-row'],
  ['/t/ingrid', '.room-media'],
  ['/t/rowing', '.reply-quote'],
  ['/t/front-page', '.video-link-card'],
  ['/threads', '.list-row'],
] as const;

test.each([
  ['open', '1'],
  ['folded', '0'],
])('nothing moves by itself while a screen opens, new or saved, with the header %s', async (_header, isOpen) => {
  const server = await startForTest(sampleServer({ port: 0 }));
  const page = await openPaired(server, '/threads');
  await page.locator('.list-row').first().waitFor();
  // Local storage belongs to the origin, so a page of the app must be open before this is set.
  await page.evaluate((open) => localStorage.setItem('mivora.chat.threadHeaderOpen', open), isOpen);
  await page.addInitScript(watchShifts);
  // A folded header hides the agents.
  const shownScreens = screens.filter(([, shown]) => isOpen === '1' || shown !== '.agents-strip');
  for (const visit of ['new', 'saved']) {
    for (const [path, shown] of shownScreens) {
      await go(page, path);
      await page.locator(shown).first().waitFor();
      // Leaves time for late content to push things about before the sum is read.
      await page.waitForTimeout(500);
      expect(await page.evaluate('shifts.sum'), `${path}, ${visit}`).toBeLessThan(0.05);
    }
  }
});

test('the thread that the app opens with is asked for once, also when its page renders late', async () => {
  const { server, page, thread } = await openConversation();
  server.requests = [];
  await page.reload();
  await page.getByText('Message 4').waitFor();
  // A second request could come late, and the check below doesn't wait.
  await page.waitForTimeout(500);
  expect(server.seen(`/threads/${thread.row.session}/events`)).toHaveLength(1);
});
