import { type Figure, frame, painted } from '../figures';
import { openThread } from './openThread';
import { benchTalk } from './talk';

/** From a snapshot's arrival to the frame that shows its first rows. */
async function firstRows(count: number): Promise<number> {
  const thread = await openThread();
  const messages = benchTalk(count);
  const start = performance.now();
  thread.snapshot(messages);
  while (!thread.rows()) await new Promise((next) => requestAnimationFrame(next));
  await painted();
  const time = performance.now() - start;
  thread.close();
  await frame();
  return time;
}

async function fastest(count: number): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 9; round += 1) times.push(await firstRows(count));
  return Math.min(...times);
}

/** The first rows of a very long thread, against those of a short one. */
export async function threadOpen(): Promise<Figure[]> {
  await firstRows(60);
  return [{ name: 'thread.open', value: await fastest(2_000), unit: 'ms', baseline: await fastest(60) }];
}
