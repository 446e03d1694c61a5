/*
 * Lists commits in the order in which they are given, or a hint when there are none.
 */
import type { Commit } from '~/core/api/conversations/repository';
import { useTranslate } from '~/i18n/runtime';
import { CommitRow } from '~/sessions/repo/rows';

/** The latest commits, newest first. */
export function HistoryTab({ commits, onOpen }: { commits: Commit[]; onOpen: (sha: string) => void }) {
  const t = useTranslate();
  if (commits.length === 0) return <p className="hint">{t('thread.gitNoHistory')}</p>;
  // Rows are keyed by `sha`, but opening passes `full` and falls back on `sha` when that is empty.
  return (
    <ul className="repo-list" data-testid="git-history">
      {commits.map((commit) => (
        <CommitRow key={commit.sha} commit={commit} onOpen={() => onOpen(commit.full || commit.sha)} />
      ))}
    </ul>
  );
}
