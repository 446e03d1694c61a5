import { deleteUnlisted } from '~/core/cache/fileDb';
import { forgetPhoneFile, onDevice, pickedFiles } from '~/core/cache/phoneFiles';
import { clearSharedFiles, waitingShares } from '~/core/native/files/shareIn';
import { draftKeys, readDraft, waitingStore } from '~/core/sessions/drafts/drafts';
import { loadPendingSends, threadsWithSends } from '~/core/sessions/sends/sends';
import { derivedStore } from '~/lib/store';
import { findClip, returnClips } from './begunClips';
import { shareQueue, shareUploads } from './ShareQueue';

/** Returns a test for files that a draft or a message names, and that no chat of the phone has yet. */
function readUnsent(): (reference: string) => boolean {
  const written = JSON.stringify([
    draftKeys().map((key) => [readDraft(key), waitingStore(key).get()]),
    threadsWithSends().map(loadPendingSends),
  ]);
  return (reference) => written.includes(JSON.stringify(reference).slice(1, -1));
}

function isAnyUnsent(): boolean {
  const files = onDevice.get();
  if (!files.length) return false;
  const isUnsent = readUnsent();
  return files.some(({ reference }) => isUnsent(reference));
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

/** A file that was picked in another window may still be on its way into a box there. */
const pickedLastsMs = 60 * 60_000;

/** Forgets the picked files that were taken out of their box before this page began. */
function forgetRemoved(): void {
  const picked = Object.entries(pickedFiles.get()).filter(([, at]) => at < Date.now() - pickedLastsMs);
  const isUnsent = picked.length ? readUnsent() : () => true;
  for (const [reference] of picked) if (!isUnsent(reference)) forgetPhoneFile(reference);
  void deleteUnlisted((id) => Object.hasOwn(pickedFiles.get(), id) || findClip(id) !== undefined);
}

/** Goes on with the files that an earlier page has left. Call it once, from the app's main window. */
export function startSharing(): void {
  clearUnneeded();
  returnClips();
  forgetRemoved();
  shareQueue.resume();
}
