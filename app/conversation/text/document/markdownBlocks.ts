interface SourceText {
  /** The index of its first source line, from 0. */
  line: number;
  text: string;
}

/** A block of a Markdown document. A raw one is a code fence or a table, as it was written. */
export type Block =
  | ({ kind: 'paragraph' | 'raw' } & SourceText)
  | ({ kind: 'heading'; level: number } & SourceText)
  | { kind: 'list'; line: number; ordered: boolean; items: SourceText[] };

/** A block, and the index of the line after it. */
type Parsed = [Block, number];

const fence = /^\s*(`{3,}|~{3,})/;
const tableLine = /^\s*\|.*\|\s*$/;
const heading = /^(#{1,6})\s+(.*)/;
const listItem = /^\s*([-*+]|\d+[.)])\s+(.*)/;

const isBlank = (line: string) => !line.trim();
const isParagraphLine = (line: string) =>
  !isBlank(line) && ![fence, tableLine, heading, listItem].some((start) => start.test(line));
const continuesItem = (line: string) => /^\s+\S/.test(line) && !listItem.test(line);

/** The index of the first line from `start` on that does not pass the test. */
function skipWhile(lines: string[], start: number, test: (line: string) => boolean): number {
  let end = start;
  while (end < lines.length && test(lines[end] ?? '')) end += 1;
  return end;
}

const joinTrimmed = (lines: string[]) => lines.map((line) => line.trim()).join(' ');

function parseList(lines: string[], line: number): Parsed {
  const items: SourceText[] = [];
  let next = line;
  let item = listItem.exec(lines[next] ?? '');
  const ordered = /\d/.test(item?.[1] ?? '');
  while (item) {
    const end = skipWhile(lines, next + 1, continuesItem);
    items.push({ line: next, text: joinTrimmed([item[2] ?? '', ...lines.slice(next + 1, end)]) });
    next = skipWhile(lines, end, isBlank);
    item = listItem.exec(lines[next] ?? '');
  }
  return [{ kind: 'list', line, ordered, items }, next];
}

function parseBlock(lines: string[], line: number): Parsed {
  const first = lines[line] ?? '';
  const rawUntil = (end: number): Parsed => [{ kind: 'raw', line, text: lines.slice(line, end).join('\n') }, end];

  const marker = fence.exec(first)?.[1];
  if (marker) return rawUntil(skipWhile(lines, line + 1, (later) => !later.trim().startsWith(marker)) + 1);
  if (tableLine.test(first)) return rawUntil(skipWhile(lines, line, (later) => tableLine.test(later)));
  const [, hashes, title = ''] = heading.exec(first) ?? [];
  if (hashes) return [{ kind: 'heading', line, level: hashes.length, text: title }, line + 1];
  if (listItem.test(first)) return parseList(lines, line);
  const end = skipWhile(lines, line + 1, isParagraphLine);
  return [{ kind: 'paragraph', line, text: joinTrimmed(lines.slice(line, end)) }, end];
}

/** Splits a Markdown document into blocks that know their source line. */
export function markdownBlocks(source: string): Block[] {
  const lines = source.split(/\r\n?|\n/);
  const blocks: Block[] = [];
  let line = skipWhile(lines, 0, isBlank);
  while (line < lines.length) {
    const [block, end] = parseBlock(lines, line);
    blocks.push(block);
    line = skipWhile(lines, end, isBlank);
  }
  return blocks;
}
