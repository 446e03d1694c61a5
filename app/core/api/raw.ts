import * as v from 'valibot';
import { ApiError, refusal, statusOf } from '~/core/model/apiError';
import { isWebAddress } from '~/core/native/webAddress';
import { slow } from '~/core/net/call';
import { routedFetch } from '~/core/net/request';
import { requestServer } from '~/core/net/routing/route';
import { readFile } from '~/core/net/timedFetch';
import { translate } from '~/i18n/runtime';

const isFileAddress = (url: string) => url.startsWith('/') || isWebAddress(url);

/** A temporary file URL: a path on the responding server, or a web address. */
export const fileLink = v.object({ url: v.pipe(v.string(), v.check(isFileAddress)) });
/** For a file that the user has asked for, and that the server may have to fetch first. */
export const remoteFileLimitMs = 300_000;

/** Fetches a file as a blob. Without a server, it is routed by its path. */
export async function readBlob(
  path: string,
  signal?: AbortSignal,
  server?: string | null,
  limitMs?: number,
): Promise<Blob> {
  const response = await routedFetch(path, { signal, limitMs }, server);
  if (!response.ok) throw refusal(response);
  return readFile(response).catch((error) => {
    if (signal?.aborted) throw error;
    throw new ApiError(translate('settings.unclearAnswer'), 0, {}, error);
  });
}

interface FileTarget {
  server: string;
  type?: string;
  signal?: AbortSignal;
  /** How long the answer may take once the file has been sent, in ms. Some proxies pass it on only then. */
  limitMs?: number;
  onProgress?: (fraction: number) => void;
}

/** Sends the bytes of a file as they are. It does no harm if a server gets the same file twice. */
export const sendFile = (path: string, file: Blob, { type, server, ...init }: FileTarget) => {
  const headers = { 'Content-Type': type || 'application/octet-stream' };
  return routedFetch(path, { ...slow, ...init, method: 'POST', headers, body: file, repeatable: true }, server);
};

/** Fetches what can't be a web page, such as a picture. A page in its place is a proxy's, and says nothing about it. */
async function readMedia(path: string, signal?: AbortSignal, server?: string | null, limitMs?: number): Promise<Blob> {
  const media = await readBlob(path, signal, server, limitMs);
  if (media.type.startsWith('text/html')) throw new ApiError(translate('settings.unclearAnswer'), 0);
  return media;
}

export interface MediaOptions {
  /** It is a file that can be a web page. */
  mayBePage?: boolean;
  /** How long the answer may take to begin, in ms. */
  limitMs?: number;
}

/** Fetches a chat's picture, recording or file from the server that holds the chat. */
export const fetchServerMedia = (
  path: string,
  signal?: AbortSignal,
  session = '',
  { mayBePage, limitMs }: MediaOptions = {},
) => (mayBePage ? readBlob : readMedia)(path, signal, requestServer(path, { session }), limitMs);

/** Reads a picture, where there is one. */
export async function fetchImageOrNull(path: string, signal?: AbortSignal, server?: string): Promise<Blob | null> {
  const picture = await readMedia(path, signal, server).catch((error) => {
    if (statusOf(error) === 404) return null;
    throw error;
  });
  return picture?.type.startsWith('image/') ? picture : null;
}
