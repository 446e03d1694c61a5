/*
 * Makes messages from their index: even ones are short and the user's, odd ones longer and the
 * agent's, a minute apart. The same index gives the same id, so a later message can replace an
 * earlier one.
 */
import type { ServerMessage } from '~/core/model/messageTypes';

const words = 'The tide comes in at six and turns again before noon, so the boats leave early.';

/** A message as a server sends it; the agent's have some length. */
export const benchMessage = (at: number, text = at % 2 ? `${words} ${words}\n\n- ${words}` : words): ServerMessage => ({
  id: `m${at}`,
  role: at % 2 ? 'assistant' : 'user',
  at: 1_700_000_000 + at * 60,
  parts: [{ type: 'text', text }],
  spoken: null,
});

export const benchTalk = (count: number) => Array.from({ length: count }, (_, at) => benchMessage(at));

export const textOf = ({ parts }: ServerMessage) => parts.map((part) => ('text' in part ? part.text : '')).join('');
