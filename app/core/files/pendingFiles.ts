import { replaceFile, shownFiles } from '~/core/model/sharedFiles';
import { unsentNews } from '~/core/notices/lateNews';
import { tellLate } from '~/core/notices/newsList';
import { boxOf } from '~/core/sessions/drafts/box';
import { draftKeysWith } from '~/core/sessions/drafts/drafts';
import { loadPendingSends, markFailed, patchSend, threadsWithSends } from '~/core/sessions/sends/sends';
import { formatItems, translate } from '~/i18n/runtime';

/** Brings a file. `isAwaited` tells that a message can't leave without it, so a recording ends. */
type Upload = (isAwaited: boolean) => void;

/** How this page brings files, by their pending paths. */
export const pageUploads = new Map<string, Upload>();

/** Says how this page brings a file. Calling that again while it runs must change nothing. */
export const offerUpload = (pending: string, upload: Upload) => void pageUploads.set(pending, upload);

/** The paths of files that have arrived. Words that were held aside then, as for an Undo, may still name them as pending. */
const arrived = new Map<string, string>();

/** Whether a message that has left its box names a file. */
export const isSentAlong = (pending: string) =>
  threadsWithSends().some((session) => loadPendingSends(session).some(({ text }) => text.includes(pending)));

/** Whether any words name a file, in a box or after they have left it. */
export const isNamed = (pending: string) => isSentAlong(pending) || draftKeysWith(pending).length > 0;

/** Changes all words in boxes that name a pending file. Returns the keys of those boxes. */
const rewriteBoxes = (pending: string, next: (text: string) => string) =>
  draftKeysWith(pending).filter((key) => boxOf(key).rewrite(pending, next));

/**
 * Call it once a file is stored. Its path takes the place of the pending one wherever that is by now, and else nowhere.
 * Returns the keys of the boxes that have it.
 */
export function fileArrived(pending: string, path: string): string[] {
  pageUploads.delete(pending);
  arrived.set(pending, path);
  const next = (text: string) => replaceFile(text, pending, [path]);
  for (const session of threadsWithSends()) {
    for (const { id, text } of loadPendingSends(session))
      if (text.includes(pending)) patchSend(session, id, { text: next(text) });
  }
  return rewriteBoxes(pending, next);
}

/** Puts a file in its place that has arrived before. Returns whether it has. */
export function placeArrived(pending: string): boolean {
  const path = arrived.get(pending);
  if (path) fileArrived(pending, path);
  return path !== undefined;
}

/** Takes files that don't come out of the boxes, which keep what they had before. Returns the keys of those boxes. */
export const dropFromBoxes = (pending: string[]): string[] => [
  ...new Set(pending.flatMap((file) => rewriteBoxes(file, (text) => replaceFile(text, file, shownFiles(file))))),
];

/** Call it when files could not be stored. The messages that wait for them fail, and get them with Retry. */
export function failMessages(pending: string[], why: string): void {
  for (const session of threadsWithSends()) {
    for (const send of loadPendingSends(session)) {
      const { id, text, state, waitsFor = [] } = send;
      if (state !== 'sending' || !waitsFor.length || !pending.some((file) => text.includes(file))) continue;
      // A file that can't be read is named there already.
      const isNamedThere = waitsFor.some((name) => why.startsWith(name));
      const error = isNamedThere ? why : translate('common.labelled', { label: formatItems(waitsFor), value: why });
      markFailed(session, id, { error });
      tellLate(unsentNews(session, send, error));
    }
  }
}
