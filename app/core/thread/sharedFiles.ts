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

/** A message as others quote it: its words or, without any, the names of its files. */
export function quoteOf(message: string): string {
  const { words, files } = splitSharedFiles(message);
  return words.trim() || files.map(baseName).join(', ');
}

/** The last part of a path or an address. */
export const baseName = (path: string) => withoutEnd(path, '/').split('/').at(-1) || path;

export const isImagePath = (name: string) => /\.(png|jpe?g|gif|webp|avif|bmp|heic|heif|svg)$/i.test(name);
export const isVideoPath = (name: string) => /\.(mp4|m4v|webm|mov)$/i.test(name);
