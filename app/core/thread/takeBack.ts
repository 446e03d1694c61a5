import { retractMessage } from '~/core/api/conversations/conversations';
import { unlessPageUnloads } from '~/lib/dom/unload';
import { stepOf } from './echoes';
import { discardSend, findSend, patchSend } from './sends';

/**
 * Takes back a message that its thread doesn't show yet. That shows at once. Rejects if the server refuses, and the message
 * stays as it was.
 */
export async function takeBackSend(
  session: string,
  id: string,
  at?: string,
): Promise<{ why?: string; interrupted?: boolean }> {
  const send = findSend(session, id);
  if (!send) return {};
  if (['waiting', 'refused'].includes(stepOf(send))) {
    discardSend(session, id);
    return {};
  }
  patchSend(session, id, { takenBack: true });
  try {
    return await unlessPageUnloads(retractMessage({ session, text: send.text }, at));
  } catch (error) {
    patchSend(session, id, { takenBack: undefined });
    throw error;
  }
}
