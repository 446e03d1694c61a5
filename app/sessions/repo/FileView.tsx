/*
 * Shows a single file of the repository, either as a diff or as its text. FileView loads the diff
 * from a commit if it has one and from the uncommitted changes if not; for a new file whose diff
 * comes back empty, it loads and shows the text instead. BlobView starts from the tree and shows
 * the current text, with a key that leads to the uncommitted diff when there is one. Both can pass
 * a prepared question about the file to ask.
 */
import {
  type ChangedFile,
  type Commit,
  type FileDiff,
  fetchRepoBlob,
  fetchRepoCommitDiff,
  fetchRepoDiff,
  type TreeEntry,
} from '~/core/api/conversations/repository';
import { formatSize, splitPath } from '~/core/files/describe';
import { fileChangeKind } from '~/core/model/git/changes';
import { forgeName } from '~/core/model/git/forge';
import { diffText, type Hunk, parseUnifiedDiff } from '~/core/model/git/parseUnifiedDiff';
import { TextBlobView } from '~/files/chips/TextBlobView';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { showDirectionMarks } from '~/lib/text';
import { SheetHead } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { ForgeLink } from './ForgeLink';
import { LineCounts } from './rows';
import type { RepoViewProps } from './useRepoBrowser';
import './diff.css';

/**
 * The keys are the row kinds that the parser gives; a note row looks like context here and is told
 * apart by its class name.
 */
const signs = { add: '+', del: '−', ctx: ' ', note: ' ' };

/**
 * Old and new line numbers have a column each, taken straight from the parsed row.
 */
const HunkTable = ({ rows }: Pick<Hunk, 'rows'>) => (
  <table>
    <tbody>
      {rows.map(({ kind, text, oldLine, newLine }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a hunk never move
        <tr key={index} className={kind}>
          <td className="line">{oldLine}</td>
          <td className="line">{newLine}</td>
          <td className="sign">
            <span aria-hidden>{signs[kind]}</span>
          </td>
          <td className="code">{showDirectionMarks(text) || ' '}</td>
        </tr>
      ))}
    </tbody>
  </table>
);

/** One file's diff, hunk by hunk. */
function DiffView({ diff, onAskHunk }: { diff: FileDiff; onAskHunk?: (hunk: Hunk) => void }) {
  const t = useTranslate();
  if (diff.binary) return <p className="hint">{t('thread.gitBinary')}</p>;
  // Parsing runs on each render, and the resulting hunk objects are what onAskHunk receives, so a
  // question quotes the same rows that are on screen.
  const hunks = parseUnifiedDiff(diff.diff);
  if (hunks.length === 0) return <p className="hint">{t('thread.gitNoLines')}</p>;
  return (
    <div className="git-diff" data-testid="git-diff">
      {hunks.map((hunk) => (
        <section key={hunk.head}>
          <div className="hunk-head">
            <code>{showDirectionMarks(hunk.context || hunk.head.trimEnd())}</code>
            {onAskHunk && (
              <Key look="quiet" data-testid="git-ask-hunk" onClick={() => onAskHunk(hunk)}>
                {t('thread.gitAskPart')}
              </Key>
            )}
          </div>
          <HunkTable rows={hunk.rows} />
        </section>
      ))}
      {diff.truncated && <p className="hint">{t('thread.gitTruncated')}</p>}
    </div>
  );
}

/** The text of a file that is not committed yet. */
function NewFileText({ session, path }: { session: string; path: string }) {
  // FileView mounts this component only once it knows that the diff is lacking, so other files
  // don't cost a second request.
  const blob = useLoad([session, path], (signal) => fetchRepoBlob(session, path, signal));
  return (
    <>
      <LoadState of={blob} />
      {blob.data && <TextBlobView blob={blob.data} />}
    </>
  );
}

