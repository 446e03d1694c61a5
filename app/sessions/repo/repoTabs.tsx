/*
 * Holds the contents of the three tabs for a repository: uncommitted files, history and the folder
 * browser. The changes and history tabs are given their data and report a press through `onOpen`.
 * The files tab works on the browser object directly: choosing a folder changes the key of the
 * tree's load, which fetches that folder's entries. Choosing a file there pushes a blob view
 * instead.
 */
import { Fragment } from 'react';
import type { ChangedFile, Commit, RepoState } from '~/core/api/conversations/repository';
import { forgeName } from '~/core/model/git/forge';
import type { Issue } from '~/core/model/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { ForgeLink } from './ForgeLink';
import { mentionIssue } from './repoNudges';
import { CommitRow, MoreFiles, RepoChangeRow, RepoTreeRow } from './rows';
import type { RepoViewProps } from './useRepoBrowser';

/**
 * The changes tab reads just the file list, the number left out of it and the number of commits
 * ahead.
 */
interface ChangesTabProps {
  repo: RepoState;
  issue: Issue | null;
  ask: (text: string) => void;
  onOpen: (file: ChangedFile) => void;
}

/** The files that are not committed yet, and the keys that ask the agent to commit and push. */
export function ChangesTab({ repo: { files, more, ahead }, issue, ask, onOpen }: ChangesTabProps) {
  const t = useTranslate();
  // Goes by the listed files, and decides both the list and the commit key. The push key depends
  // on `ahead` alone, so a repository with no changed files can still offer a push. A path ending
  // in a slash is a folder and gets no `onOpen`, so its row cannot be pressed.
  const hasFiles = files.length > 0;
  return (
    <>
      {hasFiles ? (
        <ul className="repo-list" data-testid="git-files">
          {files.map((file) => (
            <RepoChangeRow
              key={file.path}
              file={file}
              onOpen={file.path.endsWith('/') ? undefined : () => onOpen(file)}
            />
          ))}
        </ul>
      ) : (
        <p className="hint">{t('thread.gitClean')}</p>
      )}
      <MoreFiles count={more} />
      {(hasFiles || ahead > 0) && (
        <>
          <KeyRow>
            {hasFiles && (
              <Key
                data-testid="git-ask-commit"
                onClick={() => ask(t('thread.gitAskCommitWords') + mentionIssue(t, issue))}
              >
                {t('thread.gitAskCommit')}
              </Key>
            )}
            {ahead > 0 && (
              <Key data-testid="git-ask-push" onClick={() => ask(t('thread.gitAskPushWords'))}>
                {t('thread.gitAskPush')}
              </Key>
            )}
          </KeyRow>
          <p className="hint">{t('thread.gitAskNote')}</p>
        </>
      )}
    </>
  );
}

/** The latest commits, newest first. */
export function HistoryTab({ commits, onOpen }: { commits: Commit[]; onOpen: (sha: string) => void }) {
  const t = useTranslate();
  // Past this point the list has rows. Each opens by its full hash and falls back to the short one
  // when the full hash is empty.
  if (commits.length === 0) return <p className="hint">{t('thread.gitNoHistory')}</p>;
  return (
    <ul className="repo-list" data-testid="git-history">
      {commits.map((commit) => (
        <CommitRow key={commit.sha} commit={commit} onOpen={() => onOpen(commit.full || commit.sha)} />
      ))}
    </ul>
  );
}

/**
 * Turns a folder path into a row of buttons, one for the top and one for each folder on the way
 * down.
 */
function RepoCrumbs({ folder, onGo }: { folder: string; onGo: (folder: string) => void }) {
  const t = useTranslate();
  // Dropping empty parts makes the top folder, whose path is the empty string, give no parts at
  // all rather than one blank crumb.
  const parts = folder.split('/').filter(Boolean);
  // The top is put in front, so a crumb's index equals the number of parts in its path. For
  // `src/app` the crumbs lead to the empty path, `src` and `src/app`. The last one, at index 2,
  // equals `parts.length` and is marked as the current location. The paths differ from each other,
  // so they also serve as keys.
  const crumbs = [t('thread.gitTop'), ...parts].map((name, depth) => ({ name, path: parts.slice(0, depth).join('/') }));
  return (
    <nav className="repo-crumbs" aria-label={t('thread.gitPathBar')} data-testid="git-crumbs">
      {crumbs.map(({ name, path }, depth) => (
        <Fragment key={path}>
          {depth > 0 && <span aria-hidden>/</span>}
          <button
            type="button"
            aria-current={depth === parts.length ? 'location' : undefined}
            onClick={() => onGo(path)}
          >
            {name}
          </button>
        </Fragment>
      ))}
    </nav>
  );
}

/** Browses all files of the repository, one folder at a time. */
export function FilesTab({ browser: { repo, tree, folder, setFolder, show } }: Pick<RepoViewProps, 'browser'>) {
  const t = useTranslate();
  // Until the tree has loaded there are no entries, no link and a count of 0, so just the crumbs
  // and the load state show. A folder's entry sets the browser's `folder`, which does not add to
  // the view stack: the crumbs, not the back key, lead up again.
  const { url, entries = [], more = 0 } = tree.data ?? {};
  return (
    <>
      <div className="repo-line">
        <RepoCrumbs folder={folder} onGo={setFolder} />
        {url && (
          <ForgeLink url={url} testId="git-tree-link">
            {forgeName(repo.data?.remote)}
          </ForgeLink>
        )}
      </div>
      <LoadState of={tree} empty={entries.length === 0 && t('thread.gitFolderEmpty')} />
      {entries.length > 0 && (
        <ul className="repo-list" data-testid="git-tree">
          {entries.map((entry) => (
            <RepoTreeRow
              key={entry.path}
              entry={entry}
              onOpen={() => (entry.folder ? setFolder(entry.path) : show({ name: 'blob', entry }))}
            />
          ))}
        </ul>
      )}
      <MoreFiles count={more} />
    </>
  );
}
