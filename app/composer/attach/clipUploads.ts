import { clipFile, findClip, forgetClip, takeOverClip } from '~/core/files/begunClips';
import { dropFromBoxes, failMessages, fileArrived, offerUpload, pageUploads } from '~/core/files/pendingFiles';
import { errorText } from '~/core/model/apiError';
import { readPendingFile } from '~/core/model/sharedFiles';
import { boxOf } from '~/core/sessions/drafts/box';
import { translate } from '~/i18n/runtime';
import { createEvent, createStore } from '~/lib/store';
import { type AttachTarget, showStatus, storeFile } from './attachTarget';
import { offerUndo } from './thrownAway';

/** A clip whose recording is over. */
export interface Clip {
  pending: string;
  file: File;
  target: AttachTarget;
  /** Its length. */
  seconds: number;
  /** What has ended the recording, if the user didn't. */
  why?: string;
}

/**
 * Clips that are not stored yet, by their pending paths. They outlive their composer, which offers those again that could
 * not be stored.
 */
export const endedClips = createStore<Readonly<Record<string, (Clip & { isSaving: boolean }) | undefined>>>({});

/** Tells the paths of clips that were stored. */
export const clipStored = createEvent<string>();

const setEnded = (pending: string, clip?: Clip, isSaving = false) =>
  endedClips.set((all) => ({ ...all, [pending]: clip && { ...clip, isSaving } }));

/** Stores a clip for the words that name it. */
export async function saveClip(clip: Clip): Promise<void> {
  const { pending, file, target, why } = clip;
  offerUpload(pending, () => {});
  setEnded(pending, clip, true);
  showStatus(pending, { text: translate('composer.clip.saving') });
  try {
    const path = await storeFile(file, target);
    setEnded(pending);
    showStatus(pending, null);
    forgetClip(readPendingFile(pending).id);
    const [box] = fileArrived(pending, path);
    if (box && why) showStatus(box, { text: why });
    clipStored.emit(path);
  } catch (error) {
    const text = errorText(error);
    // The composer offers it once more. A message does so itself.
    offerUpload(pending, (isAwaited) => isAwaited && void saveClip(clip));
    setEnded(pending, clip);
    showStatus(pending, { text, failed: true });
    failMessages([pending], text);
  }
}

/** Takes a clip out of its words, and deletes what the device keeps of it. */
export function dropClip(pending: string): void {
  pageUploads.delete(pending);
  setEnded(pending);
  showStatus(pending, null);
  dropFromBoxes([pending]);
  forgetClip(readPendingFile(pending).id);
}

/** Throws a clip away. For a while, the user can bring it back. */
export function throwAway(clip: Clip): void {
  const { pending, target } = clip;
  const { draftKey } = target;
  dropClip(pending);
  const undo = () => {
    void saveClip({ ...clip, why: undefined });
    boxOf(draftKey).attach([pending]);
  };
  offerUndo({ draftKey, name: translate('thread.media.voice'), undo });
}

/** Goes on with a clip that an earlier page has left. Returns whether the device has it. */
export function resumeClip(pending: string, giveUp: () => void): boolean {
  const clip = findClip(readPendingFile(pending).id);
  if (!clip) return false;
  const { draftKey, server, type, at, ended } = clip;
  offerUpload(pending, () => {});
  takeOverClip(clip, (parts) => {
    if (!parts.length) return giveUp();
    const why = ended ? undefined : translate('composer.clip.left');
    // Each part but the last is a second long.
    const seconds = parts.length;
    void saveClip({ pending, file: clipFile(parts, type, at), target: { draftKey, server }, seconds, why });
  });
  return true;
}
