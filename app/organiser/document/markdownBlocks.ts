import { codeFence } from '~/core/thread/spoken/speakable';

export interface SourceText {
  /** The index of its first source line, from 0. */
  line: number;
  text: string;
}

/** A list item with the lists, code and paragraphs that are indented below it. */
interface Item extends SourceText {
  /** As it was written; undefined for a bullet. */
  number?: number;
  blocks: Block[];
}

/** A block of a Markdown document. A raw one is code in a fence, or a table or fields as they were written. */
export type Block =
  | ({ kind: 'paragraph' | 'raw' } & SourceText)
  | ({ kind: 'heading'; level: number } & SourceText)
  | { kind: 'quote'; line: number; blocks: Block[] }
  /** A line across the page. */
  | { kind: 'rule'; line: number }
  /** The number of the first item; without one, the items have bullets. */
  | { kind: 'list'; line: number; start: number | undefined; items: Item[] };

/** What begins at a line, and the index of the line after it. */
type Parsed<Value = Block> = [Value, number];

const tableLine = /^\s*\|.*\|\s*$/;
const heading = /^(#{1,6})\s+(.*)/;
const quoteMark = /^\s*> ?/;
const rule = /^\s*([-*_])(\s*\1){2,}\s*$/;
/** What a document may begin with, between two rules: "name: Harbour". */
const field = /^[^\s:]+:(\s|$)/;
const listItem = /^(\s*(?:[-*+]|(\d+)[.)])\s+)(.*)/;

/** Agents indent what belongs to a step by two blanks or more, whatever the width of its number. */
const itemIndent = 2;
const codeIndent = 4;

const isBlank = (line: string) => !line.trim();
const isParagraphLine = (line: string) =>
  !isBlank(line) && ![codeFence, tableLine, heading, quoteMark, rule, listItem].some((start) => start.test(line));

const indentOf = (line: string) => line.replaceAll('\t', ' '.repeat(codeIndent)).search(/\S|$/);

/** The index of the first line from `start` on that does not pass the test. */
function skipWhile(lines: string[], start: number, test: (line: string) => boolean): number {
  let end = start;
  while (end < lines.length && test(lines[end] ?? '')) end += 1;
  return end;
}

/** Joins lines. Two blanks at the end of a line end it. */
const joinTrimmed = (lines: string[]) =>
  lines
    .map((line) => line.trim() + (/\S {2,}$/.test(line) ? '\n' : ' '))
    .join('')
    .trim();

/** Joins the lines without the indentation that they share with the first one. */
function joinCode(lines: string[]): string {
  const indent = lines[0]?.search(/\S/) ?? 0;
  return lines.map((line) => line.slice(Math.min(indent, line.search(/\S|$/)))).join('\n');
}

function parseItem(lines: string[], line: number, marker: string, text: string): Parsed<Item> {
  const indent = indentOf(lines[line] ?? '') + itemIndent;
  if (codeFence.test(text)) {
    // The item is only code: read it as if the fence stood below the marker.
    lines[line] = ' '.repeat(marker.length) + text;
    const [blocks, end] = parseBlocks(lines, line, indent);
    return [{ line, text: '', blocks }, end];
  }
  const textEnd = skipWhile(lines, line + 1, (each) => isParagraphLine(each) && indentOf(each) > 0);
  const [blocks, end] = parseBlocks(lines, textEnd, indent);
  return [{ line, text: joinTrimmed([text, ...lines.slice(line + 1, textEnd)]), blocks }, end];
}

function parseList(lines: string[], line: number, indent: number): Parsed {
  const items: Item[] = [];
  const first = listItem.exec(lines[line] ?? '')?.[2];
  let next = line;
  while (indentOf(lines[next] ?? '') >= indent) {
    const [, marker, number, text = ''] = listItem.exec(lines[next] ?? '') ?? [];
    if (rule.test(lines[next] ?? '') || !marker || !number !== !first) break;
    const [item, end] = parseItem(lines, next, marker, text);
    items.push(number ? { ...item, number: Number(number) } : item);
    next = end;
  }
  return [{ kind: 'list', line, start: first ? Number(first) : undefined, items }, next];
}

