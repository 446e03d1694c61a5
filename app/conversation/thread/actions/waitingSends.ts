import { dropIncoming, incomingNames, incomingOf, moveIncoming } from '~/composer/attach/incoming';
import { shortQuote, tellLate, unsentNews } from '~/core/notices/lateNews';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import {
  addSend,
  discardSend,
  dropFailed,
  findSend,
  markFailed,
  type Outgoing,
  patchSend,
  type SendContext,
  takeUpFailed,
} from '~/core/thread/sends';
import { formatItems, translate } from '~/i18n/runtime';
import { afterVisible } from '~/lib/dom/visibility';
import type { StatusNote } from '~/shell/notices/useStatusNote';

/** As long as the note shows. */
const undoMs = 6_000;

type Post = (text: string, how: Pick<Outgoing, 'replyTo'> & Pick<SendContext, 'replaces'>) => Promise<boolean>;

/** What sends the messages whose user has left before their files were there, by the id of their send. */
const posts = new Map<string, Post>();

async function sendOnceReady(draftKey: string, id: string): Promise<void> {
  const files = incomingOf(draftKey, id);
  const arrived = await Promise.all(files.map(({ finish }) => finish()));
  const send = findSend(draftKey, id);
  // The user has given it up or taken it back.
  if (!send) return;
  if (!arrived.includes(false)) {
    const post = posts.get(id);
    posts.delete(id);
    return void post?.(send.text, { replyTo: send.replyTo, replaces: id });
  }
  const failure = files.map((file) => file.failure).find(Boolean) ?? '';
  const why = translate('common.labelled', { label: formatItems(send.waitsFor ?? []), value: failure });
  markFailed(draftKey, id, { error: why });
  tellLate(unsentNews(draftKey, send, why));
}

/** Takes a message out of its box, and sends it once the files are there that are on their way into that. */
export function sendWhenReady(draftKey: string, outgoing: Outgoing, post: Post): void {
  const { replyTo, chat } = outgoing;
  // It stays a draft while the screen doesn't know how to begin the chat.
  if (draftKey === newChatDraftKey && !chat) return;
  // No message shows the words of an edit, a branch or a new chat.
  const aside = Boolean(replyTo?.edit || replyTo?.branch || chat) || undefined;
  const id = addSend(draftKey, { ...outgoing, waitsFor: incomingNames(draftKey) }, { fromBox: true, aside });
  moveIncoming(draftKey, '', id);
  posts.set(id, post);
  void sendOnceReady(draftKey, id);
}

function isWaiting(draftKey: string, id: string): boolean {
  const names = findSend(draftKey, id)?.waitsFor;
  return names !== undefined && (names.length > 0 || incomingOf(draftKey, id).length > 0);
}

/** Whether a message that failed for want of its files can still get them. Only the page that had them can. */
export const canRetryFiles = (draftKey: string, id: string) => !isWaiting(draftKey, id) || posts.has(id);

/**
 * Tries again to get the files of a failed message, and then sends it. A page that has none of them left gives the words
 * back to their box. Returns false for a message that has all of its files.
 */
export function retryFiles(draftKey: string, id: string, post: Post): boolean {
  const send = findSend(draftKey, id);
  if (!send || !isWaiting(draftKey, id)) return false;
  if (posts.has(id)) {
    posts.set(id, post);
    boxOf(draftKey).withdraw(send.text);
    patchSend(draftKey, id, { state: 'sending', error: undefined });
    void sendOnceReady(draftKey, id);
  } else {
    takeUpFailed(draftKey, id);
    moveIncoming(draftKey, id, '');
  }
  return true;
}

/** Gives up a failed message, with its files. A line offers to bring it back. */
export function discardFailed(draftKey: string, id: string, showNote: (note: StatusNote | null) => void): void {
  const send = findSend(draftKey, id);
  const undo = dropFailed(draftKey, id);
  if (!send || send.state === 'untaken') {
    dropIncoming(draftKey, id);
    return;
  }
  const run = () => {
    undo();
    showNote(null);
  };
  const value = shortQuote(send.text) || formatItems(send.waitsFor ?? []);
  const text = translate('common.labelled', { label: translate('thread.discard'), value });
  showNote({ text, act: { label: translate('home.undo'), testId: 'discard-undo', run } });
  afterVisible(undoMs, () => findSend(draftKey, id) || dropIncoming(draftKey, id));
}

/**
 * Takes back a message that still waits for its files, of which the server knows nothing. Returns false for any other.
 * Whoever goes on writing it keeps the files.
 */
export function takeBackWaiting(draftKey: string, id: string, keepsFiles: boolean): boolean {
  if (!isWaiting(draftKey, id)) return false;
  if (keepsFiles) moveIncoming(draftKey, id, '');
  else dropIncoming(draftKey, id);
  posts.delete(id);
  discardSend(draftKey, id);
  return true;
}
