import { toServer } from '~/core/api/call';
import { retractMessage, unsendMessage } from '~/core/api/conversations/conversations';
import { translate } from '~/i18n/runtime';
import { storeHolds } from '~/lib/store';
import { nowSeconds, sleep } from '~/lib/time';
import { echoOf, overdueAt } from './echoes';
import { fetchConversationLog } from './log';
import { readMessages } from './messageTypes';
import { discardSend, findSend, loadPendingSends, type PendingSend, patchSend, pendingSends } from './sends';

/** How a message was taken back: an agent may have been stopped for it, and people no longer see the one with the id. */
interface TakenBack {
  why?: string;
  interrupted?: boolean;
  unsent?: string;
}

const firstPauseMs = 200;
const longestPauseMs = 10_000;

/** Waits until a chat with people shows a message, which is once the network has it. */
async function findEcho(send: PendingSend, session: string, at?: string): Promise<string | undefined> {
  const end = Math.max(overdueAt(send), nowSeconds() + longestPauseMs / 1_000);
  for (let pause = firstPauseMs; ; pause = Math.min(2 * pause, longestPauseMs)) {
    const log = await fetchConversationLog(session, toServer(at)).catch(() => undefined);
    const echo = log && echoOf(send, readMessages(log.messages));
    if (echo || nowSeconds() > end) return echo;
    await sleep(pause);
  }
}

/** The sends that this page is taking back. */
const underWay = new Set<string>();

/**
 * Takes back a message that its thread doesn't show yet. It shows as such until it is certain not to arrive, or is deleted
 * where it has arrived. Rejects if that fails, and the message stays as it was sent.
 */
export async function takeBackSend(session: string, id: string, isRoom: boolean, at?: string): Promise<TakenBack> {
  const begun = findSend(session, id);
  if (!begun || underWay.has(id)) return {};
  underWay.add(id);
  patchSend(session, id, { takingBack: isRoom ? 'unsend' : 'retract' });
  try {
    // Before the server has it, there is nothing to take back there.
    await storeHolds(pendingSends(session), () => findSend(session, id)?.state !== 'sending');
    const send = findSend(session, id);
    const isRefused = send?.state === 'failed' && !send.unanswered;
    if (isRefused || (!send && !isRoom)) {
      discardSend(session, id);
      return {};
    }
    if (!isRoom) {
      const answer = await retractMessage({ session, text: begun.text }, at);
      patchSend(session, id, { takingBack: undefined, takenBack: true });
      return answer;
    }
    const unsent = await findEcho(begun, session, at);
    if (unsent) await unsendMessage({ session, id: unsent });
    else if (send?.state !== 'failed') throw new Error(translate('thread.maybeSent'));
    discardSend(session, id);
    return { unsent };
  } catch (error) {
    patchSend(session, id, { takingBack: undefined });
    throw error;
  } finally {
    underWay.delete(id);
  }
}

/** Goes on with what an earlier page was taking back. */
export function resumeTakingBack(session: string): void {
  for (const { id, takingBack } of loadPendingSends(session)) {
    if (takingBack) takeBackSend(session, id, takingBack === 'unsend').catch(() => {});
  }
}
