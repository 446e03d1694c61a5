import type { ServerMessage } from '~/core/thread/messageTypes';

/** The spoken ids of the unheard replies at the end of a thread, oldest first. A room may have heard ones between. */
export function unheardReplies(messages: ServerMessage[], isRoom: boolean): number[] {
  const ids: number[] = [];
  for (const { role, peer, compacted, spoken } of messages.toReversed()) {
    if (role !== 'assistant' && !peer && !compacted) break;
    if (role !== 'assistant' || !spoken) continue;
    if (spoken.unheard && spoken.id !== undefined) ids.unshift(spoken.id);
    else if (!isRoom) break;
  }
  return ids;
}
