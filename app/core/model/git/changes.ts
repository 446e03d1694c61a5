/** The repository fields needed for its labels. */
interface Counts {
  /** Empty while the head is detached. */
  branch: string;
  changed: number;
  /** Commits that are not pushed. */
  ahead: number;
  /** Commits that are not pulled. */
  behind: number;
}

export function gitCounts({ branch, changed, ahead, behind }: Counts, detachedLabel: string) {
  const counts = [changed > 0 && `±${changed}`, ahead > 0 && `↑${ahead}`, behind > 0 && `↓${behind}`];
  return { branch: branch || detachedLabel, counts: counts.filter(Boolean).join(' ') };
}

/** A compact repository summary: "main ±3 ↑2". */
export function gitChipText(git: Counts, detachedLabel: string): string {
  const { branch, counts } = gitCounts(git, detachedLabel);
  return counts ? `${branch} ${counts}` : branch;
}

/** What has happened to a file, by the letters of git's short status. */
export function fileChangeKind({ status, untracked }: { status: string; untracked?: boolean }) {
  if (untracked || status.includes('A')) return 'new';
  if (status.includes('D')) return 'del';
  return status.includes('R') ? 'ren' : 'mod';
}

/** How many lines were added and removed in all. */
export function sumChanges(files: { added?: number | null; removed?: number | null }[]): [number, number] {
  const sum = (side: 'added' | 'removed') => files.reduce((total, file) => total + (file[side] ?? 0), 0);
  return [sum('added'), sum('removed')];
}

const blocks = 5;

/** How many of the five diffstat blocks show as added. A side with any lines gets at least one block. */
export function addedBlocks(added: number, removed: number): number {
  const share = Math.round((blocks * added) / (added + removed));
  return Math.min(removed > 0 ? blocks - 1 : blocks, Math.max(added > 0 ? 1 : 0, share));
}
