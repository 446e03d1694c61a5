import { type ReplyAnswer, type ReplyOptions, sendReply } from '~/core/api/conversations/conversations';
import { errorText } from '~/core/model/apiError';
import { readRefusal, waitingKind } from '~/core/sessions/sends/replyOutcome';
import { findSend, markFailed, markSent, patchSend } from '~/core/sessions/sends/sends';
import { unlessPageUnloads } from '~/lib/dom/unload';

interface Delivery extends ReplyOptions {
  /** Makes the text ready to leave, such as by bringing its files to the thread's server. */
  prepare?: (text: string) => Promise<string>;
}

/** Nothing leaves before this is done, whatever becomes of the page or the server meanwhile. */
async function makeReady(session: string, id: string, written: string, prepare: NonNullable<Delivery['prepare']>) {
  patchSend(session, id, { waitsFor: [] });
  const text = await unlessPageUnloads(prepare(written)).catch((error) => {
    // Without its status, as the words can't have arrived, whether or not this got an answer.
    throw new Error(errorText(error));
  });
  // The user may have taken it back.
  if (!findSend(session, id)) throw new DOMException('', 'AbortError');
  patchSend(session, id, { text, waitsFor: undefined });
  return text;
}

/** Sends one of a thread's pending sends, and notes there what becomes of it. Rejects if it fails. */
export async function deliver(session: string, id: string, { prepare, ...how }: Delivery = {}): Promise<ReplyAnswer> {
  const { text: written = '', replyTo, fromChip, spoken } = findSend(session, id) ?? {};
  try {
    const text = prepare ? await makeReady(session, id, written, prepare) : written;
    const answer = await unlessPageUnloads(sendReply(session, text, { replyTo, fromChip, spoken, ...how }));
    markSent(session, id, waitingKind(answer));
    return answer;
  } catch (failure) {
    markFailed(session, id, readRefusal(failure));
    throw failure;
  }
}
