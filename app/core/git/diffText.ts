import type { DiffRow } from './parseUnifiedDiff';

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
