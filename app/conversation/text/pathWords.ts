import { outsideAddress, sentenceMarks, unspaced, withoutEnd } from '~/lib/text';

/**
 * Finds words in a message that look like file paths: "src/app.ts:12", "~/notes/plan.md". Only the thread's server can
 * confirm them.
 */
const start = '(?:~/|/|\\.\\.?/)?';
const lineReference = '(?::\\d+(?::\\d+)?|#L\\d+(?:-L?\\d+)?)?';

const pathShape = new RegExp(
  `^(?<start>${start})(?<rest>[\\p{L}\\p{N}_@+-][\\p{L}\\p{M}\\p{N}_.@+-]*(?:/[\\p{L}\\p{M}\\p{N}_.@+-]+)*${lineReference})$`,
  'u',
);
const extension = `\\.[a-z][a-z\\d]{0,9}${lineReference}`;
const fileName = new RegExp(`[^/]{2,}${extension}$`, 'i');

const shortest = 3;
const longest = 400;

export function isPathLike(word: string): boolean {
  if (word.length < shortest || word.length > longest || !/\p{L}/u.test(word)) return false;
  const rest = pathShape.exec(word)?.groups?.rest;
  if (!rest) return false;
  if (!word.includes('/')) return !word.includes('@') && fileName.test(word);
  return rest.length > 1 && (/\/.*\p{L}/u.test(word) || fileName.test(word));
}

export interface PathWord {
  /** Its offset in the text. */
  at: number;
  word: string;
}

/** It ends after its extension where Chinese, Japanese or another script without blanks goes on. */
const run = new RegExp(
  `(?:(?:[.:]|[^${outsideAddress}${sentenceMarks}(){}|‘‚])(?<!${extension}[${unspaced}]))+`,
  'giu',
);
/** Japanese and Chinese words that stand before a name without a blank, by their last character. */
const particles = 'はがをにでとのもへやらたるいな为在到把将是和与的从了成开看';
/**
 * What a path doesn't begin with: emphasis, unless it is a folder such as the home folder "~", and words without a blank.
 * Underscores are emphasis only if others close it: "_README.md_", but "__init__.py".
 */
const before = new RegExp(
  `^(?:(?:_+(?=.*_[.:!?]*$)|~)+(?!/)|[^/]*[${particles}](?=~/|${start}\\w)|[${unspaced}]+(?=[a-z]{2}[\\w.-]*/))`,
  'iu',
);

/** German and Swedish go on after a name: "src/app.ts-Datei", "README.md-filen", "README.md:s". */
const wordEnding = /(?<=\.\w{1,20})(?:-(?:\p{Lu}|fil)|:)\p{L}+$/u;

export function findPathWords(text: string): PathWord[] {
  const found: PathWord[] = [];
  for (const match of text.matchAll(run)) {
    const opened = match[0].replace(before, '');
    const word = withoutEnd(opened, '.:!?_').replace(wordEnding, '');
    if (isPathLike(word)) found.push({ at: match.index + match[0].length - opened.length, word });
  }
  return found;
}

const documentName = new RegExp(
  `^${start}[\\p{L}\\p{M}\\p{N}_. -]+(?:/[\\p{L}\\p{M}\\p{N}_. -]+)*\\.(?:md|org|txt)$`,
  'u',
);

/** Whether a word names a document that the app itself can show. */
export const isDocumentName = (word: string) => documentName.test(word);

/** Resolves a path against a folder; null if it is relative and the folder is unknown. */
export function resolveDocPath(path: string, folder: string): string | null {
  if (path.startsWith('/') || path.startsWith('~/')) return path;
  if (!folder) return null;
  const parts = withoutEnd(folder, '/').split('/');
  for (const part of path.split('/')) {
    if (part === '..') parts.pop();
    else if (part && part !== '.') parts.push(part);
  }
  return parts.join('/');
}
