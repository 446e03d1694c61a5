import { blobToBase64 } from '~/core/native/files/saving';

/*
 * An object URL has the app's own origin. Opened as a page, an HTML or SVG file behind one could read the stored
 * tokens, so bytes from outside get an object URL only under a type that can't run script.
 */

const passiveTypes = [
  /^application\/pdf$/,
  /^text\/plain$/,
  /^image\/(png|jpeg|gif|webp|avif|bmp)$/,
  /^audio\/(mpeg|mp3|mp4|x-m4a|aac|ogg|opus|wav|x-wav|webm|flac)$/,
  /^video\/(mp4|webm|ogg|quicktime)$/,
];

const essenceOf = (type: string) => type.split(';', 1)[0]?.trim().toLowerCase() ?? '';

/** The type under which a browser shows such a file without running anything; none when there is no such type. */
export function passiveType(type: string): string | undefined {
  const essence = essenceOf(type);
  if (!passiveTypes.some((pattern) => pattern.test(essence))) return undefined;
  return essence === 'text/plain' ? 'text/plain;charset=utf-8' : essence;
}

/** A file under a type that a browser either shows passively or downloads. */
export const passiveBlob = (bytes: Blob, type = bytes.type) =>
  new Blob([bytes], { type: passiveType(type) ?? 'application/octet-stream' });

/**
 * The bytes for a picture or player element, in a form that is also safe under "Open in new tab". An SVG only draws
 * under its own type, so it becomes a data URL, which has no origin.
 */
export async function displaySource(bytes: Blob): Promise<Blob | string> {
  if (essenceOf(bytes.type) !== 'image/svg+xml') return passiveBlob(bytes);
  return `data:image/svg+xml;base64,${await blobToBase64(bytes)}`;
}

/** What `displaySource` returns, as a URL, which the caller revokes. */
export async function displayUrl(bytes: Blob): Promise<string> {
  const source = await displaySource(bytes);
  return typeof source === 'string' ? source : URL.createObjectURL(source);
}

const releaseAfterMs = 60_000;

/** Revokes an object URL once a new tab or a download has had time to read it. */
export const revokeLater = (url: string) => void setTimeout(() => URL.revokeObjectURL(url), releaseAfterMs);
