import type { SessionRow } from '~/core/model/sessionRow';
import { isRoom } from '~/core/sessions/rows/rowKinds';

/** Code in a fence, whose end may be cut off, and lines of a table. Within a line, "~~~" is a drawn-out word. */
const blocks = /(`{3,}|(?<=^[ \t]{0,9})~{3,}).*?(?:\1|(?!.))|^[ \t]*\|[^\n]*/gms;

/** Code keeps its signs, and so do "2**10" and "a ** b". */
const marks = new RegExp(
  [
    '`(?:([^`]+)`)?',
    '\\*\\*(?!(?<=\\d..)\\d|(?<= ..) )',
    '^[ \\t]*(?:#{1,6}|>)[ \\t]+',
    '!?\\[(?=(?:[^[\\]\\n]|\\[[^[\\]\\n]*\\])*\\]\\()',
    '\\]\\((?:[^()\\n]|\\([^()\\n]*\\))*(?:\\)|$)',
  ].join('|'),
  'gmu',
);

/** Looked for last, since it may hold code and links. "*.log", "2 * 3" and "80 €*" are none. */
const italic = /(?<![!-')-~])\*([\p{L}\p{N}¿¡"“„«][^*\n]*)(?<!\s)\*(?!\w)/gu;

/**
 * A thread's text as a preview shows it. Of an agent's Markdown these are the words, without blocks, addresses and signs of
 * formatting. People write none.
 */
export function previewText(text: string, row?: Pick<SessionRow, 'harness'>): string {
  if (isRoom(row)) return text;
  return (text.replace(blocks, '').trim() || text)
    .replace(marks, '$1')
    .replace(italic, '$1')
    .replace(/\n\s+\n/g, '\n\n')
    .trim();
}
