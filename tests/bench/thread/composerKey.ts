import { compare, type Figure, settle, until } from '../figures';
import { layOut } from '../plainList';
import { typeInto } from '../typeInto';
import { openThread } from './openThread';
import { benchTalk } from './talk';

/** A thread of this many messages, and the work of typing one character into its composer. */
async function typingAmong(count: number) {
  const thread = await openThread();
  thread.snapshot(benchTalk(count));
  await until(() => thread.rows() === count);
  const box = thread.place.querySelector('textarea');
  if (!box) throw new Error('The thread has no composer.');
  const run = () => {
    typeInto(box, box.value.length < 20 ? `${box.value}a` : 'a');
    layOut();
  };
  // The first character also shows the clear key and enables the send key.
  run();
  return { thread, work: { run, calls: 20 } };
}

/** One typed character with 2,000 messages on screen, against the same with 60. */
export async function composerKey(): Promise<Figure[]> {
  const readings: number[] = [];
  // One thread at a time: a page with both would give each the other's layout costs.
  for (const count of [2_000, 60]) {
    const { thread, work } = await typingAmong(count);
    await settle();
    const { value, baseline } = await compare('', work, work, 30);
    readings.push(Math.min(value, baseline));
    thread.close();
  }
  const [value = 0, baseline = 0] = readings;
  return [{ name: 'composer.key', value, unit: 'ms', baseline }];
}
