import type { Change } from '../../server/http/fields';
import { brokenOrBlank, rawTexts, scriptsFromOutside, stillLoading, tooWide } from './faults';
import { startStillServer, Walk } from './Walk';

const checks = [stillLoading, brokenOrBlank, rawTexts, tooWide, scriptsFromOutside];

/** The faults of every screen, and of a thread that goes on streaming, while all that the server sends is spoiled. */
export async function faultsWhenSpoiled(spoil: Change): Promise<string[]> {
  const server = await startStillServer();
  const walk = await Walk.start(server);
  server.changes.push(spoil);
  await walk.load();
  const faults = await walk.faults(checks);

  const thread = server.thread('tide-api');
  await walk.to('/t/tide-api');
  for (const session of ['release', 'front-page', 'slow-export', 'rowing']) {
    const { messages, working, approval } = server.thread(session);
    for (const message of messages.slice(-6)) thread.say(message);
    thread.setWorking(working);
    if (approval) thread.ask(approval);
    await walk.skip(1_000);
    faults.push(...(await walk.lastingFaults(`the events of ${session}`, checks)));
  }
  return faults;
}
