/*
 * Checks how long a chosen reaction stays in `shown` once the server has accepted it, with a
 * thread store that is set by hand.
 */
import { expect, test } from 'vitest';
import type { Reaction, ServerMessage } from '~/core/model/messageTypes';
import { createStore } from '~/lib/store';
import { MyReactions } from './MyReactions';

test('an accepted reaction shows until the thread has it, whatever else changes about its message', () => {
  const [wow, mine, others] = [
    { key: '😮', count: 1, mine: false, by: ['Ann'] },
    { key: '👍', count: 1, mine: true, by: [] },
    { key: '👍', count: 1, mine: false, by: [] },
  ];
  const message = (reactions: Reaction[]) => {
    const one: ServerMessage = { id: 'm', role: 'assistant', at: 1, parts: [], reactions };
    // The clone gives each state new objects, so only a comparison by content finds them equal.
    return { messages: [structuredClone(one)] };
  };
  // A network may not tell which reactions are the user's.
  for (const echo of [mine, others]) {
    const thread = createStore(message([]));
    const reactions = new MyReactions(thread);
    // Nobody has reacted with 👍 at this point. `wow` changes nothing about that, while `mine`
    // changes whose it is and `others` raises its count from undefined to 1.
    reactions.show('m', '👍').accepted();
    thread.set(message([]));
    thread.set(message([wow]));
    expect(reactions.shown.get().get('m')?.key).toBe('👍');
    thread.set(message([wow, echo]));
    expect(reactions.shown.get().has('m')).toBe(false);
  }
});
