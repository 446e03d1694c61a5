/** One hunk of a diff. */
interface Hunk {
  /** The hunk header: "@@ -1,3 +1,4 @@". */
  head: string;
  rows: { kind: 'add' | 'del' | 'ctx' | 'note'; text: string }[];
}

const signs = { add: '+', del: '-', ctx: ' ', note: '\\ ' };
const mostLines = 41;

/** Formats a hunk for quoting in a message to an agent. */
export function diffText({ head, rows }: Hunk): string {
  const lines = [head, ...rows.map(({ kind, text }) => signs[kind] + text)];
  const shown = lines.length > mostLines ? [...lines.slice(0, mostLines), '…'] : lines;
  return ['```diff', ...shown, '```'].join('\n');
}
