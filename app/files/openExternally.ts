import { passiveBlob, passiveType, revokeLater } from '~/core/files/safeBytes';
import { canSaveToDevice, openFile, openFileNative } from '~/core/native/files/saveToDevice';
import { isLocalUrl, SaveError } from '~/core/native/files/saving';
import { isHomeScreenApp } from '~/core/native/links';
import { isShellFileUrl } from '~/core/native/webAddress';
import { parseUrl } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { isSafari } from '~/lib/dom/isSafari';
import type { SavedTo } from './savedTexts';
import { fetchBytes, saveBytes } from './saveMedia';

/** A tab that the press has opened for the file. */
type Tab = Window | null;

async function show(url: string, name: string, type?: string, tab?: Tab): Promise<undefined> {
  if (tab) {
    // The user may have closed it meanwhile.
    if (tab.closed) return;
    // It stays as it is if the file turns out to be a download.
    tab.document.body.textContent = '';
    // A link without a referrer, because the file may lie on anybody's site.
    Object.assign(tab.document.createElement('a'), { href: url, rel: 'noreferrer' }).click();
    return;
  }
  if (isSafari() && !canSaveToDevice()) throw new Error(translate('thread.fileOpenFailed'));
  await openFile(url, name, type);
}

function showBytes(bytes: Blob, name: string, type: string, tab?: Tab): Promise<undefined> {
  const url = URL.createObjectURL(passiveBlob(bytes, type));
  revokeLater(url);
  return show(url, name, type, tab);
}

/** Opens bytes from outside in a new tab when they can't run script, and saves them otherwise. Returns where to. */
export async function openBytes(bytes: Blob, name: string, type?: string, tab?: Tab): Promise<SavedTo | undefined> {
  const claimed = type || bytes.type;
  const isOnPhone = canSaveToDevice();
  if (!isOnPhone && !isHomeScreenApp() && passiveType(claimed)) return showBytes(bytes, name, claimed, tab);
  // The browser asks about a download in the app's own tab.
  tab?.close();
  // The phone's other apps can't read an object URL, so it is saved. But some phones save only pictures and videos.
  return saveBytes(bytes, { name, kind: 'file', type }).catch((refusal) => {
    if (!isOnPhone || (refusal instanceof SaveError && refusal.why === 'update')) throw refusal;
    return showBytes(bytes, name, claimed).catch(() => {
      throw refusal;
    });
  });
}

/**
 * The one way to open a file from a message or a server. A web link goes to the phone's own apps or to a new tab;
 * a file in the page or on the phone never becomes a page of the app's origin. Returns where the file was saved when
 * it could not be opened, and fails with the phone's reason. An address from outside must have passed `isWebAddress`.
 */
export async function openExternally(
  url: string,
  name: string,
  type?: string,
  tab?: Tab,
): Promise<SavedTo | undefined> {
  const isLocal = isLocalUrl(url);
  // The user's server may serve the app, too.
  const isOfApp = !isLocal && (isShellFileUrl(url) || parseUrl(url)?.origin === location.origin);
  if (isOfApp && (await openFileNative(url, name, type))) return undefined;
  if (!isOfApp && !isLocal && !/^https?:\/\//i.test(url)) throw new Error(translate('thread.fileOpenFailed'));
  if (isOfApp || isLocal || isHomeScreenApp()) return openBytes(await fetchBytes(url), name, type, tab);
  return show(url, name, type, tab);
}

export const openFetched = (file: Blob | string, ...rest: [name: string, type?: string, tab?: Tab]) =>
  typeof file === 'string' ? openExternally(file, ...rest) : openBytes(file, ...rest);
