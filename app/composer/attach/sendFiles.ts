import { ApiError, errorText } from '~/core/net/apiError';
import { translate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { type AttachTarget, addIncoming, noteUpload, storeFile } from './incoming';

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

/**
 * Stores files one at a time, in place of the attached file `replaces` if there is one. A failure stops the rest; the files
 * stored before it are still handed over. Whoever waits for them can try the others again. Resolves to why the box doesn't
 * have them all, if so: a message that has left it says that itself.
 */
export async function sendFiles(files: File[], target: AttachTarget, replaces?: string): Promise<string> {
  const total = files.length;
  const notes = files.map(({ name }) => noteUpload(target.draftKey, name));
  let stored = 0;
  let why = '';
  const store = async (): Promise<boolean> => {
    const paths: string[] = [];
    why = '';
    try {
      for (const file of files.slice(stored)) {
        const text =
          total > 1
            ? translate('composer.sendingOf', { index: stored + 1, total })
            : translate('composer.sendingFile', { name: file.name });
        incoming.tell({ text }, target.onStatus);
        paths.push(await storePatiently(file, target));
        notes[stored]?.();
        stored += 1;
      }
      incoming.tell(null, target.onStatus);
    } catch (failure) {
      const error = errorText(failure);
      why = stored ? translate('composer.attachFailed', { error, count: stored }) : error;
      incoming.tell({ text: why, failed: true }, target.onStatus);
    }
    if (paths.length && replaces) incoming.replace(replaces, paths);
    else if (paths.length) incoming.deliver(paths, target.onFiles);
    if (stored < total && incoming.sentIn()) return false;
    incoming.done();
    for (const end of notes) end();
    return stored === total;
  };
  let storing: Promise<boolean> | undefined;
  const finish = () => {
    storing ??= store().finally(() => {
      storing = undefined;
    });
    return storing;
  };
  const incoming = addIncoming(target.draftKey, finish, replaces);
  await finish();
  return incoming.sentIn() ? '' : why;
}
