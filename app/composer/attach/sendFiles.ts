import { pageId } from '~/core/device/livePages';
import { dropFromBoxes, failMessages, fileArrived, offerUpload } from '~/core/files/pendingFiles';
import { ApiError, errorText } from '~/core/model/apiError';
import { pendingFile } from '~/core/model/sharedFiles';
import { boxOf } from '~/core/sessions/drafts/box';
import { translate } from '~/i18n/runtime';
import { randomUuid } from '~/lib/data/randomUuid';
import { sleep } from '~/lib/time';
import { type AttachTarget, showStatus, storeFile } from './attachTarget';

const pausesMs = [2_000, 4_000, 8_000, 16_000];

/** Stores a file. A server that gives no answer may be restarting, so it gets the file again. */
async function storePatiently(file: File, target: AttachTarget): Promise<string> {
  for (const pause of pausesMs) {
    try {
      return await storeFile(file, target);
    } catch (error) {
      if (!(error instanceof ApiError) || error.away === undefined) throw error;
    }
    await sleep(pause);
  }
  return storeFile(file, target);
}

/** A file, or one that is still being made. */
type FileToSend = File | { name: string; made: Promise<File> };

interface SendFilesOptions {
  /** The attached file whose place they take. */
  replaces?: string;
  /** The caller says how it goes. */
  quiet?: boolean;
  onStored?: (path: string) => void;
  /** Takes those out of the box that are not there yet. */
  signal?: AbortSignal;
}

/**
 * Stores files one at a time for the words in a box. A failure stops the rest: a message that has left with them gets them
 * with its Retry, and a box goes without. Resolves to why, if a box does.
 */
export async function sendFiles(
  files: FileToSend[],
  target: AttachTarget,
  { replaces, quiet, onStored, signal }: SendFilesOptions = {},
): Promise<string> {
  const { draftKey } = target;
  const total = files.length;
  const left = files.map((file) => ({ file, pending: pendingFile(pageId(), randomUuid(), file.name, replaces) }));
  const pendingLeft = () => left.map(({ pending }) => pending);

  const store = async (): Promise<string> => {
    try {
      for (let next = left[0]; next; next = left[0]) {
        const { file, pending } = next;
        const index = total - left.length + 1;
        const text =
          total > 1
            ? translate('composer.sendingOf', { index, total })
            : translate('composer.sendingFile', { name: file.name });
        if (!quiet) showStatus(pending, { text });
        const path = await storePatiently('made' in file ? await file.made : file, target);
        onStored?.(path);
        fileArrived(pending, path);
        showStatus(pending, null);
        left.shift();
      }
      return '';
    } catch (failure) {
      const error = errorText(failure);
      const count = total - left.length;
      const why = count ? translate('composer.attachFailed', { error, count }) : error;
      for (const pending of pendingLeft()) showStatus(pending, null);
      failMessages(pendingLeft(), why);
      const boxes = dropFromBoxes(pendingLeft());
      if (!quiet) for (const key of boxes) showStatus(key, { text: why, failed: true });
      return boxes.length ? why : '';
    }
  };
  let storing: Promise<string> | undefined;
  const bring = () => {
    storing ??= store().finally(() => {
      storing = undefined;
    });
    return storing;
  };
  for (const pending of pendingLeft()) offerUpload(pending, () => void bring());
  signal?.addEventListener('abort', () => dropFromBoxes(pendingLeft()));
  showStatus(draftKey, null);
  boxOf(draftKey).attach(pendingLeft());
  return bring();
}
