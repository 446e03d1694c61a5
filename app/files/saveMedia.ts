import { fetchUpload, fetchUploadLink } from '~/core/api/files/uploads';
import { isPhoneFileRef } from '~/core/cache/phoneFiles';
import { refusalCode } from '~/core/device/bridge';
import { passiveBlob, revokeLater } from '~/core/files/safeBytes';
import { isAbort, refusal } from '~/core/model/apiError';
import { canSaveToDevice, saveToDevice } from '~/core/native/files/saveToDevice';
import { blobToBase64, downloadName, isLocalUrl, needsServerAuth, SaveError } from '~/core/native/files/saving';
import { isHomeScreenApp, openExternal } from '~/core/native/links';
import { readFile, timedFetch } from '~/core/net/timedFetch';
import { authHeaders } from '~/core/servers/pairings';
import { translate } from '~/i18n/runtime';
import type { SavedTo } from './savedTexts';

export interface MediaSaveRequest {
  url: string;
  name: string;
  kind: 'image' | 'video' | 'file';
  /** The path of an upload: the file is then fetched from its server instead of from `url`. */
  path?: string;
  /** The server that holds `path`; the current one when absent. */
  server?: string;
  type?: string;
}

const serverPath = ({ path }: MediaSaveRequest) => (path && !isPhoneFileRef(path) ? path : undefined);
const headersFor = (url: string) => (needsServerAuth(url) ? authHeaders() : {});

/** Fetches an address, with the credential when it is the current server's and is not signed. */
export async function fetchBytes(url: string): Promise<Blob> {
  const response = await timedFetch(url, { headers: headersFor(url) });
  if (!response.ok) throw refusal(response);
  return readFile(response);
}

async function saveOnPhone(file: Parameters<typeof saveToDevice>[0]): Promise<SavedTo> {
  const where = await saveToDevice(file).catch((error) => {
    throw new SaveError(refusalCode(error) === 'old-android' ? 'old-android' : 'failed', error);
  });
  if (where === null) throw new SaveError('update');
  return where === 'pictures' ? 'pictures' : 'downloads';
}

function download(bytes: Blob, name: string): void {
  const href = URL.createObjectURL(passiveBlob(bytes));
  const link = Object.assign(document.createElement('a'), { href, download: name, rel: 'noopener', hidden: true });
  document.body.append(link);
  link.click();
  link.remove();
  revokeLater(href);
}

/** Offers a file to other apps; false where the browser can't. Safari refuses it a few seconds after the press. */
async function share(file: File): Promise<boolean> {
  const offer = { files: [file] };
  if (!navigator.canShare?.(offer)) return false;
  await navigator.share(offer).catch((error) => {
    if (!isAbort(error)) throw new SaveError('failed', new Error(translate('viewer.saveFailed')));
  });
  return true;
}

/** Saves bytes that the page holds: on the phone through its shell, else as a download. */
export async function saveBytes(bytes: Blob, { name, kind, type }: Omit<MediaSaveRequest, 'url'>): Promise<SavedTo> {
  if (canSaveToDevice()) {
    return saveOnPhone({ url: '', data: await blobToBase64(bytes), name, kind, type: type || bytes.type, headers: {} });
  }
  const fullName = downloadName(name, bytes.type || type || '');
  // A download would take the place of the app, without a way back.
  if (isHomeScreenApp() && (await share(new File([bytes], fullName, { type: type || bytes.type })))) return 'shared';
  download(bytes, fullName);
  return 'browser';
}

async function saveInBrowser(request: MediaSaveRequest): Promise<SavedTo> {
  const { url, server } = request;
  const path = serverPath(request);
  let bytes: Blob;
  try {
    bytes = await (path ? fetchUpload(path, undefined, server) : fetchBytes(url));
  } catch (error) {
    // A picture whose original can't be fetched is still in the page.
    if (path && isLocalUrl(url)) return saveInBrowser({ ...request, path: undefined });
    if (!/^https?:/i.test(url) || needsServerAuth(url) || isHomeScreenApp()) throw new SaveError('failed', error);
    // Other sites seldom let a page read their files, but the browser can still show them.
    await openExternal(url);
    return 'tab';
  }
  return saveBytes(bytes, request);
}

/** Saves a picture or a video to this device. Fails with a `SaveError`, or with the error of a request it made. */
export async function saveMedia(request: MediaSaveRequest): Promise<SavedTo> {
  if (!canSaveToDevice()) return saveInBrowser(request);
  const { name, kind, type = '', server } = request;
  const path = serverPath(request);
  const url = path ? await fetchUploadLink(path, server) : request.url;
  if (isLocalUrl(url)) return saveBytes(await fetchBytes(url), request);
  return saveOnPhone({ url, name, kind, type, headers: headersFor(url) });
}
