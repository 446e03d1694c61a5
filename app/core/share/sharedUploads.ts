import { uploadPhoneFile } from '~/core/api/files/uploads';
import { clearSharedFiles, sharedFileSrc } from '~/core/native/files/shareIn';
import { notifyShareFailed } from '~/core/native/notify/notifications';
import { threadServer } from '~/core/net/routing/threadServers';
import { phoneFileRefOfFile } from '~/core/phone/files';
import { isPhoneSession } from '~/core/sessions/ids';
import { addToDraft } from '~/core/thread/sends';
import { joinSharedFiles } from '~/core/thread/sharedFiles';
import { translate } from '~/i18n/runtime';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';
import { heldShares } from './heldShares';
import { ShareQueue, type ShareUpload, shareUpload } from './ShareQueue';

/** The shared files that are on their way to a draft, or have failed. */
export const shareUploads = storedStore<ShareUpload[]>('mivora.share.uploads', validItems(shareUpload), []);

let openShares = 0;

/** Keeps the phone's copies of the shared files while the user decides where they go. Returns a function that ends that. */
export function keepSharedFiles(): () => void {
  openShares += 1;
  return () => {
    openShares -= 1;
  };
}

/** A chat that the phone bridges has no server; it takes the file itself. */
async function keepOnPhone({ path, name, mime }: ShareUpload['file']): Promise<string> {
  const response = await fetch(sharedFileSrc(path));
  if (!response.ok) throw new Error(translate('share.unreadable', { count: 1 }));
  return phoneFileRefOfFile(new File([await response.blob()], name, { type: mime }));
}

export const shareQueue = new ShareQueue({
  uploads: shareUploads,
  upload: async ({ draftKey, file }) =>
    isPhoneSession(draftKey) ? keepOnPhone(file) : (await uploadPhoneFile(file, threadServer(draftKey))).path,
  attach: (draftKey, path) => addToDraft(draftKey, joinSharedFiles('', [path])),
  onFailed: ({ draftKey, title, file }) =>
    void notifyShareFailed(draftKey, title, translate('share.upload.failed', { name: file.name })),
  onEmpty() {
    if (!openShares && !heldShares.get().length) clearSharedFiles();
  },
});
