import { sendReply } from '~/core/api/conversations/conversations';
import { readRefusal, waitingKind } from './replyOutcome';
import type { followSend, PendingSend, SendFailure, Waiting } from './sends';

/**
 * Sends a message whose page ended before the answer, if its thread shows that it has not arrived.
 */
export async function sendAgain(
  session: string,
  { id: _, text, at, ...how }: PendingSend,
  followed: ReturnType<typeof followSend>,
): Promise<{ waiting?: Waiting } | { failure: SendFailure }> {
  try {
    const answer = await sendReply(session, text, { ...how, ...followed, sentAt: at });
    return { waiting: waitingKind(answer) };
  } catch (failure) {
    return { failure: readRefusal(failure) };
  }
}
