import { sendReply } from '~/core/api/conversations/conversations';
import { readRefusal, waitingKind } from './replyOutcome';
import { findSend, isUnderWay, markSent, type PendingSend, type SendFailure } from './sends';

/** Sends a message whose page ended before the answer, if its thread shows that it has not arrived. */
export async function sendAgain(session: string, send: PendingSend): Promise<SendFailure | undefined> {
  const { id, text, beforeIds, at, ...how } = send;
  const isWanted = () => {
    const now = findSend(session, id);
    return now !== undefined && isUnderWay(now);
  };
  try {
    const answer = await sendReply(session, text, { ...how, before: beforeIds, sentAt: at, isWanted });
    markSent(session, id, waitingKind(answer));
    return undefined;
  } catch (failure) {
    return readRefusal(failure);
  }
}
