import { currentServerBase } from '~/core/servers/serverBase';
import { toBase64 } from '~/lib/data/base64';

/** Why a file was not saved: the phone is too old, the app's shell is, or anything else. */
export class SaveError extends Error {
  constructor(
    readonly why: 'old-android' | 'update' | 'failed',
    cause?: unknown,
  ) {
    super((cause instanceof Error && cause.message) || why, { cause });
    this.name = 'SaveError';
  }
}

/** Whether a URL is resolved in the page itself, without a server. */
export const isLocalUrl = (url: string) => /^(blob|data):/.test(url);

/** Whether a URL points at the current server and has no credential of its own. */
export function needsServerAuth(url: string): boolean {
  const base = currentServerBase();
  if (!base || !url.startsWith(`${base}/`) || !URL.canParse(url)) return false;
  const { searchParams } = new URL(url);
  return !searchParams.has('access_token') && !searchParams.has('sig');
}

const extensions: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/svg+xml': 'svg',
  'video/mp4': 'mp4',
  'video/webm': 'webm',
};

/** The file name for a download, adding an extension if it has none and its type is known. */
export function downloadName(name: string, mimeType: string): string {
  if (/\.[a-z0-9]{1,5}$/i.test(name)) return name;
  const extension = extensions[mimeType.split(';', 1)[0]?.trim() ?? ''];
  return extension ? `${name || 'file'}.${extension}` : name || 'file';
}

/** A file's bytes as base64 text. */
export const blobToBase64 = async (blob: Blob) => toBase64(new Uint8Array(await blob.arrayBuffer()));
