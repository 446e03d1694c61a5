/*
 * Shows the diff of one file and lets the user ask about the whole file or a single hunk. With a
 * commit the diff comes from that commit, without one from the uncommitted changes, and the same
 * choice shapes the heading and the question. A question about a hunk is the file's question
 * followed by the text of that hunk.
 */
import { type ChangedFile, type Commit, fetchRepoCommitDiff, fetchRepoDiff } from '~/core/api/conversations/repository';
import { splitPath } from '~/core/files/describe';
import { diffText } from '~/core/git/diffText';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { DiffView } from '~/sessions/repo/DiffView';
import { LineCounts } from '~/sessions/repo/rows';
import type { RepoViewProps } from '~/sessions/repo/useRepoBrowser';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { RepoBackHead } from './RepoBackHead';

/** The diff of one file: in a commit, or not committed yet. */
export function FileView({
  browser,
  file,
  commit,
  ask,
  onClose,
}: RepoViewProps & { file: ChangedFile; commit?: Commit }) {
  const t = useTranslate();
  const { session, show } = browser;
  const { path } = file;
  // Prefers the full hash for requests and is undefined without a commit, which is what selects
  // the kind of diff below.
  const sha = commit && (commit.full || commit.sha);
  // The hash is in the key, so the same path in two commits, or in a commit and uncommitted,
  // counts as a different load.
  const diff = useLoad([session, path, sha], (signal) =>
    sha ? fetchRepoCommitDiff(session, sha, path, signal) : fetchRepoDiff(session, path, signal),
  );
  const [folder, name] = splitPath(path);
  // The question names the commit by its short hash and subject, although the request uses the
  // full hash.
  const about = commit
    ? t('thread.gitAskFileIn', { path, sha: commit.sha, subject: commit.subject })
    : t('thread.gitAskFile', { path });
  const meta = (
    <>
      {folder} {commit && <code>{commit.sha}</code>} <LineCounts added={file.added} removed={file.removed} />
    </>
  );
  return (
    <>
      <RepoBackHead
        title={name}
        meta={meta}
        onBack={() => show(sha ? { name: 'commit', sha } : { name: 'main' })}
        onClose={onClose}
      />
      <div className="repo-line">
        <Key data-testid="git-ask-file" onClick={() => ask(about)}>
          {t('thread.gitAskThis')}
        </Key>
      </div>
      <LoadState of={diff} />
      {diff.data && <DiffView diff={diff.data} onAskHunk={(hunk) => ask(`${about}\n${diffText(hunk)}\n`)} />}
    </>
  );
}
