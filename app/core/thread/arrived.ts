import { fetchConversationLog } from './log';
import { readMessages } from './messageTypes';
import { findSend, takeEchoes } from './sends';

/** Asks the server whether a message has arrived whose answer was lost. Rejects while it can't tell. */
export async function hasArrived(session: string, id: string): Promise<boolean> {
  const { messages } = await fetchConversationLog(session, {});
  takeEchoes(session, readMessages(messages));
  return findSend(session, id) === undefined;
}
