import { toServer } from '~/core/api/call';
import { retractMessage, unsendMessage } from '~/core/api/conversations/conversations';
import { translate } from '~/i18n/runtime';
import { unlessPageUnloads } from '~/lib/dom/unload';
import { createEvent, storeHolds } from '~/lib/store';
import { nowSeconds, sleep } from '~/lib/time';
import { echoOf, overdueAt } from './echoes';
import { fetchConversationLog } from './log';
import { readMessages } from './messageTypes';
import {
  discardSend,
  findSend,
  loadPendingSends,
  type PendingSend,
  patchSend,
  pendingSends,
  takeEchoes,
  threadsWithSends,
} from './sends';

/** How an agent took it: it may have been stopped for it. */
type TakenBack = Partial<Awaited<ReturnType<typeof retractMessage>>>;

const unsent = createEvent<{ session: string; id: string }>();

/** Calls the listener with each message of a thread that was deleted for everyone. Returns an unsubscribe function. */
export const onUnsent = (session: string, listener: (id: string) => void) =>
  unsent.on((last) => {
    if (last.session === session) listener(last.id);
  });

const firstPauseMs = 200;
const longestPauseMs = 10_000;

/** Waits until a chat with people shows a message, which is once the network has it. */
async function findEcho(send: PendingSend, session: string, at?: string): Promise<string | undefined> {
  const end = Math.max(overdueAt(send), nowSeconds() + longestPauseMs / 1_000);
  let known = send;
  for (let pause = firstPauseMs; ; pause = Math.min(2 * pause, longestPauseMs)) {
    const log = await fetchConversationLog(session, toServer(at)).catch(() => undefined);
    const messages = log ? readMessages(log.messages) : [];
    // The same words may have been sent again since, and have arrived.
    takeEchoes(session, messages);
    known = findSend(session, send.id) ?? known;
    const echo = echoOf(known, messages);
    if (echo || nowSeconds() > end) return echo;
    await sleep(pause);
  }
}

async function takeBack(begun: PendingSend, session: string, isRoom: boolean, at?: string): Promise<TakenBack> {
  const { id, text } = begun;
  patchSend(session, id, { takingBack: isRoom ? 'unsend' : 'retract' });
  try {
    // Before the server has it, there is nothing to take back there.
    await storeHolds(pendingSends(session), () => findSend(session, id)?.state !== 'sending');
    const send = findSend(session, id) ?? begun;
    if (send.state === 'failed' && !send.unanswered) {
      discardSend(session, id);
      return {};
    }
    if (!isRoom) {
      const answer = await unlessPageUnloads(retractMessage({ session, text }, at));
      patchSend(session, id, { takingBack: undefined, takenBack: true });
      return answer;
    }
    const echo = await findEcho(send, session, at);
    if (echo) {
      await unlessPageUnloads(unsendMessage({ session, id: echo }));
      unsent.emit({ session, id: echo });
    } else if (send.state !== 'failed') throw new Error(translate('thread.maybeSent'));
    discardSend(session, id);
    return {};
  } catch (error) {
    patchSend(session, id, { takingBack: undefined });
    throw error;
  }
}

/** What this page is taking back, by the ids of the sends. */
const underWay = new Map<string, Promise<TakenBack>>();

/**
 * Takes back a message that its thread may not show yet. It shows as such until it is certain not to arrive, or is deleted
 * where it has arrived. Rejects if that fails, and the message stays as it was sent.
 */
export function takeBackSend(session: string, id: string, isRoom: boolean, at?: string): Promise<TakenBack> {
  const begun = findSend(session, id);
  const running = underWay.get(id) ?? (begun ? takeBack(begun, session, isRoom, at) : Promise.resolve({}));
  underWay.set(id, running);
  void running.catch(() => {}).then(() => underWay.delete(id));
  return running;
}

/** Goes on with what an earlier page was taking back. */
export function resumeTakingBack(onFailed: (session: string, error: unknown) => void): void {
  for (const session of threadsWithSends()) {
    for (const { id, takingBack } of loadPendingSends(session)) {
      if (takingBack) takeBackSend(session, id, takingBack === 'unsend').catch((error) => onFailed(session, error));
    }
  }
}
