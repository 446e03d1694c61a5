/** One line of a hunk, with its line numbers before and after the change. */
export interface DiffRow {
  kind: 'add' | 'del' | 'ctx' | 'note';
  text: string;
  oldLine: number | null;
  newLine: number | null;
}

export interface Hunk {
  /** The whole header line: "@@ -1,3 +1,4 @@ function tide() {". */
  head: string;
  /** What follows the header's closing "@@". */
  context: string;
  rows: DiffRow[];
}

const hunkHead = /^@@ -(\d+)(?:,\d+)? \+(\d+)(?:,\d+)? @@ ?(.*)$/s;

/** The hunks of one file's unified diff. The file headers before the first hunk are skipped. */
export function parseUnifiedDiff(diff: string): Hunk[] {
  const hunks: Hunk[] = [];
  let oldLine = 0;
  let newLine = 0;

  function readRow(line: string): DiffRow {
    const text = line.slice(1);
    if (line.startsWith('+')) return { kind: 'add', text, oldLine: null, newLine: newLine++ };
    if (line.startsWith('-')) return { kind: 'del', text, oldLine: oldLine++, newLine: null };
    if (line.startsWith('\\')) return { kind: 'note', text: line.slice(2), oldLine: null, newLine: null };
    return { kind: 'ctx', text, oldLine: oldLine++, newLine: newLine++ };
  }

  for (const line of diff.replace(/\n$/, '').split('\n')) {
    const head = hunkHead.exec(line);
    if (head) {
      oldLine = Number(head[1]);
      newLine = Number(head[2]);
      hunks.push({ head: line, context: head[3] ?? '', rows: [] });
    } else hunks.at(-1)?.rows.push(readRow(line));
  }
  return hunks;
}

const signs = { add: '+', del: '-', ctx: ' ', note: '\\ ' };
const maxLines = 41;

/** Formats a hunk for quoting in a message to an agent. */
export function diffText({ head, rows }: { head: string; rows: Pick<DiffRow, 'kind' | 'text'>[] }): string {
  const lines = [head, ...rows.map(({ kind, text }) => signs[kind] + text)];
  const shown = lines.length > maxLines ? [...lines.slice(0, maxLines), '…'] : lines;
  // A run of backquotes as long as the fence could close it early.
  const runs = shown.join('\n').match(/`{3,}/g) ?? [];
  const fence = '`'.repeat(runs.reduce((length, run) => Math.max(length, run.length + 1), 3));
  return [`${fence}diff`, ...shown, fence].join('\n');
}
