import * as v from 'valibot';
import { deletePicked, readPicked, storePicked } from '~/core/cache/fileDb';
import { safeFileName } from '~/core/model/sharedFiles';
import { blobToBase64 } from '~/core/native/files/saving';
import { sharedFileSrc } from '~/core/native/files/shareIn';
import { text, validEntries, validItems } from '~/lib/data/fields';
import { randomUuid } from '~/lib/data/randomUuid';
import { own } from '~/lib/data/records';
import { storedStore } from '~/lib/store';

export const phoneFilePrefix = 'phone-file:';

/** The files that were picked here for the phone's own chats, which go to no server. */
const picked = new Map<string, File>();

/** When they were picked, by reference. The device's database has them until they are sent: a phone may end the page. */
export const pickedFiles = storedStore('mivora.phone.pickedFiles', validEntries(v.number()), {});

const fileOnDevice = v.object({ reference: v.string(), path: v.string(), mime: text });

/**
 * The files on the phone that the user has attached and not sent yet, once for each time. Only these are sent or shown:
 * a message's text may come from anyone, and could name any file.
 */
export const onDevice = storedStore('mivora.phone.attachedFiles', validItems(fileOnDevice), []);

const findOnDevice = (reference: string) => onDevice.get().find((file) => file.reference === reference);

/** Whether the path of an attached file names one that the phone holds. */
export const isPhoneFileRef = (path: string) => path.startsWith(phoneFilePrefix);

/** Whether an attached file can still be read. */
export const hasPhoneFile = (path: string) =>
  picked.has(path) || Object.hasOwn(pickedFiles.get(), path) || findOnDevice(path) !== undefined;

const findPicked = async (path: string) => picked.get(path) ?? (await readPicked(path));

const forgetStored = (path: string) => pickedFiles.set(({ [path]: _, ...others }) => others);

/** Keeps a picked file, and returns the path that messages use for it. */
export async function phoneFileRefOfFile(file: File): Promise<string> {
  const path = `${phoneFilePrefix}m${randomUuid().replaceAll('-', '')}/${safeFileName(file.name)}`;
  picked.set(path, file);
  pickedFiles.set((all) => ({ ...all, [path]: Date.now() }));
  if (!(await storePicked(path, file))) forgetStored(path);
  return path;
}

/** The path that messages use for a file already stored on the phone. */
export function phoneFileRefOfPath({ path, mime = '', name }: { path: string; mime?: string; name: string }): string {
  const reference = `${phoneFilePrefix}p${encodeURIComponent(JSON.stringify({ path, mime }))}/${safeFileName(name)}`;
  onDevice.set((files) => [...files, { reference, path, mime }]);
  return reference;
}

/** The file has been sent, or nobody needs it. Another message may still wait with the same one. */
export function forgetPhoneFile(path: string): void {
  picked.delete(path);
  if (Object.hasOwn(pickedFiles.get(), path)) {
    forgetStored(path);
    void deletePicked(path);
  }
  onDevice.set((files) => {
    const sent = files.find(({ reference }) => reference === path);
    return sent ? files.filter((file) => file !== sent) : files;
  });
}

const mimeTypes: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  heic: 'image/heic',
  mp4: 'video/mp4',
  webm: 'video/webm',
  mov: 'video/quicktime',
  m4a: 'audio/mp4',
  ogg: 'audio/ogg',
  mp3: 'audio/mpeg',
  pdf: 'application/pdf',
};

const typeByName = (name: string) =>
  own(mimeTypes, /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? '') ?? 'application/octet-stream';

/** A file for the companion: its path, or its bytes in base64. */
type PhoneFileContent = ({ path: string } | { data: string }) & { mime: string; name: string };

const nameOf = (reference: string) => reference.slice(reference.indexOf('/') + 1);

/** Reads an attached file; null if it is gone. */
export async function readPhoneFile(reference: string): Promise<File | null> {
  const stored = findOnDevice(reference);
  if (!stored) return (await findPicked(reference)) ?? null;
  const name = nameOf(reference);
  const response = await fetch(sharedFileSrc(stored.path));
  return response.ok ? new File([await response.blob()], name, { type: stored.mime || typeByName(name) }) : null;
}

/** Resolves a path to its file; null if the phone no longer has it. */
export async function resolvePhoneFile(reference: string): Promise<PhoneFileContent | null> {
  const name = nameOf(reference);
  const stored = findOnDevice(reference);
  if (stored) return { path: stored.path, mime: stored.mime || typeByName(name), name };
  const file = await findPicked(reference);
  return file ? { data: await blobToBase64(file), mime: file.type || typeByName(name), name } : null;
}
