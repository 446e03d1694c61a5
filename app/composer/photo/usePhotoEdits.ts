import { useEffect, useRef, useState } from 'react';
import { editPhoto } from '~/core/api/files/photoEdit';
import { displaySource } from '~/core/files/safeBytes';
import { ApiError, errorText } from '~/core/model/apiError';
import { type TextKey, translate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { own } from '~/lib/data/records';

const extensions = { 'image/jpeg': 'jpg', 'image/webp': 'webp' };

/** The file name of an edited picture: "beach.jpg" becomes "beach-edited.png", and stays so after further edits. */
export function editedName(name: string, type: string): string {
  const base = name.replace(/\.[^./]*$/, '').replace(/-edited$/, '') || 'photo';
  return `${base}-edited.${own(extensions, type) ?? 'png'}`;
}

const failureTexts: Record<string, TextKey> = {
  refused: 'photoEdit.refused',
  busy: 'photoEdit.busy',
  limit: 'photoEdit.limit',
  too_big: 'photoEdit.tooBig',
  no_model: 'photoEdit.noModel',
};

/** The message for a failed edit, by the reason that the server gave. */
function editFailureText(error: unknown): string {
  const reason = error instanceof ApiError ? String(error.payload.why) : '';
  return translate(own(failureTexts, reason) ?? 'photoEdit.failed', { why: errorText(error) });
}

/** A picture's bytes as they are, and in the form that is safe to display. */
export interface Photo {
  bytes: Blob;
  source: Blob | string;
}

export const toPhoto = async (bytes: Blob): Promise<Photo> => ({ bytes, source: await displaySource(bytes) });

type How = Parameters<typeof editPhoto>[1];

export interface Edit {
  how: How;
  before: Photo;
  after: Photo;
}

/** Who edits: a server, for one of its threads if there is one. */
interface Editor {
  server: string;
  session?: string;
}

async function requestEdit(before: Photo, how: How, editor: Editor, signal: AbortSignal): Promise<Edit> {
  try {
    const { server, session } = editor;
    const after = await toPhoto(await editPhoto(before.bytes, how, server, session, signal));
    signal.throwIfAborted();
    return { how, before, after };
  } catch (error) {
    // `useAction` shows no error for an abort.
    throw signal.aborted ? signal.reason : new Error(editFailureText(error));
  }
}

/**
 * The chain of edits made to a picture, each on the result of the one before. It goes on with those that were `begun`.
 * Unmounting aborts a running edit.
 */
export function usePhotoEdits(original: Photo | undefined, editor: Editor, begun: Edit[] = []) {
  const [edits, setEdits] = useState(begun);
  const action = useAction();
  const request = useRef<AbortController>(null);
  useEffect(() => () => request.current?.abort(), []);

  const last = edits.at(-1);
  const editAfter = (earlier: Edit[], how: How, before: Photo) =>
    action.run('edit', async () => {
      request.current = new AbortController();
      setEdits([...earlier, await requestEdit(before, how, editor, request.current.signal)]);
    });

  return {
    all: edits,
    count: edits.length,
    result: last?.after,
    editing: action.running === 'edit',
    using: action.running === 'use',
    error: action.error?.message,
    /** Resolves to whether the edit was made. */
    edit: async (how: How) => original !== undefined && editAfter(edits, how, last?.after ?? original),
    tryAgain: () => last && editAfter(edits.slice(0, -1), last.how, last.before),
    backToOriginal() {
      setEdits([]);
      action.setNote();
    },
    cancel: () => request.current?.abort(),
    /** Hands the last result over as a file. Resolves to whether that succeeded. */
    async handOver(name: string, take: (file: File) => Promise<unknown>) {
      if (!last) return false;
      const { bytes } = last.after;
      const file = new File([bytes], editedName(name, bytes.type), { type: bytes.type || 'image/png' });
      return action.run('use', () => take(file));
    },
  };
}
