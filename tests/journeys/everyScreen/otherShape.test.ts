/*
 * Reads the lines of every screen from two sample servers, one plain and one with another shape,
 * and fails for each line that the second reading lacks. Lines that only the second one has are
 * let through.
 */
import { expect, test } from 'vitest';
import { otherShape } from '../../server/habits/shape';
import { sampleServer } from '../../server/samples';
import { shownLines, stillLoading } from './faults';
import { startStillServer, Walk, walkTimeout } from './Walk';

/** What each screen says, by its address. */
async function readScreens(create: typeof sampleServer): Promise<Map<string, string[]>> {
  const walk = await Walk.start(await startStillServer(create));
  const screens = new Map<string, string[]>();
  for await (const screen of walk.screens()) {
    // The result is dropped; the reading just waits for this check to end.
    await walk.lastingFaults(screen, [stillLoading]);
    screens.set(screen, await shownLines(walk.page));
  }
  return screens;
}

test('every screen says the same with a server that writes its answers differently', walkTimeout, async () => {
  const plain = await readScreens(sampleServer);
  const other = await readScreens(() => sampleServer({ shape: otherShape() }));
  const missing = [...plain].flatMap(([screen, lines]) =>
    lines.filter((line) => !other.get(screen)?.includes(line)).map((line) => `${screen}: ${line}`),
  );
  expect(missing).toEqual([]);
});
