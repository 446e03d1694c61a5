import { clearFailure, failureOf, type Incoming, incomingNames, incomingOf } from '~/composer/attach/incoming';
import { failureNews } from '~/conversation/new/send/startChat';
import { threadPath } from '~/core/links/threadLinks';
import { tellLate } from '~/core/notices/lateNews';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import {
  addSend,
  discardSend,
  findSend,
  markFailed,
  type Outgoing,
  patchSend,
  returnToBox,
  type SendContext,
} from '~/core/thread/sends';
import { translate } from '~/i18n/runtime';

type Post = (text: string, how: Pick<Outgoing, 'replyTo'> & Pick<SendContext, 'replaces'>) => Promise<boolean>;

/** Messages whose user has left before their files were there, by the id of their send. */
const waiting = new Map<string, { files: Incoming[]; post: Post }>();

async function sendOnceReady(draftKey: string, id: string): Promise<void> {
  const { files = [], post } = waiting.get(id) ?? {};
  const arrived = await Promise.all(files.map(({ finish }) => finish()));
  const send = findSend(draftKey, id);
  if (!send || !arrived.includes(false)) waiting.delete(id);
  // The user has discarded it.
  if (!send) return;
  if (!arrived.includes(false)) return void post?.(send.text, { replyTo: send.replyTo, replaces: id });
  const why = failureOf(draftKey);
  clearFailure(draftKey);
  markFailed(draftKey, id, { error: why });
  const text = translate('thread.notSentTo', { title: sessionTitle(draftKey), why });
  tellLate(
    send.chat ? failureNews(send.text, send.chat, new Error(why)) : { text, failed: true, path: threadPath(draftKey) },
  );
}

/** Takes a message out of its box, and sends it once the files are there that are on their way into that. */
export function sendWhenReady(draftKey: string, outgoing: Outgoing, post: Post): void {
  const files = incomingOf(draftKey);
  const { replyTo } = outgoing;
  // No message shows the words of an edit, a branch or a new chat.
  const aside = Boolean(replyTo?.edit || replyTo?.branch || outgoing.chat);
  const id = addSend(draftKey, { ...outgoing, waitsFor: incomingNames(draftKey) }, { fromBox: true, aside });
  for (const file of files) file.divert(id);
  waiting.set(id, { files, post });
  void sendOnceReady(draftKey, id);
}

/**
 * Tries again to get the files of a failed message, and then sends it. A page that has none of them left gives the words
 * back to their box. Returns false for a message that has all of its files.
 */
export function retryFiles(draftKey: string, id: string): boolean {
  const send = findSend(draftKey, id);
  if (!send?.waitsFor?.length) return false;
  if (waiting.has(id)) {
    patchSend(draftKey, id, { state: 'sending', error: undefined });
    void sendOnceReady(draftKey, id);
  } else {
    discardSend(draftKey, id);
    returnToBox(draftKey, send);
  }
  return true;
}
