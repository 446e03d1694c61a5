/*
 * Drives the queue through a probe component and holds the first job open until the test makes it
 * fail.
 */
import { expect, test } from 'vitest';
import { render } from '~/lib/testing/render';
import { useActionQueue } from './useActionQueue';

test('presses on several rows are done in their order, each once, and a failure names its own', async () => {
  const actions: ReturnType<typeof useActionQueue>[] = [];
  // biome-ignore lint/correctness/noComponentHookFactories: a probe for the hook under test
  function Probe() {
    'use no memo';
    // Each render adds the hook's latest result, so `actions.at(-1)` is the current one.
    actions.push(useActionQueue());
    return null;
  }
  await render(<Probe />);
  const run = (...args: Parameters<ReturnType<typeof useActionQueue>['run']>) => actions.at(-1)?.run(...args);

  const begun: string[] = [];
  let fail = () => {};
  const held = () =>
    new Promise((_, reject) => {
      begun.push('first');
      fail = () => reject(new Error('no such song'));
    });
  const outcomes = [
    run('first', held, 'Night Ferry'),
    run('second', async () => begun.push('second'), 'Slack Tide'),
    run('first', async () => begun.push('again'), 'Night Ferry'),
  ];
  // Until the first job has begun, `fail` is still the empty function. Calling it earlier would
  // leave the queue waiting for good.
  await expect.poll(() => begun).toEqual(['first']);
  fail();
  expect(await Promise.all(outcomes)).toEqual([false, true, false]);
  expect(begun).toEqual(['first', 'second']);
  // The second job's success leaves the failure of the first in place, as a press clears only a
  // failure of its own name.
  await expect.poll(() => actions.at(-1)?.error?.message).toBe('Night Ferry: no such song');
});