/** The diff of one file: in a commit, or not committed yet. */
export function FileView({
  browser,
  file,
  commit,
  ask,
  onClose,
}: RepoViewProps & { file: ChangedFile; commit?: Commit }) {
  const t = useTranslate();
  const { session } = browser;
  const { path } = file;
  // The full hash is preferred for the request, while the head and the question use the short one.
  // Without a commit this is undefined, which selects the uncommitted diff below.
  const sha = commit && (commit.full || commit.sha);
  // The hash is part of the key, so the same path in another commit counts as a different load.
  const diff = useLoad([session, path, sha], (signal) =>
    sha ? fetchRepoCommitDiff(session, sha, path, signal) : fetchRepoDiff(session, path, signal),
  );
  // Not every server has a diff for a new file.
  const lacksDiff = !commit && fileChangeKind(file) === 'new' && diff.data?.diff === '' && !diff.data.binary;
  const [folder, name] = splitPath(path);
  // This sentence names the file and, for a commit, its hash and subject. The file's key sends it
  // alone; a hunk's key puts the diff text of that hunk on the lines after it.
  const about = commit
    ? t('thread.gitAskFileIn', { path, sha: commit.sha, subject: commit.subject })
    : t('thread.gitAskFile', { path });
  const meta = (
    <>
      {folder} {commit && <code>{commit.sha}</code>} <LineCounts added={file.added} removed={file.removed} />
    </>
  );
  // The text and the diff exclude each other. While the diff is loading there is no data, so
  // neither is mounted and only the load state shows; a new file switches to its text only after
  // an empty diff has arrived.
  return (
    <>
      <SheetHead title={name} hint={meta} onBack={browser.back} backTestId="git-back" onClose={onClose} />
      <div className="repo-line">
        <Key data-testid="git-ask-file" onClick={() => ask(about)}>
          {t('thread.gitAskThis')}
        </Key>
      </div>
      <LoadState of={diff} />
      {lacksDiff && <NewFileText session={session} path={path} />}
      {diff.data && !lacksDiff && (
        <DiffView diff={diff.data} onAskHunk={(hunk) => ask(`${about}\n${diffText(hunk)}\n`)} />
      )}
    </>
  );
}

/** A file's text as it is now. */
export function BlobView({ browser, entry, ask, onClose }: RepoViewProps & { entry: TreeEntry }) {
  const t = useTranslate();
  const { session, withIgnored, repo, show } = browser;
  const { path } = entry;
  // The withIgnored choice is both in the key and in the request, so changing it loads the file
  // again.
  const blob = useLoad([session, path, withIgnored], (signal) => fetchRepoBlob(session, path, signal, withIgnored));
  // The tree entry fills the head until the blob arrives. After that the blob replaces it as a
  // whole: a field that the blob lacks is not taken from the entry.
  const { size, ignored, status } = blob.data ?? entry;
  const [folder, name] = splitPath(path);
  // Untracked files, with status '??', are left out, so they get no key to a change. A match opens
  // FileView without a commit, which means the uncommitted diff.
  const change = repo.data?.files.find((file) => file.path === path && file.status !== '??');
  // Parts that don't apply are false or empty and are filtered out before joining. Size is
  // compared with undefined because 0 is a real size, so an empty file still shows one. Of the
  // statuses, '??' reads as new and any other as changed.
  const meta = [
    folder,
    size !== undefined && formatSize(size),
    ignored && t('thread.gitIgnored'),
    status && t(status === '??' ? 'thread.gitNew' : 'thread.gitChangedTag'),
  ];
  return (
    <>
      <SheetHead
        title={name}
        hint={meta.filter(Boolean).join(' · ')}
        onBack={browser.back}
        backTestId="git-back"
        onClose={onClose}
      />
      <div className="repo-line">
        <Key data-testid="git-ask-blob" onClick={() => ask(t('thread.gitAskAbout', { path }))}>
          {t('thread.gitAskThis')}
        </Key>
        {change && (
          <Key data-testid="git-blob-diff" onClick={() => show({ name: 'file', file: change })}>
            {t('thread.gitSeeChange')}
          </Key>
        )}
        {blob.data?.url && (
          <ForgeLink url={blob.data.url} testId="git-blob-link">
            {t('thread.gitOpenOn', { forge: forgeName(repo.data?.remote) })}
          </ForgeLink>
        )}
      </div>
      <LoadState of={blob} />
      {blob.data && <TextBlobView blob={blob.data} />}
    </>
  );
}
