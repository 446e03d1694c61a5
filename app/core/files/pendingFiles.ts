import { tellLate, unsentNews } from '~/core/notices/lateNews';
import { boxOf } from '~/core/sessions/drafts/box';
import { draftKeys, readDraft, waitingStore } from '~/core/sessions/drafts/drafts';
import { loadPendingSends, markFailed, patchSend, threadsWithSends } from '~/core/thread/sends';
import { replaceFile, splitSharedFiles } from '~/core/thread/sharedFiles';
import { formatItems, translate } from '~/i18n/runtime';

/**
 * How this page brings files, by their pending paths. Calling one again while it runs changes nothing. `isAwaited` tells
 * that a message can't leave without the file, so a recording ends.
 */
export const pageUploads = new Map<string, (isAwaited: boolean) => void>();

interface StoredFile {
  path: string;
  /** The attached file whose place it takes, such as a photo before its edit. */
  replaces?: string;
}

/** Files that have arrived. Words that were held aside then, as for an Undo, may still name them as pending. */
const arrived = new Map<string, StoredFile>();

/** Whether a message that has left its box names a file. */
export const isSentAlong = (pending: string) =>
  threadsWithSends().some((session) => loadPendingSends(session).some(({ text }) => text.includes(pending)));

/** Whether any words name a file, in a box or after they have left it. */
export const isNamed = (pending: string) =>
  isSentAlong(pending) ||
  draftKeys().some((key) => [readDraft(key), ...waitingStore(key).get()].some(({ text }) => text.includes(pending)));

/** Changes all words in boxes that name a pending file. Returns the keys of those boxes. */
const rewriteBoxes = (pending: string, next: (text: string) => string) =>
  draftKeys().filter((key) => boxOf(key).rewrite(pending, next));

/**
 * Call it once a file is stored. Its path takes the place of the pending one wherever that is by now, and else nowhere.
 * Returns the keys of the boxes that have it.
 */
export function fileArrived(pending: string, file: StoredFile): string[] {
  const { path, replaces } = file;
  pageUploads.delete(pending);
  arrived.set(pending, file);
  const next = (text: string) => {
    const isThere = replaces !== undefined && splitSharedFiles(text).files.includes(replaces);
    return isThere ? replaceFile(replaceFile(text, pending, []), replaces, [path]) : replaceFile(text, pending, [path]);
  };
  for (const session of threadsWithSends()) {
    for (const { id, text } of loadPendingSends(session))
      if (text.includes(pending)) patchSend(session, id, { text: next(text) });
  }
  return rewriteBoxes(pending, next);
}

/** Puts a file in its place that has arrived before. Returns whether it has. */
export function placeArrived(pending: string): boolean {
  const file = arrived.get(pending);
  if (file) fileArrived(pending, file);
  return file !== undefined;
}

/** Takes files that don't come out of the boxes. Returns the keys of those that had any. */
export const dropFromBoxes = (pending: string[]): string[] => [
  ...new Set(pending.flatMap((file) => rewriteBoxes(file, (text) => replaceFile(text, file, [])))),
];

/** Call it when files could not be stored. The messages that wait for them fail, and get them with Retry. */
export function failMessages(pending: string[], why: string): void {
  for (const session of threadsWithSends()) {
    for (const send of loadPendingSends(session)) {
      const { id, text, state, waitsFor = [] } = send;
      if (state !== 'sending' || !waitsFor.length || !pending.some((file) => text.includes(file))) continue;
      const error = translate('common.labelled', { label: formatItems(waitsFor), value: why });
      markFailed(session, id, { error });
      tellLate(unsentNews(session, send, error));
    }
  }
}
