import { passiveBlob, passiveType, revokeLater } from '~/core/files/safeBytes';
import { canSaveToDevice, openFile, openFileNative } from '~/core/native/files/saveToDevice';
import { isLocalUrl, SaveError } from '~/core/native/files/saving';
import { isShellFileUrl } from '~/core/native/webAddress';
import { parseUrl } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { loadWithTexts } from '~/lib/async/lazyPart';
import type { SavedTo } from './savedTexts';

/** Most files are opened by a link, so a conversation does not carry this code. */
const loadSaving = () => loadWithTexts(() => import('./saveMedia'));

async function openAsUrl(bytes: Blob, name: string, type: string): Promise<undefined> {
  const url = URL.createObjectURL(passiveBlob(bytes, type));
  revokeLater(url);
  await openFile(url, name, type);
}

/** Opens bytes from outside in a new tab when they can't run script, and saves them otherwise. Returns where to. */
export async function openBytes(bytes: Blob, name: string, type?: string): Promise<SavedTo | undefined> {
  const claimed = type || bytes.type;
  if (!canSaveToDevice() && passiveType(claimed)) return openAsUrl(bytes, name, claimed);
  const { saveBytes } = await loadSaving();
  // The phone's other apps can't read an object URL, so it is saved. But some phones save only pictures and videos.
  return saveBytes(bytes, { name, kind: 'file', type }).catch((refusal) => {
    if (refusal instanceof SaveError && refusal.why === 'update') throw refusal;
    return openAsUrl(bytes, name, claimed).catch(() => {
      throw refusal;
    });
  });
}

/**
 * The one way to open a file from a message or a server. A web link goes to the phone's own apps or to a new tab;
 * a file in the page or on the phone never becomes a page of the app's origin. Returns where the file was saved when
 * it could not be opened, and fails with the phone's reason. An address from outside must have passed `isWebAddress`.
 */
export async function openExternally(url: string, name: string, type?: string): Promise<SavedTo | undefined> {
  const isLocal = isLocalUrl(url);
  // The user's server may serve the app, too.
  const isOfApp = !isLocal && (isShellFileUrl(url) || parseUrl(url)?.origin === location.origin);
  if (isOfApp && (await openFileNative(url, name, type))) return undefined;
  if (isOfApp || isLocal) {
    const { fetchBytes } = await loadSaving();
    return openBytes(await fetchBytes(url), name, type);
  }
  if (!/^https?:\/\//i.test(url)) throw new Error(translate('thread.fileOpenFailed'));
  await openFile(url, name, type);
  return undefined;
}
