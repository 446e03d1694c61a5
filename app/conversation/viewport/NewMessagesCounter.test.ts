import { expect, test } from 'vitest';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { NewMessagesCounter } from './NewMessagesCounter';

const row = (who: 'me' | 'agent' | 'ana', id: string) => {
  const message = { id, role: who === 'me' ? 'user' : 'assistant', sender: who === 'ana' ? { id: 'ana' } : undefined };
  return { kind: 'message', message } as TimelineItem;
};
const opened = [row('me', '1'), row('agent', '2')];

/** A thread that has been open for a while. */
function settled() {
  const counter = new NewMessagesCounter();
  expect(counter.count(opened, 0)).toBe(0);
  expect(counter.count([...opened, row('agent', 'early')], 1_000)).toBe(0);
  return counter;
}

test('what arrives below a reader who has scrolled away is counted, but not their own words', () => {
  const counter = settled();
  counter.atFoot = false;
  const items = [...opened, row('agent', 'early'), row('me', '3'), row('agent', '4'), row('ana', '5')];
  expect(counter.count(items, 9_000)).toBe(2);
  counter.markSeen(items);
  expect(counter.count(items, 9_100)).toBe(0);
});

test('the awaited answer is no news at the foot, but it is for a reader who left', () => {
  const counter = settled();
  counter.awaitAnswer();
  const items = [...opened, row('agent', 'early'), row('me', '3'), row('agent', '4')];
  expect(counter.count(items, 9_000)).toBe(0);
  counter.atFoot = false;
  expect(counter.count(items, 9_100)).toBe(1);
});

test('another person’s message ends the wait for the agent', () => {
  const counter = settled();
  counter.awaitAnswer();
  const items = [...opened, row('agent', 'early'), row('ana', '3')];
  counter.count(items, 9_000);
  counter.atFoot = false;
  expect(counter.count([...items, row('agent', '4')], 9_100)).toBe(1);
});

test('news that the reader scrolls past is read, with all that stands before it', () => {
  const counter = settled();
  const news = ['3', '4', '5'].map((id) => row('agent', id));
  counter.follow([...opened, row('agent', 'early'), ...news], false, 9_000);
  expect(counter.news.get()).toBe(3);
  counter.read((item) => item === news[1], 9_100);
  expect(counter.news.get()).toBe(3);
  counter.read((item) => item === news[1], 9_600);
  expect(counter.news.get()).toBe(1);
});
