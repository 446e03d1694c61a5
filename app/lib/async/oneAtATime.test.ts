/*
 * Holds jobs open by hand to check that `inOrder` begins each one only after the one before has
 * succeeded.
 */
import { expect, test } from 'vitest';
import { inOrder } from './oneAtATime';

test('jobs in order: each waits for the one before, and none follows a failure', async () => {
  const begun: string[] = [];
  const outcomes: { resolve: () => void; reject: (error: Error) => void }[] = [];
  const run = inOrder();
  const press = (key: string) =>
    run(() => {
      begun.push(key);
      return new Promise<void>((resolve, reject) => outcomes.push({ resolve, reject }));
    });
  const chosen = Promise.allSettled(['down', 'down again', 'enter'].map(press));
  expect(begun).toEqual(['down']);
  outcomes[0]?.resolve();
  await expect.poll(() => begun).toEqual(['down', 'down again']);
  outcomes[1]?.reject(new Error('away'));
  expect((await chosen).map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'rejected']);
  // The failure also rejected 'enter' before it began. With that last turn settled, `last` is
  // empty again, so this job begins synchronously.
  void press('up');
  expect(begun).toEqual(['down', 'down again', 'up']);
});
