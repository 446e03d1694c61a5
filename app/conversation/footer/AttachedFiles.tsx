import { useEffect, useEffectEvent } from 'react';
import { ShareUploadChips } from '~/composer/attach/ShareUploadChips';
import { sendFiles } from '~/composer/attach/sendFiles';
import { offerUndo } from '~/composer/attach/thrownAway';
import type { Edit } from '~/composer/photo/usePhotoEdits';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import { FileChips } from '~/conversation/parts/fileParts';
import { hasPhoneFile, isPhoneFileRef } from '~/core/cache/phoneFiles';
import { baseName, isImagePath } from '~/core/model/sharedFiles';
import { useFeature } from '~/core/net/features/featureHooks';
import { chipsFromPaths } from '~/files/chips/fileChip';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { createStore, useStore } from '~/lib/store';
import { pressedControl } from '~/shell/gestures/press';
import { pageSelector } from '~/shell/pageSelectors';
import type { Attachments } from './useAttachments';

const LazyPhotoEditSheet = lazyPart(async () => (await import('~/composer/photo/PhotoEditSheet')).PhotoEditSheet);

/** The phone may no longer have a file that was picked for one of its own chats. */
const isReadablePicture = (path: string) => isImagePath(path) && (!isPhoneFileRef(path) || hasPhoneFile(path));

function ClipWords({ words }: { words: string | null | undefined }) {
  const t = useTranslate();
  if (words === undefined) return null;
  return (
    <p className="clip-words" role="status" data-testid="clip-words">
      {words ? `“${words}”` : t(words === null ? 'composer.clip.transcribing' : 'composer.clip.silent')}
    </p>
  );
}

interface OpenPhoto {
  draftKey: string;
  path: string;
  /** The server that holds it. */
  server: string;
  begun?: Edit[];
}

/** The photo in the editor. Undo can open it again after the user has left and returned. */
const openPhoto = createStore<OpenPhoto | null>(null);

/** The editor of an attached photo. What was made there is never lost by a tap beside it. */
function PhotoEditor({ attachments: { target } }: { attachments: Attachments }) {
  const { options } = useThreadRuntime();
  const { draftKey } = target;
  const photo = useStore(openPhoto, (open) => (open?.draftKey === draftKey ? open : null));
  const close = () => openPhoto.set((open) => (open?.draftKey === draftKey ? null : open));
  const closeOnLeaving = useEffectEvent(close);
  useEffect(() => () => closeOnLeaving(), []);
  if (!photo) return null;

  const name = baseName(photo.path);
  const offerAgain = (begun: Edit[], newName: string) =>
    offerUndo({ draftKey, name: newName, undo: () => openPhoto.set({ ...photo, begun }) });
  const replace = async (edited: File, edits: Edit[]) => {
    const why = await sendFiles([edited], target, { replaces: photo.path });
    if (!why) return;
    if (openPhoto.get() === photo) throw new Error(why);
    // The line under the box says why.
    offerAgain(edits, edited.name);
  };
  return (
    <LazyPhotoEditSheet
      key={photo.path}
      {...photo}
      name={name}
      session={options.slashFor?.session}
      onUse={replace}
      onUnused={offerAgain}
      onClose={close}
    />
  );
}

/** Between seeing a key and touching it. */
const aimMs = 500;

/**
 * The line that says how files are sent has gone from below the composer, and Clear stands where Send was: a touch that comes at
 * once was meant for that.
 */
function ignoreTouchesOnClear(): void {
  const ignore = (click: PointerEvent) => {
    if (click.pointerType !== 'touch' || !pressedControl(click)?.matches(pageSelector.clearText)) return;
    click.preventDefault();
    click.stopPropagation();
  };
  window.addEventListener('click', ignore, { capture: true, signal: AbortSignal.timeout(aimMs) });
}

/** The files of the next message, also those on their way, what its voice clips say, and the photo editor. */
export function AttachedFiles({ attachments }: { attachments: Attachments }) {
  const { composer, options } = useThreadRuntime();
  const { draftKey, handle } = composer;
  const files = useStore(composer.files);
  const hasLineBelow = attachments.status !== null;
  useEffect(() => (hasLineBelow ? ignoreTouchesOnClear : undefined), [hasLineBelow]);
  const offersEdit = useFeature('photo_edit') && !options.attachBlocked;
  const serverOf = options.fileServer ?? (() => attachments.target.server);
  return (
    <>
      <FileChips
        chips={chipsFromPaths(files).map((chip) => ({ ...chip, server: options.fileServer?.(chip.key) }))}
        className="in-composer"
        onRemove={handle.detach}
        onEdit={offersEdit ? (path) => openPhoto.set({ draftKey, path, server: serverOf(path) }) : undefined}
        canEdit={isReadablePicture}
      />
      {files.map((path) => (
        <ClipWords key={path} words={attachments.clipWords[path]} />
      ))}
      <PhotoEditor attachments={attachments} />
      <ShareUploadChips draftKey={draftKey} />
    </>
  );
}
