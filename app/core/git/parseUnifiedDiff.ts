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
