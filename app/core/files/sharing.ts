import { clearSharedFiles, waitingShares } from '~/core/native/files/shareIn';
import { onDevice } from '~/core/phone/files';
import { besideStore, draftKeys, readDraft } from '~/core/sessions/drafts/drafts';
import { loadPendingSends, threadsWithSends } from '~/core/thread/sends';
import { derivedStore } from '~/lib/store';
import { shareQueue, shareUploads } from './ShareQueue';

/** Whether a draft or a message names a file that no chat of the phone has yet. */
function isAnyUnsent(): boolean {
  const files = onDevice.get();
  if (!files.length) return false;
  const written = JSON.stringify([
    draftKeys().map((key) => [readDraft(key), besideStore(key).get()]),
    threadsWithSends().map(loadPendingSends),
  ]);
  return files.some(({ reference }) => written.includes(JSON.stringify(reference).slice(1, -1)));
}

const isAnyNeeded = derivedStore(
  [waitingShares, shareUploads, onDevice],
  () => waitingShares.get().length > 0 || shareUploads.get().length > 0 || isAnyUnsent(),
);

/** Lets the phone forget the shared files when the last of them was sent or given up: it can only forget all at once. */
function clearUnneeded(): void {
  // What was taken out of a box is noticed at the next start: until then, Undo may bring it back.
  let before = isAnyNeeded.get() || onDevice.get().length > 0;
  const check = () => {
    const now = isAnyNeeded.get();
    const isOver = before && !now;
    before = now;
    if (!isOver) return;
    onDevice.set([]);
    clearSharedFiles();
  };
  isAnyNeeded.subscribe(check);
  check();
}

/** Goes on with the shared files that an earlier page has left. Call it once, from the app's main window. */
export function startSharing(): void {
  clearUnneeded();
  shareQueue.resume();
}
