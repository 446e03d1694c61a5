import { mergeUnique } from '~/lib/data/lists';
import { withoutEnd } from '~/lib/text';

const mark = 'Shared file: ';

/** Servers name a file by its path, a phone by a scheme of its own. Other words after the mark are just words. */
const isPath = /^(?:[~/]|[a-z][a-z\d-]*:|\S+\/\S+$)/i;

/** Without empty lines at both ends. A blank after the last word stays: the user may be about to type the next one. */
export const trimLines = (text: string) => (text.trim() ? text.replace(/^\s*\n|\n\s*$/g, '') : '');

/** Puts the paths of attached files under a message's words, a line each. */
export function joinSharedFiles(text: string, files: string[]): string {
  if (!files.length) return text;
  return [trimLines(text), files.map((path) => mark + path).join('\n')].filter(Boolean).join('\n\n');
}

/** Takes a message apart into its words and the paths of its files. Lines of files not `wanted` stay in the words. */
export function splitSharedFiles(
  text: string,
  wanted: (path: string) => boolean = () => true,
): { words: string; files: string[] } {
  if (!text.includes(mark)) return { words: text, files: [] };
  const files = new Set<string>();
  const lines = text.split('\n').filter((line) => {
    const path = line.startsWith(mark) && isPath.test(line.slice(mark.length)) && line.slice(mark.length).trimEnd();
    if (!path || !wanted(path)) return true;
    files.add(path);
    return false;
  });
  if (!files.size) return { words: text, files: [] };
  return { words: trimLines(lines.join('\n')), files: [...files] };
}

/** Names more files in a message. */
export function addFiles(text: string, more: string[]): string {
  const { words, files } = splitSharedFiles(text);
  return more.length ? joinSharedFiles(words, mergeUnique(files, more)) : text;
}

/** Puts other files in the place of one that a message names; none takes it out. */
export function replaceFile(text: string, file: string, by: string[]): string {
  const { words, files } = splitSharedFiles(text);
  return joinSharedFiles(words, [...new Set(files.flatMap((path) => (path === file ? by : path)))]);
}

const pendingMark = 'uploading:';
/** The device keeps the file, so any page can finish its upload. */
export const byDevice = 'device';

/** Messages list one file per line, and the name follows the path's last slash. */
export const safeFileName = (name: string) => name.replace(/[\r\n/]/g, '_').trim() || 'file';

/**
 * The path of a file that is still being uploaded. Its message has a line for it from the first moment, so it goes wherever
 * the words go. `by` is who can finish the upload: a page, or the device. With an `original`, such as a photo before its
 * edit, it stands in the place of that, which its box goes on showing.
 */
export const pendingFile = (by: string, id: string, name: string, original = '') =>
  `${pendingMark}${by}/${id}/${encodeURIComponent(original)}/${safeFileName(name)}`;

export const isPendingFile = (path: string) => path.startsWith(pendingMark);

export function readPendingFile(path: string): { by: string; id: string; original: string } {
  const [by = '', id = '', original = ''] = path.slice(pendingMark.length).split('/');
  return { by, id, original: decodeURIComponent(original) };
}

/** What a box and other devices show of a file. */
export function shownFiles(path: string): string[] {
  if (!isPendingFile(path)) return [path];
  const { original } = readPendingFile(path);
  return original ? [original] : [];
}

/** The files of a message that are still being uploaded. */
export const pendingFilesIn = (text: string): string[] =>
  text.includes(mark + pendingMark) ? splitSharedFiles(text).files.filter(isPendingFile) : [];

/** A message as far as anybody else can read it. */
export const withoutPendingFiles = (text: string): string =>
  pendingFilesIn(text).reduce((rest, path) => replaceFile(rest, path, shownFiles(path)), text);

/** Whether two messages say the same, whatever has become of their files. */
export const haveSameWords = (one: string, other: string): boolean =>
  splitSharedFiles(one).words.trim() === splitSharedFiles(other).words.trim();

/** A message as others quote it: its words or, without any, the names of its files. */
export function quoteOf(message: string): string {
  const { words, files } = splitSharedFiles(message);
  return words.trim() || files.map(baseName).join(', ');
}

/** The last part of a path or an address. */
export const baseName = (path: string) => withoutEnd(path, '/').split('/').at(-1) || path;

export const isImagePath = (name: string) => /\.(png|jpe?g|gif|webp|avif|bmp|heic|heif|svg)$/i.test(name);
export const isVideoPath = (name: string) => /\.(mp4|m4v|webm|mov)$/i.test(name);
