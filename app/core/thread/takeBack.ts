import { retractMessage, unsendMessage } from '~/core/api/conversations/conversations';
import { fetchConversationLog } from '~/core/api/conversations/log';
import { readMessages } from '~/core/model/messageTypes';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { stepOf } from '~/core/sessions/sends/echoes';
import { dropFailed, findSend, patchSend, takeEchoes } from '~/core/sessions/sends/sends';
import { unlessPageUnloads } from '~/lib/dom/unload';
import { sleep, steadyNow } from '~/lib/time';

/**
 * Takes back a message that its thread doesn't show yet. That shows at once. Rejects if the server refuses, and the message
 * stays as it was.
 */
export async function takeBackSend(
  session: string,
  id: string,
  server?: string,
): Promise<{ why?: string; interrupted?: boolean }> {
  const send = findSend(session, id);
  if (!send) return {};
  if (['waiting', 'refused'].includes(stepOf(send))) {
    dropFailed(session, id);
    return {};
  }
  patchSend(session, id, { takenBack: true });
  try {
    return await unlessPageUnloads(retractMessage({ session, text: send.text }, server));
  } catch (error) {
    const left = findSend(session, id);
    // It was refused meanwhile, or its thread has it and takes it back there.
    if (!left) return {};
    patchSend(session, id, { takenBack: undefined, state: left.unanswered ? 'failed' : left.state });
    throw error;
  }
}

/** A server may need so long until a thread has what was sent. */
const longestEchoMs = 10_000;
const lookEveryMs = 1_000;

/**
 * Takes back a message of a thread that no page shows. People have it by then, so it is deleted for them once the thread's log
 * has it. An open thread does that by itself.
 */
export async function takeBackUnseen(session: string, id: string, server: string): Promise<void> {
  const end = steadyNow() + longestEchoMs;
  const isAsked = findSend(session, id)?.takenBack;
  if (isRoom(knownSession(session))) patchSend(session, id, { takenBack: true });
  while (findSend(session, id)?.takenBack && steadyNow() < end) {
    const log = await fetchConversationLog(session, { server }).catch(() => null);
    const arrived = log ? takeEchoes(session, readMessages(log.messages)) : [];
    await Promise.all(arrived.map((message) => unsendMessage({ session, id: message.id }, server)));
    await sleep(lookEveryMs);
  }
  if (!isAsked) await takeBackSend(session, id, server);
}
