import { codeFence } from '~/core/thread/spoken/speakable';
import { orgHeadingPattern, orgListItemPattern, parsePlanning } from './orgText';

/** A piece of an Org text. `line` is the index of its first line. */
export type OrgBlock = { line: number; text: string } & (
  | { kind: 'heading'; level: number; state: string; tags: string[] }
  | { kind: 'item'; indent: number; bullet: string; check: string | undefined }
  | { kind: 'paragraph' | 'planning' | 'verbatim' }
);

const planning = /^\s*(SCHEDULED|DEADLINE|CLOSED):/;
/** A table, or what a source block has put out. */
const verbatimLine = /^\s*(\||:(\s|$))/;
const blockStart = /^\s*#\+begin_(\w+)/i;
const drawerStart = /^\s*:(PROPERTIES|LOGBOOK):\s*$/i;
/** File settings such as "#+title:", comments, and the edges of a block of prose. */
const hiddenLine = /^\s*#(\+|\s|$)/;
const verbatimBlocks = ['src', 'example'];
/** Chinese, Japanese and Korean letters and marks are two columns wide. */
const wideSigns = /[\u2e80-\ud7ff\uff01-\uff60]/g;

/** Whether an editor has wrapped a line, with its bullet and indentation. The writer has ended all others. */
function isWrapped(line: string): boolean {
  const columns = line.trimEnd().replace(wideSigns, '--').length;
  return columns >= 50 && columns <= 100;
}

const startsBlock = (text: string) =>
  !text.trim() ||
  [orgHeadingPattern, orgListItemPattern, planning, verbatimLine, drawerStart, hiddenLine, codeFence].some((rule) =>
    rule.test(text),
  );

function heading(line: number, stars: string, words: string, states: ReadonlySet<string>): OrgBlock {
  const parts = words.trim().split(/\s+/);
  const state = states.has(parts[0] ?? '') ? (parts.shift() ?? '') : '';
  const tags = /^:(.+):$/.test(parts.at(-1) ?? '') ? (parts.pop() ?? '').split(':').filter(Boolean) : [];
  return { kind: 'heading', line, level: stars.length, state, tags, text: parts.join(' ') };
}

/** The block that starts at a line, if it shows anything, and the line after it. */
function readBlock(lines: string[], line: number, states: ReadonlySet<string>): [OrgBlock | undefined, number] {
  const first = lines[line] ?? '';
  const nextWhere = (test: (text: string) => boolean) => {
    let at = line + 1;
    while (at < lines.length && !test(lines[at] ?? '')) at += 1;
    return at;
  };
  const joined = (start: string, end: number) =>
    lines
      .slice(line, end)
      .map((one, index) => (index ? one : start).trim() + (isWrapped(one) ? ' ' : '\n'))
      .join('')
      .trimEnd();

  const head = orgHeadingPattern.exec(first)?.groups;
  if (head) return [heading(line, head.stars ?? '', head.text ?? '', states), line + 1];
  if (planning.test(first)) {
    const stamps = parsePlanning(first).map(({ shown }) => shown);
    return [{ kind: 'planning', line, text: stamps.join(' · ') || first.trim() }, line + 1];
  }
  if (drawerStart.test(first)) {
    // A drawer that is never closed must not hide the text after it.
    const end = nextWhere((text) => /^\s*:END:\s*$/i.test(text) || orgHeadingPattern.test(text));
    return [undefined, /:END:/i.test(lines[end] ?? '') ? end + 1 : line + 1];
  }
  if (verbatimBlocks.includes(blockStart.exec(first)?.[1]?.toLowerCase() ?? '')) {
    const end = nextWhere((text) => /^\s*#\+end_/i.test(text));
    return [{ kind: 'verbatim', line, text: lines.slice(line + 1, end).join('\n') }, end + 1];
  }
  const fence = codeFence.exec(first)?.[1];
  if (fence) {
    const end = nextWhere((text) => text.trim().startsWith(fence) || orgHeadingPattern.test(text));
    // Without its other end, it must not take the text after it for code.
    if (!lines[end]?.trim().startsWith(fence)) return [undefined, line + 1];
    return [{ kind: 'verbatim', line, text: lines.slice(line + 1, end).join('\n') }, end + 1];
  }
  if (verbatimLine.test(first)) {
    const end = nextWhere((text) => !verbatimLine.test(text));
    const rows = lines.slice(line, end).map((row) => row.replace(/^\s*: ?/, ''));
    return [{ kind: 'verbatim', line, text: rows.join('\n') }, end];
  }
  if (!first.trim() || hiddenLine.test(first)) return [undefined, line + 1];

  const item = orgListItemPattern.exec(first)?.groups;
  const end = nextWhere((text) => startsBlock(text) || (item !== undefined && !/^\s/.test(text)));
  if (!item) return [{ kind: 'paragraph', line, text: joined(first, end) }, end];
  const { indent = '', bullet = '', check, text = '' } = item;
  return [{ kind: 'item', line, indent: indent.length, bullet, check, text: joined(text, end) }, end];
}

/** Splits an Org text into what a reader is shown. `states` are the to-do states that a heading can start with. */
export function orgBlocks(source: string, states: ReadonlySet<string>): OrgBlock[] {
  const lines = source.split(/\r\n?|\n/);
  const blocks: OrgBlock[] = [];
  for (let line = 0; line < lines.length; ) {
    const [block, next] = readBlock(lines, line, states);
    if (block) blocks.push(block);
    line = next;
  }
  return blocks;
}
