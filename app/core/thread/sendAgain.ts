import { sendReply } from '~/core/api/conversations/conversations';
import { readRefusal, waitingKind } from './replyOutcome';
import type { PendingSend, SendFailure, Waiting } from './sends';

/**
 * Sends a message whose page ended before the answer, if its thread shows that it has not arrived. `isWanted` says whether it
 * may still go out.
 */
export async function sendAgain(
  session: string,
  { id: _, text, beforeIds, at, ...how }: PendingSend,
  isWanted: () => boolean,
): Promise<{ waiting?: Waiting } | { failure: SendFailure }> {
  try {
    const answer = await sendReply(session, text, { ...how, before: beforeIds, sentAt: at, isWanted });
    return { waiting: waitingKind(answer) };
  } catch (failure) {
    return { failure: readRefusal(failure) };
  }
}
