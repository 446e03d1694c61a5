import { useState } from 'react';
import { storeFile, useAttachStatus } from '~/composer/attach/incoming';
import { useThreadRuntime } from '~/conversation/threadRuntime';
import { transcribeUpload } from '~/core/api/speech/speech';
import { useFeature } from '~/core/net/features/featureHooks';
import { usePageServer } from '~/core/pairing/pageServer';
import { hasPhoneFile, isPhoneFileRef } from '~/core/phone/files';
import { baseName, isImagePath } from '~/core/thread/sharedFiles';
import { chipsFromPaths, FileChipList } from '~/files/chips/FileChipList';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';

export type Attachments = ReturnType<typeof useAttachments>;

/** How files get into a thread's composer: where they are stored, how that went, and what its voice clips say. */
export function useAttachments() {
  const { composer, options } = useThreadRuntime();
  const [status, setStatus] = useAttachStatus(composer.draftKey);
  /** By path: null while the clip is being transcribed, undefined when that failed. */
  const [clipWords, setClipWords] = useState<Record<string, string | null | undefined>>({});

  const server = usePageServer();
  const store = (file: File) => storeFile(file, { keep: options.keepFile, server });

  const transcribe = (path: string) => {
    const show = (words?: string | null) => setClipWords((all) => ({ ...all, [path]: words }));
    show(null);
    transcribeUpload(path, server).then(
      ({ text }) => show(text.trim()),
      () => show(),
    );
  };
  const attachClips = (paths: string[]) => {
    composer.handle.attach(paths);
    for (const path of paths) if (!isPhoneFileRef(path)) transcribe(path);
  };
  return { status, setStatus, clipWords, server, store, attachClips };
}

const LazyPhotoEditSheet = lazyPart(async () => (await import('~/composer/photo/PhotoEditSheet')).PhotoEditSheet);

/** A file picked for a chat on the phone is lost with the page, and can't be read after a reload. */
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

/** The files of the next message, what its voice clips say, and the photo editor. */
export function AttachedFiles({ attachments }: { attachments: Attachments }) {
  const { composer, options } = useThreadRuntime();
  const files = useStore(composer.files);
  const offersEdit = useFeature('photo_edit') && !options.attachBlocked;
  const [editing, setEditing] = useState<{ path: string; server: string }>();

  const serverOf = options.fileServer ?? (() => attachments.server);

  const replace = async (path: string, edited: File) => {
    const editedPath = await attachments.store(edited);
    composer.handle.detach(path);
    composer.handle.attach([editedPath]);
  };
  return (
    <>
      <FileChipList
        chips={chipsFromPaths(files).map((chip) => ({ ...chip, server: options.fileServer?.(chip.key) }))}
        className="in-composer"
        onRemove={composer.handle.detach}
        onEdit={offersEdit ? (path) => setEditing({ path, server: serverOf(path) }) : undefined}
        canEdit={isReadablePicture}
      />
      {files.map((path) => (
        <ClipWords key={path} words={attachments.clipWords[path]} />
      ))}
      {editing && (
        <LazyPhotoEditSheet
          {...editing}
          name={baseName(editing.path)}
          session={options.slashFor?.session}
          onUse={(edited) => replace(editing.path, edited)}
          onClose={() => setEditing(undefined)}
        />
      )}
    </>
  );
}
