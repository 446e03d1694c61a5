import { errorText } from '~/core/net/apiError';
import { translate } from '~/i18n/runtime';
import { type AttachTarget, storeFile } from './attachTarget';
import { noteUpload } from './cutOffUploads';
import { addIncoming } from './incoming';

/** Resolves to whether all files were stored. */
async function storeFiles(files: File[], target: AttachTarget): Promise<boolean> {
  const total = files.length;
  const paths: string[] = [];
  const notes = files.map(({ name }) => noteUpload(target.draftKey, name));
  try {
    for (const [at, file] of files.entries()) {
      const text =
        total > 1
          ? translate('composer.sendingOf', { index: paths.length + 1, total })
          : translate('composer.sendingFile', { name: file.name });
      target.onStatus({ text });
      paths.push(await storeFile(file, target));
      notes[at]?.();
    }
    target.onStatus(null);
  } catch (failure) {
    const error = errorText(failure);
    const text = paths.length ? translate('composer.attachFailed', { error, count: paths.length }) : error;
    target.onStatus({ text, failed: true });
  }
  for (const end of notes) end();
  if (paths.length) target.onFiles(paths);
  return paths.length === total;
}

/** Stores files one at a time. A failure stops the rest; the files stored before it are still handed over. */
export async function sendFiles(files: File[], target: AttachTarget): Promise<void> {
  if (!files.length) return;
  const sending = storeFiles(files, target);
  const done = addIncoming(target.draftKey, () => sending);
  await sending;
  done();
}
