import { useEffect } from 'react';
import { whenPageEnds } from '~/core/device/livePages';
import { findClip } from '~/core/files/begunClips';
import { dropFromBoxes, failMessages, isNamed, pageUploads, placeArrived } from '~/core/files/pendingFiles';
import { isRefused, shareQueue, shareUploads } from '~/core/files/ShareQueue';
import { baseName, byDevice, pendingFilesIn, readPendingFile } from '~/core/model/sharedFiles';
import { boxOf, usePendingFiles } from '~/core/sessions/drafts/box';
import { findSend, type PendingSend, pendingSends } from '~/core/sessions/sends/sends';
import { formatSentence } from '~/i18n/formatSentence';
import { formatItems, translate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { sameJson } from '~/lib/data/records';
import { createStore, derivedStore, storeHolds, useStore } from '~/lib/store';
import { type AttachStatus, showStatus, statuses } from './attachTarget';
import { dropClip, resumeClip } from './clipUploads';

/** Says that files can't come any more, because the page that was uploading them has ended. */
function giveUp(pending: string[]): void {
  const why = translate('share.upload.cutOff');
  for (const file of pending) pageUploads.delete(file);
  failMessages(pending, why);
  const name = formatItems(pending.map(baseName));
  for (const key of dropFromBoxes(pending))
    showStatus(key, { text: formatSentence(translate('share.upload.failed', { name }), why), failed: true });
}

const isShared = (pending: string) => shareUploads.get().some(({ id }) => id === readPendingFile(pending).id);

/** Goes on with a file that the device keeps. Returns whether it has it. */
function bringFromDevice(pending: string): boolean {
  if (!isShared(pending)) return resumeClip(pending, () => giveUp([pending]));
  void shareQueue.send(readPendingFile(pending).id);
  return true;
}

/**
 * Sees to it that pending files arrive: what has stopped goes on, and what nobody can bring is given up. `isAwaited` tells
 * that a message can't leave without them.
 */
function bring(pending: string[], isAwaited: boolean): void {
  const others = pending.filter((file) => {
    const upload = pageUploads.get(file);
    upload?.(isAwaited);
    return !upload && !placeArrived(file) && !bringFromDevice(file);
  });
  for (const by of new Set(others.map((file) => readPendingFile(file).by))) {
    const files = others.filter((file) => readPendingFile(file).by === by);
    if (by === byDevice) giveUp(files);
    else {
      // Another page may be uploading them.
      for (const file of files) pageUploads.set(file, () => {});
      whenPageEnds(by, Date.now(), () => giveUp(files));
    }
  }
}

/** Resolves once a message that has left its box has all of its files; to undefined if one failed, or the user gave it up. */
export async function messageReady(session: string, id: string): Promise<PendingSend | undefined> {
  const waiting = () => {
    const send = findSend(session, id);
    return send?.state === 'sending' ? send : undefined;
  };
  const pending = () => pendingFilesIn(waiting()?.text ?? '');
  bring(pending(), true);
  await storeHolds(pendingSends(session), () => !pending().length);
  return waiting();
}

/** Whether a failed message can still get its files. Otherwise its words go back to the box. */
export function canRetry({ text, waitsFor }: PendingSend): boolean {
  const pending = pendingFilesIn(text);
  // An earlier version of the app has kept only their names.
  if (waitsFor?.length && !pending.length) return false;
  return pending.every((file) => pageUploads.has(file) || isShared(file) || findClip(readPendingFile(file).id));
}

/** Forgets the files that a message was waiting for, unless it is back by now. */
export function forgetFiles(text: string): void {
  for (const file of pendingFilesIn(text)) {
    if (isNamed(file)) continue;
    if (isShared(file)) shareQueue.remove(readPendingFile(file).id);
    else dropClip(file);
  }
}

/** The keys of the boxes whose words wait there for their files. */
const waitingBoxes = createStore<readonly string[]>([]);
export const useBoxWaits = (draftKey: string) => useStore(waitingBoxes, (keys) => keys.includes(draftKey));

/** What is said below a box. What somebody has told counts more than how its files come. */
const statusOf = (pending: string[], draftKey: string, all = statuses.get()): AttachStatus | null =>
  all[draftKey] ?? pending.map((file) => all[file]).find(Boolean) ?? null;

/** Why files did not reach a box. */
export function failuresOf(draftKey: string): string[] {
  const status = statusOf(pendingFilesIn(boxOf(draftKey).text()), draftKey);
  const refused = shareUploads.get().filter((upload) => upload.draftKey === draftKey && isRefused(upload));
  return [...(status?.failed ? [status.text] : []), ...refused.map(({ error }) => error)];
}

/**
 * Resolves once the words in a box have all of their files, also if the user leaves. Resolves to whether to go on: not if a
 * file failed, if the user has typed meanwhile, or if another call is waiting already.
 */
export async function boxReady(draftKey: string): Promise<boolean> {
  if (waitingBoxes.get().includes(draftKey)) return false;
  const box = boxOf(draftKey);
  const shown = () => ({ words: box.content().words.trim(), target: box.target() });
  const then = shown();
  const pending = () => pendingFilesIn(box.text());
  waitingBoxes.set((keys) => toggled(keys, draftKey, true));
  showStatus(draftKey, null);
  bring(pending(), true);
  // Words go without a shared file that was refused before.
  const failures = failuresOf(draftKey).length;
  const mayGo = () => sameJson(shown(), then) && failuresOf(draftKey).length <= failures;
  await storeHolds(derivedStore([box.textStore, statuses]), () => !mayGo() || !pending().length);
  waitingBoxes.set((keys) => toggled(keys, draftKey, false));
  return mayGo();
}

/** The status line of a box's attachments. While it shows, this page sees to it that they arrive. */
export function useAttachStatus(draftKey: string): AttachStatus | null {
  useEffect(() => {
    const box = boxOf(draftKey);
    const look = () => bring(pendingFilesIn(box.text()), false);
    look();
    const stop = box.subscribe(look);
    return () => {
      stop();
      // A failure goes with the composer that has shown it.
      if (statuses.get()[draftKey]?.failed) showStatus(draftKey, null);
    };
  }, [draftKey]);
  return statusOf(usePendingFiles(draftKey), draftKey, useStore(statuses));
}
