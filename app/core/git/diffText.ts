/** One stretch of a diff. */
interface Hunk {
  /** The line that says where it stands: "@@ -1,3 +1,4 @@". */
  head: string;
  rows: { kind: 'add' | 'del' | 'ctx' | 'note'; text: string }[];
}

const signs = { add: '+', del: '-', ctx: ' ', note: '\\ ' };
const mostLines = 41;

/** A stretch of a diff as a message to an agent quotes it. */
export function diffText({ head, rows }: Hunk): string {
  const lines = [head, ...rows.map(({ kind, text }) => signs[kind] + text)];
  const shown = lines.length > mostLines ? [...lines.slice(0, mostLines), '…'] : lines;
  return ['```diff', ...shown, '```'].join('\n');
}
