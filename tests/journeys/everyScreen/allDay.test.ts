import type { Request } from 'playwright';
import { expect, test } from 'vitest';
import { message } from '../../server/SampleThread';
import { music } from '../../server/subjects/music/player';
import { sampleSongs } from '../../server/subjects/music/sampleTracks';
import { readAloud, speech } from '../../server/subjects/speech/speech';
import type { Page } from '../driver';
import { startStillServer, Walk, walkTimeout } from './Walk';

/** What the app asks for on every screen: the players, the device to follow, who waits for the user, and the rooms. */
const appWidePolls = [
  '/speech/now',
  '/music',
  '/org/listen',
  '/device/follow',
  '/shell/signins',
  '/sessions/state',
  '/targets',
];

/** What goes on while the page is hidden, on purpose: requests to be let in, and the wait for a run slot. */
const hiddenPolls = ['/pair/pending', '/sessions/slots'];

/** Runs in the page. */
function setVisibility(value: DocumentVisibilityState): void {
  Object.defineProperty(document, 'visibilityState', { value, configurable: true });
  Object.defineProperty(document, 'hidden', { value: value === 'hidden', configurable: true });
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
}

/** Runs in the page. Keeps the periods of the running intervals in `window.intervals`. */
function trackIntervals(): void {
  const intervals = new Map<unknown, unknown>();
  const { setInterval, clearInterval } = window;
  Object.assign(window, {
    intervals,
    setInterval(run: () => void, ms: number) {
      const id = setInterval(run, ms);
      intervals.set(id, ms);
      return id;
    },
    clearInterval(id: number) {
      intervals.delete(id);
      clearInterval(id);
    },
  });
}

const runningIntervals = (page: Page) => page.evaluate<number[]>('[...intervals.values()]');

test('a hidden page stops polling, and screens that were left keep nothing running', walkTimeout, async () => {
  const server = await startStillServer();
  const thread = server.thread('watering');
  server.state(music).player.load(sampleSongs);
  readAloud(server.state(speech), thread, thread.say(message('assistant', 'The beds are watered. '.repeat(400))));
  const walk = await Walk.start(server);
  const { page } = walk;
  await page.addInitScript(trackIntervals);
  await walk.load();

  const sendsOnly = (expected: string[]) => async () => {
    const paths: string[] = [];
    const note = (request: Request) => paths.push(new URL(request.url()).pathname);
    page.on('request', note);
    // Twice, because a poll that is still reading its answer has no timer for the first skip to fire.
    await walk.skip(300_000);
    await walk.skip(300_000);
    page.off('request', note);
    return paths.filter((path) => !expected.includes(path));
  };

  const faults: string[] = [];
  for await (const screen of walk.screens()) {
    // It is meant for a screen that is off.
    if (screen === '/audio-mode') continue;
    await page.evaluate(setVisibility, 'hidden' as const);
    faults.push(...(await walk.lastingFaults(`${screen}, hidden`, [sendsOnly(hiddenPolls)])));
    await page.evaluate(setVisibility, 'visible' as const);
  }
  expect(faults).toEqual([]);

  await walk.to('/about');
  expect(await walk.lastingFaults('after the walk', [sendsOnly(appWidePolls)])).toEqual([]);
  const feeds = [...server.feeds, ...server.threads];
  await expect.poll(() => feeds.filter(([, feed]) => feed.followers > 0).map(([name]) => name)).toEqual([]);
  // The one that warms the cache of rooms.
  await expect.poll(() => runningIntervals(page)).toEqual([240_000]);
});
