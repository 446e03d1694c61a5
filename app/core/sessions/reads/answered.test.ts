/*
 * Checks how answered questions hide what a server still lists, on a faked clock that starts at
 * 1,000 seconds. The tests share the `answered` store, so it is emptied after each one; each test
 * builds up its entries step by step, and later expectations rest on the earlier calls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Approval } from '~/core/model/messageTypes';
import { answered, askedNow, isAnswered, noteAnswered, noteListed } from './answered';

const asked = (key: string): Approval => ({ key, kind: 'permission', options: [], questions: [] });
/**
 * An empty string stands for no question, both as what is listed and as the result.
 */
const keyNow = (listed: string) => askedNow('a', listed ? asked(listed) : null)?.key ?? '';

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => {
  vi.useRealTimers();
  answered.set([]);
});

test('an answered question gives way to the next one until its server lists that', () => {
  noteAnswered('a', 'first', asked('second'));
  expect(['first', '', 'third'].map(keyNow)).toEqual(['second', 'second', 'third']);
  expect(askedNow('b', asked('first'))?.key).toBe('first');
  noteListed('a', asked('second'));
  expect(['first', ''].map(keyNow)).toEqual(['second', '']);
  // Two entries now form a chain: 'first' leads to 'second', and that to null, so even the older
  // key shows nothing.
  noteAnswered('a', 'second', null);
  expect(['first', 'second', ''].map(keyNow)).toEqual(['', '', '']);
  // The agent comes back to it.
  noteAnswered('a', 'third', asked('first'));
  expect(keyNow('first')).toBe('first');
});

test('what is asked anew, or still after half a minute, has no answer', () => {
  noteAnswered('a', 'first', null);
  const now = Date.now() / 1_000;
  expect([isAnswered('a', now - 5), isAnswered('a', now + 5), isAnswered('b')]).toEqual([true, false, false]);
  const again = { ...asked('first'), asked_at: now + 5 };
  expect([keyNow('first'), askedNow('a', again)]).toEqual(['', again]);
  // The agent went on to the next question before the answer to this one was acknowledged.
  const askedAt = Math.floor(now) - 60 + 0.4;
  // With a known time of 940.4, 941 counts as the same moment, being whole and less than 1 away.
  // 940.8 doesn't, as neither is whole, and 995 is simply later.
  noteAnswered('a', 'first', null, askedAt);
  // A server may round the time.
  expect([Math.ceil(askedAt), askedAt + 0.4, now - 5].map((at) => isAnswered('a', at))).toEqual([true, false, false]);
  vi.advanceTimersByTime(30_000);
  expect([keyNow('first'), isAnswered('a', now - 5)]).toEqual(['first', false]);
});
