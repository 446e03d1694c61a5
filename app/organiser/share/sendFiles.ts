import { uploadPhoneFile } from '~/core/api/files/uploads';
import { errorText } from '~/core/model/apiError';
import { shareJob, waitingShares } from '~/core/native/files/shareIn';
import { notifyShareFailed } from '~/core/native/notify/notifications';
import { translate } from '~/i18n/runtime';
import { storeHolds } from '~/lib/store';
import { filesOf, itemsOnTheirWay, type SharedFile } from './sharedItems';

/** A file that was not uploaded. Its own row says why. */
export class FailedFile extends Error {
  constructor(
    readonly path: string,
    message: string,
  ) {
    super(message);
  }
}

/** Says on the page what is being done. */
export const say = (status: string) => shareJob.set((job) => job && { ...job, status });

/** Tells a user who has left the app that they have to look at the share page. `action` is what they pressed there. */
export const notifyFailed = (action: string, heading: string) => void notifyShareFailed('(keep)', action, heading);

/**
 * Where a server keeps a file, for as long as that waits for the others or for what comes after the upload. A later file may
 * have the same path on the phone.
 */
const arrived = new Map<string, string>();
const keyOf = (server: string, { path }: SharedFile) => `${server} ${path}`;

async function sendFile(server: string, file: SharedFile): Promise<void> {
  const removed = storeHolds(waitingShares, (all) => !filesOf(all).some(({ path }) => path === file.path));
  // The phone can't stop an upload that is stuck, but the next one needn't wait for it.
  const stored = await Promise.race([uploadPhoneFile(file, server), removed]);
  if (!stored) return;
  arrived.set(keyOf(server, file), stored.path);
  void removed.then(() => arrived.delete(keyOf(server, file)));
}

/**
 * Uploads the files that are on their way, one after another, and returns where the server keeps them. The first failure ends
 * that; the next call goes on from there.
 */
export async function sendFiles(server: string, action: string): Promise<string[]> {
  for (;;) {
    const files = filesOf(itemsOnTheirWay());
    const at = files.findIndex((file) => !arrived.has(keyOf(server, file)));
    const file = files[at];
    if (!file) return files.map((sent) => arrived.get(keyOf(server, sent)) ?? '');
    const { name, path } = file;
    const n = files.length;
    say(n === 1 ? translate('share.sendingName', { name }) : translate('share.sendingOf', { i: at + 1, n }));
    try {
      await sendFile(server, file);
    } catch (error) {
      const heading = translate('share.upload.failed', { name });
      notifyFailed(action, heading);
      throw new FailedFile(path, translate('common.labelled', { label: heading, value: errorText(error) }));
    }
  }
}
