import { execFileSync } from 'node:child_process';

/** The short name of the source that is built; empty outside a checkout. */
export function sourceRevision(): string {
  try {
    const head = execFileSync('git', ['rev-parse', 'HEAD'], { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] });
    return head.slice(0, 7);
  } catch {
    return '';
  }
}
