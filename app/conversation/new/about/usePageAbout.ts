/*
 * Keeps the page that a new chat is about and uploads its screenshot when the user first asks for
 * it. Afterwards, the uploaded path is only attached to the composer or detached from it. Removing
 * the page drops an upload under way, the attachment and the router state together.
 */
import { useEffect, useRef, useState } from 'react';
import type { Composer } from '~/composer/useComposer';
import type { NewChatEntry } from '~/conversation/new/entry';
import { uploadFile } from '~/core/api/files/uploads';
import { errorText } from '~/core/net/apiError';
import { translate, useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { type PageShot, pageShotFor } from '~/shell/ask/pageShot';
import { useDropFromState } from '~/shell/nav/useDropFromState';
import type { StatusNote } from '~/shell/notices/useStatusNote';

async function uploadShot({ picture }: PageShot, server: string): Promise<string> {
  const blob = await picture;
  if (!blob) throw new Error(translate('ask.shotNone'));
  // Drops all but the digits of the ISO time and keeps twelve, which is year to minute in UTC:
  // 14:05:09 ends in 1405.
  const minute = new Date().toISOString().replace(/\D/g, '').slice(0, 12);
  const file = new File([blob], `screenshot-${minute}.jpg`, { type: blob.type || 'image/jpeg' });
  return (await uploadFile(file, server)).path;
}

/** The page that the user came from with the ask key, and its screenshot as an attachment. */
export function usePageAbout(entry: NewChatEntry, { handle, files }: Composer, server: string) {
  const t = useTranslate();
  const dropFromState = useDropFromState();
  const [context, setContext] = useState(entry.about);
  const [shot] = useState(() => pageShotFor(entry.shot));
  const [path, setPath] = useState('');
  const [note, setNote] = useState<StatusNote | null>(null);
  // Read from the composer's files, not kept here, so it also follows a file that is taken out
  // elsewhere.
  const attached = useStore(files, (paths) => paths.includes(path));
  const upload = useRef<AbortController>(null);
  useEffect(() => () => upload.current?.abort(), []);

  const attachPageShot = () => {
    // The order matters: an attached path is taken off, an uploaded one is put back without a
    // second upload, and only then is the picture sent.
    if (attached) return handle.detach(path);
    if (path) return handle.attach([path]);
    if (!shot) return;
    upload.current = new AbortController();
    const { signal } = upload.current;
    setNote({ text: t('ask.shotSending') });
    uploadShot(shot, server).then(
      (uploaded) => {
        // The signal is not given to the upload; it only makes a late result count for nothing.
        if (signal.aborted) return;
        setPath(uploaded);
        setNote(null);
        handle.attach([uploaded]);
      },
      (error) => signal.aborted || setNote({ text: errorText(error), failed: true }),
    );
  };
  /** A screenshot that is still on its way will not be attached. */
  const cancelShot = () => {
    upload.current?.abort();
    setNote(null);
  };
  const remove = () => {
    cancelShot();
    if (attached) handle.detach(path);
    setContext(undefined);
    dropFromState('about', 'shot');
  };
  // The one note that is not a failure is that of the upload under way.
  const busy = note !== null && !note.failed;
  return { context, hasShot: shot !== undefined, attached, busy, note, attachPageShot, cancelShot, remove };
}

export type PageAbout = ReturnType<typeof usePageAbout>;
