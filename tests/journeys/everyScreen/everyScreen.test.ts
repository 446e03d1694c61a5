/*
 * Walks through the app's screens against sample servers that are healthy, failing, answering
 * nonsense, or two at once. Each test brings its server and page into the wanted state, then hands
 * a choice of checks to the same walk. Faults are gathered over the whole walk and compared with
 * an empty list at the end, so one run names the faults of all the screens it visited.
 */
import { expect, test } from 'vitest';
import { HttpError } from '../../server/http/answers';
import type { StandIn } from '../../server/StandIn';
import { sampleServer, secondSampleServer } from '../../server/samples';
import { violations } from '../axe';
import { go, type Page, pairingPath, startForTest } from '../driver';
import { moreThreads } from './addresses';
import {
  brokenOrBlank,
  type Check,
  lastingFaults,
  outOfKeyboardReach,
  rawTexts,
  scriptsFromOutside,
  stillLoading,
  tooWide,
} from './faults';
import { hostileTexts, spoilAnswers, wrongTypes } from './spoilAnswers';
import { openForWalk, Walk, walkTimeout } from './Walk';

async function faultsOfEveryScreen(page: Page, checks: Check[], except?: string[]): Promise<string[]> {
  const faults: string[] = [];
  // The checks of one screen are awaited before the loop asks the walk for the next, so they don't
  // run on a page that is moving on.
  for await (const screen of new Walk(page).everyScreen(except)) {
    faults.push(...(await lastingFaults(page, screen, checks)));
  }
  return faults;
}

test('every screen fits a small phone, reads well and works without a pointer', walkTimeout, async () => {
  const page = await openForWalk(await startForTest(sampleServer()), '/');
  const checks = [stillLoading, brokenOrBlank, rawTexts, tooWide, outOfKeyboardReach, violations];
  expect(await faultsOfEveryScreen(page, checks)).toEqual([]);
});

/**
 * Changes the routes of the given server in place and keeps no way back, so the server can't serve
 * a later test that needs answers.
 */
function refuseEverything({ routes }: StandIn): void {
  for (const route of routes) {
    route.handle = () => {
      throw new HttpError(500, 'The disk is full.');
    };
  }
}

test.each([
  ['refuses', refuseEverything],
  ['is away', (server: StandIn) => server.stop()],
])('no screen is blank or keeps loading while the server %s', walkTimeout, async (_, fail) => {
  const server = await startForTest(sampleServer());
  const page = await openForWalk(server, '/about');
  // The page is opened while the server still answers. Only the reload after this makes the app
  // start against a failing one.
  await fail(server);
  await page.reload();
  const checks = [stillLoading, brokenOrBlank, rawTexts, tooWide];
  expect(await faultsOfEveryScreen(page, checks, moreThreads)).toEqual([]);
});

test.each([
  ['wrong types', wrongTypes('1')],
  ['markup, script addresses and huge texts', hostileTexts],
])('no screen breaks or runs anything when the answers hold %s', walkTimeout, async (_, spoil) => {
  const server = await startForTest(sampleServer());
  const page = await openForWalk(server, '/about');
  // Spoiling starts after the page has opened on good answers, and the reload then brings in the
  // spoilt ones.
  spoilAnswers(server, spoil);
  await page.reload();
  expect(await faultsOfEveryScreen(page, [brokenOrBlank, rawTexts, tooWide, scriptsFromOutside])).toEqual([]);
});

test('with two servers, no screen sends one of them the other’s token or threads', walkTimeout, async () => {
  const home = await startForTest(sampleServer());
  const other = await startForTest(secondSampleServer());
  const page = await openForWalk(other, '/');
  await go(page, pairingPath(home));
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.getByText('Publish version 2.4').first().waitFor();

  const walk = new Walk(page);
  await walk.to('/messages');
  await page.locator('a[href*="boathouse-room-2"]').waitFor();
  // Waiting for a message in each thread makes sure that it is on screen before the walk goes on.
  for (const session of ['full-disk', 'boathouse-room-2']) {
    await walk.to(`/t/${session}`);
    await page.locator('.msg').first().waitFor();
  }
  expect(await faultsOfEveryScreen(page, [brokenOrBlank])).toEqual([]);

  for (const [server, stranger] of [
    [home, other],
    [other, home],
  ] as const) {
    // A session that both servers have says nothing about where a request belongs, so only those
    // unknown to this server count.
    const threads = [...stranger.threads.keys()].filter((session) => !server.threads.has(session));
    const misdirected = server.requests.filter(({ path, query, headers, raw }) => {
      // Tokens are searched for in the headers too, sessions only in this text. It is split at
      // whatever can't be part of a session, so `/t/full-disk?x=1` yields the word `full-disk`,
      // and a longer name that merely contains a session doesn't match.
      const sent = `${path}?${query} ${raw}`;
      if ((sent + JSON.stringify(headers)).includes(stranger.token)) return true;
      // A device tells its own server what it shows, whichever server that is from.
      return !path.startsWith('/device/') && sent.split(/[^\w-]+/).some((word) => threads.includes(word));
    });
    // A soft expectation lets the second direction be checked even if the first one fails.
    expect.soft(misdirected.map(({ path, query, raw }) => `${server.name} got ${path}?${query} ${raw}`)).toEqual([]);
  }
});
