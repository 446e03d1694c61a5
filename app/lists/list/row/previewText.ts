/** Code in a fence, whose end may be cut off, and lines of a table. */
const blocks = /(`{3,}|~{3,}).*?(?:\1|(?!.))|^[ \t]*\|[^\n]*/gms;

/** Code keeps its signs, and so do "2**10" and "a ** b". */
const marks = new RegExp(
  [
    '`(?:([^`]+)`)?',
    '\\*\\*(?!(?<=\\d..)\\d|(?<= ..) )',
    '(?<![^\\s(*])\\*(\\p{L}[^*`\\n]*)\\*',
    '^[ \\t]*(?:#{1,6}|>)[ \\t]+',
    '!?\\[(?=(?:[^[\\]\\n]|\\[[^[\\]\\n]*\\])+\\]\\()',
    '\\]\\((?:<[^<>\\n]*>|(?:[^()\\s]|\\([^()\\s]*\\))+)(?:\\)|$)',
  ].join('|'),
  'gmu',
);

/** An agent's Markdown as a preview shows it: its words, without blocks, addresses and signs of formatting. */
export const previewText = (markdown: string): string =>
  (markdown.replace(blocks, '').trim() || markdown).replace(marks, '$1$2').trim();