function parseBlock(lines: string[], line: number, indent: number): Parsed {
  const first = lines[line] ?? '';
  const rawUntil = (end: number): Parsed => [{ kind: 'raw', line, text: joinCode(lines.slice(line, end)) }, end];

  const marker = codeFence.exec(first)?.[1];
  if (marker) return rawUntil(skipWhile(lines, line + 1, (later) => !later.trim().startsWith(marker)) + 1);
  if (tableLine.test(first)) return rawUntil(skipWhile(lines, line, (later) => tableLine.test(later)));
  const [, hashes, title = ''] = heading.exec(first) ?? [];
  if (hashes) return [{ kind: 'heading', line, level: hashes.length, text: title }, line + 1];
  if (line === 0 && rule.test(first) && field.test(lines[1] ?? '')) {
    const end = skipWhile(lines, 1, (later) => !isBlank(later) && !rule.test(later));
    if (rule.test(lines[end] ?? '')) return [{ kind: 'raw', line, text: lines.slice(1, end).join('\n') }, end + 1];
  }
  if (rule.test(first)) return [{ kind: 'rule', line }, line + 1];
  if (listItem.test(first)) return parseList(lines, line, indent);
  const isCode = (each: string) => indentOf(each) >= indent + codeIndent && !codeFence.test(each);
  if (isCode(first)) {
    const end = skipWhile(lines, line, (each) => isBlank(each) || isCode(each));
    return [{ kind: 'raw', line, text: `\`\`\`\n${joinCode(lines.slice(line, end)).trimEnd()}\n\`\`\`` }, end];
  }
  if (quoteMark.test(first)) {
    const end = skipWhile(lines, line, (each) => quoteMark.test(each));
    // The lines before it keep the line numbers right.
    const quoted = lines.slice(0, end).map((each) => each.replace(quoteMark, ''));
    return [{ kind: 'quote', line, blocks: parseBlocks(quoted, line, 0)[0] }, end];
  }
  const end = skipWhile(lines, line + 1, isParagraphLine);
  return [{ kind: 'paragraph', line, text: joinTrimmed(lines.slice(line, end)) }, end];
}

/** The blocks from a line on, up to one that is indented less. */
function parseBlocks(lines: string[], start: number, indent: number): Parsed<Block[]> {
  const blocks: Block[] = [];
  let line = skipWhile(lines, start, isBlank);
  while (line < lines.length && indentOf(lines[line] ?? '') >= indent) {
    const [block, end] = parseBlock(lines, line, indent);
    blocks.push(block);
    line = skipWhile(lines, end, isBlank);
  }
  return [blocks, line];
}

/** Splits a Markdown document into blocks that know their source line. */
export const markdownBlocks = (source: string): Block[] => parseBlocks(source.split(/\r\n?|\n/), 0, 0)[0];

const textsIn = (blocks: Block[]): SourceText[] =>
  blocks.flatMap((block) => {
    if (block.kind === 'list') return block.items.flatMap((item) => [item, ...textsIn(item.blocks)]);
    if (block.kind === 'quote') return textsIn(block.blocks);
    return block.kind === 'rule' ? [] : [block];
  });

/** Every text of a document with its line, also those inside lists and quotes. */
export const documentTexts = (source: string): SourceText[] => textsIn(markdownBlocks(source));

/** The text of a block that starts at a line, or holds it. */
export const textAt = (line: number, texts: SourceText[]) => texts.findLast((one) => one.line <= line);

/** Finds a text again among those of another version, letter by letter. Of several, it is the one nearest to its line. */
export function findText({ line, text }: SourceText, texts: SourceText[]): SourceText | undefined {
  const distance = (one: SourceText) => Math.abs(one.line - line);
  return texts.filter((one) => one.text === text).toSorted((one, other) => distance(one) - distance(other))[0];
}

/** The line on which the text of a line stands in a later version of the document; null if that has changed. */
export function lineAfterEdit(line: number, before: string, now: string): number | null {
  if (before === now) return line;
  const read = textAt(line, documentTexts(before));
  return (read && findText(read, documentTexts(now))?.line) ?? null;
}
