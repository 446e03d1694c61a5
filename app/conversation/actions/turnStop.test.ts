/*
 * Checks when a repeated stop also silences, and which newest message carries the stop key.
 */
import { expect, test } from 'vitest';
import type { ServerMessage } from '~/core/model/messageTypes';
import { createStopRule, stopKeyMessage } from './turnStop';

test('a stop within five seconds of the last also silences', () => {
  const stopMode = createStopRule();
  // 4,000 comes less than 5,000 after 0 and silences; 10,000 comes 6,000 after the stop before it,
  // so it is 'auto' again.
  expect([0, 4_000, 10_000].map(stopMode)).toEqual(['auto', 'silence', 'auto']);
});

test.each<[string, Partial<ServerMessage>, string | undefined]>([
  ['a reply', {}, 'm'],
  ['a reply that is still empty', { parts: [{ type: 'text', text: '' }] }, undefined],
  ['a compaction', { compacted: true }, undefined],
  ['a message of the user', { role: 'user' }, undefined],
])('the stop key under %s', (_, change, id) => {
  // `change` is spread last, so a row overrides just the field it is about.
  const message: ServerMessage = {
    id: 'm',
    role: 'assistant',
    at: 1,
    parts: [{ type: 'text', text: 'On it' }],
    ...change,
  };
  expect(stopKeyMessage([{ kind: 'message', session: 's', message, live: null }])).toBe(id);
});
