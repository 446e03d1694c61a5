/*
 * Walks through one address of each kind of screen while the server refuses all requests or has
 * stopped, and expects no blank, endlessly loading, raw or overly wide screen.
 */
import { expect, test } from 'vitest';
import { HttpError } from '../../server/http/answers';
import type { StandIn } from '../../server/StandIn';
import { oneOfEachScreen } from './addresses';
import { brokenOrBlank, rawTexts, stillLoading, tooWide } from './faults';
import { startStillServer, Walk, walkTimeout } from './Walk';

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
  const server = await startStillServer();
  const walk = await Walk.start(server);
  // Comes after the walk has started with a working server; the load that follows meets the
  // failure.
  await fail(server);
  await walk.load();
  const checks = [stillLoading, brokenOrBlank, rawTexts, tooWide];
  expect(await walk.faults(checks, oneOfEachScreen)).toEqual([]);
});
