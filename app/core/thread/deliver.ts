import { type ReplyAnswer, type ReplyOptions, sendReply } from '~/core/api/conversations/conversations';
import { unlessPageUnloads } from '~/lib/dom/unload';
import { readRefusal, waitingKind } from './replyOutcome';
import { findSend, markFailed, markSent, patchSend } from './sends';

interface Delivery extends ReplyOptions {
  /** Makes the text ready to leave, such as by bringing its files to the thread's server. */
  prepare?: (text: string) => Promise<string>;
}

/** Sends one of a thread's pending sends, and notes there what becomes of it. Rejects if it fails. */
export async function deliver(session: string, id: string, { prepare, ...how }: Delivery = {}): Promise<ReplyAnswer> {
  const { text: written = '', replyTo, fromChip, spoken } = findSend(session, id) ?? {};
  try {
    const text = prepare ? await prepare(written) : written;
    if (text !== written) patchSend(session, id, { text });
    const answer = await unlessPageUnloads(sendReply(session, text, { replyTo, fromChip, spoken, ...how }));
    markSent(session, id, waitingKind(answer));
    return answer;
  } catch (failure) {
    markFailed(session, id, readRefusal(failure));
    throw failure;
  }
}
