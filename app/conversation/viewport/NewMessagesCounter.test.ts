/*
 * Checks which rows the counter reports as new, with timestamps passed in by hand instead of a
 * running clock. Each test starts from `settled`, whose rows already count as seen, then appends
 * more through `follow` and looks at the count. Rows accumulate between calls, so an empty list
 * changes only the position and the time.
 */
import { expect, test } from 'vitest';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { NewMessagesCounter } from './NewMessagesCounter';

const row = (who: 'me' | 'agent' | 'ana', id: string) => {
  // Ana has the assistant's role too, so only `sender` tells her from the agent.
  const message = { id, role: who === 'me' ? 'user' : 'assistant', sender: who === 'ana' ? { id: 'ana' } : undefined };
  return { kind: 'message', message } as TimelineItem;
};

/** A thread that has been open for a while. Its new rows come below those that stand there. */
function settled() {
  const counter = new NewMessagesCounter();
  const rows: TimelineItem[] = [];
  const follow = (added: TimelineItem[], atFoot: boolean, now: number) => {
    rows.push(...added);
    counter.follow([...rows], atFoot, now);
    return counter.news.get();
  };
  // This call starts the opening period of 1,500 ms, so the row added at 1,000 still counts as
  // seen.
  expect(follow([row('me', '1'), row('agent', '2')], false, 0)).toBe(0);
  expect(follow([row('agent', 'early')], false, 1_000)).toBe(0);
  return { counter, follow };
}

test('messages that arrive below the user are counted, except their own', () => {
  const { counter, follow } = settled();
  expect(follow([row('me', '3'), row('agent', '4'), row('ana', '5')], false, 9_000)).toBe(2);
  counter.seeAll();
  expect(follow([], false, 9_100)).toBe(0);
});

test('the awaited reply is not counted at the bottom, but is for a user who scrolled away', () => {
  const { counter, follow } = settled();
  counter.awaitAnswer();
  expect(follow([row('me', '3'), row('agent', '4')], true, 9_000)).toBe(0);
  // At the bottom the awaited reply was left out of the seen rows, so it counts once the user is
  // elsewhere.
  expect(follow([], false, 9_100)).toBe(1);
});

test('a reply that the user sees as they scroll up is not new, and the next one is', () => {
  const { counter, follow } = settled();
  counter.awaitAnswer();
  const reply = row('agent', '4');
  follow([row('me', '3'), reply], true, 9_000);
  counter.leaveFoot((item) => item === reply);
  expect(follow([], false, 9_100)).toBe(0);
  expect(follow([row('agent', '5')], false, 9_200)).toBe(1);
});

test('another person’s message ends the wait for the agent', () => {
  const { counter, follow } = settled();
  counter.awaitAnswer();
  follow([row('ana', '3')], true, 9_000);
  expect(follow([row('agent', '4')], false, 9_100)).toBe(1);
});

test('a new message that is scrolled into view stops counting, with all before it', () => {
  const { counter, follow } = settled();
  const news = ['3', '4', '5'].map((id) => row('agent', id));
  expect(follow(news, false, 9_000)).toBe(3);
  counter.read((item) => item === news[1], 9_100);
  expect(counter.news.get()).toBe(3);
  // 600 ms have passed, more than the 400 ms minimum. Counting starts after the last seen row, so
  // marking 4 also drops 3 and leaves 5.
  counter.read((item) => item === news[1], 9_600);
  expect(counter.news.get()).toBe(1);
});
