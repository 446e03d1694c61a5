/*
 * Plays several tabs within one page, each a `startInOneTab` call on the same real lock, and polls
 * which one runs.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startInOneTab } from './startInOneTab';

const patiently = { timeout: 10_000 };

/** Tabs that compete for one lock, and a log of their starts and stops. */
function tabs() {
  // A fresh name keeps the tests out of each other's locks.
  const lock = crypto.randomUUID();
  const log: string[] = [];
  const running = new Set<string>();
  function open(name: string) {
    let use = () => {};
    const used = new Promise<void>((resolve) => {
      use = resolve;
    });
    const start = () => {
      log.push(name);
      running.add(name);
      return () => running.delete(name);
    };
    const close = startInOneTab(lock, start, used);
    onTestFinished(close);
    return { close, use };
  }
  const onlyRuns = (name: string) => expect.poll(() => [...running], patiently).toEqual([name]);
  // A used tab takes this lock before it steals the main one.
  const hasUsedTab = async () => (await navigator.locks.query()).held?.some(({ name }) => name === `${lock}.used`);
  return { open, log, onlyRuns, hasUsedTab };
}

test('one tab runs, undisturbed by being used or by other tabs, and the next takes over when it closes', async () => {
  const { open, log, onlyRuns, hasUsedTab } = tabs();
  const first = open('first');
  await onlyRuns('first');
  first.use();
  await expect.poll(hasUsedTab, patiently).toBe(true);
  // It queues behind the first tab's `.used` lock, so it can't steal.
  open('second').use();

  first.close();
  await onlyRuns('second');
  // A second “first” would mean that stealing its own lock had restarted it.
  expect(log).toEqual(['first', 'second']);
});

test('a used tab takes over from an untouched one, which runs again afterwards', async () => {
  const { open, onlyRuns } = tabs();
  open('untouched');
  await onlyRuns('untouched');
  const used = open('used');
  used.use();
  await onlyRuns('used');
  used.close();
  // The robbed tab had queued again.
  await onlyRuns('untouched');
});
