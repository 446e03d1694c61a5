/*
 * Lists who did the work in a repository: one section for each chat, then the work that no chat
 * claims. The `focus` value is both the choice of list and the property name read from each chat,
 * so files and commits share one path through the code. The answer holds just paths and hashes,
 * which are looked up in the loaded repository state to get full rows. Pressing a row pushes a
 * file or commit view onto the browser's stack, while a chat's link leaves the sheet.
 */
import { Link } from 'react-router';
import type { ChangedFile, Commit, RepoState, WhoChanged } from '~/core/api/conversations/repository';
import { threadPath } from '~/core/net/links/threadLinks';
import { rememberSameServer } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { SheetHead } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { CommitRow, RepoChangeRow } from './rows';
import type { RepoViewProps } from './useRepoBrowser';

/**
 * These names must stay equal to the list properties of a chat and of the unclaimed work, since
 * they index both.
 */
type Focus = 'files' | 'commits';
type Work = Pick<WhoChanged['threads'][number], Focus>;

/** The repository's entry for a path; a plain change where its list is cut short. */
const fileAt = (repo: RepoState | undefined, path: string): ChangedFile =>
  repo?.files.find((file) => file.path === path) ?? { path, status: 'M', from: '', untracked: false, binary: false };

/** The history's entry for a hash; only the hash where the history does not reach that far. */
function commitAt(repo: RepoState | undefined, sha: string): Commit {
  // Matching by prefix lets a shortened hash find its commit: `abc1234` finds the entry whose full
  // hash begins with it.
  const known = repo?.history.find(({ full }) => full.startsWith(sha));
  return known ?? { sha: sha.slice(0, 7), full: sha, subject: sha, author: '', at: 0 };
}

function WorkList({ browser, work, focus }: Pick<RepoViewProps, 'browser'> & { work: Work; focus: Focus }) {
  const t = useTranslate();
  const { repo, show } = browser;
  const commitRow = (sha: string) => (
    <CommitRow key={sha} commit={commitAt(repo.data, sha)} onOpen={() => show({ name: 'commit', sha })} />
  );
  const fileRow = ({ path, how }: Work['files'][number]) => {
    const file = fileAt(repo.data, path);
    // Untracked files, binary files and folders (paths ending in a slash) get no `onOpen`, which
    // disables their row. A path missing from the repository's list counts as a tracked text file
    // and can be opened.
    const hasDiff = !file.untracked && !file.binary && !path.endsWith('/');
    return (
      <RepoChangeRow
        key={path}
        file={file}
        tag={how === 'shell' ? t('thread.gitWhoShell') : undefined}
        onOpen={hasDiff ? () => show({ name: 'file', file }) : undefined}
      />
    );
  };
  return <ul className="repo-list">{focus === 'files' ? work.files.map(fileRow) : work.commits.map(commitRow)}</ul>;
}

/** The chats that made the changed files, or the commits that are not pushed. */
export function WhoView({ browser, focus, onClose }: RepoViewProps & { focus: Focus }) {
  const t = useTranslate();
  const { session, who } = browser;
  // Chats without work of the chosen kind are dropped, so no section has an empty list. While the
  // answer loads this is empty too, but nothing below is drawn until there is data.
  const chats = who.data?.threads.filter((thread) => thread[focus].length > 0) ?? [];
  const { files = [], commits = [] } = who.data?.unclaimed ?? {};
  // Unclaimed files come as plain paths. Wrapping them gives the shape `WorkList` takes from a
  // chat, and the blank `how` keeps the shell tag off their rows.
  const unclaimed = { files: files.map((path) => ({ path, how: '' })), commits };
  return (
    <>
      <SheetHead
        title={t(focus === 'files' ? 'thread.gitWhoFiles' : 'thread.gitWhoCommits')}
        onBack={browser.back}
        backTestId="git-back"
        onClose={onClose}
      />
      <LoadState of={who} loadingText={t('thread.gitWhoLooking')} />
      {who.data && (
        <div className="repo-who" data-testid="git-who">
          {chats.map((chat) => (
            <section key={chat.session}>
              <h3 className="repo-line">
                <Link
                  className="link"
                  to={threadPath(chat.session)}
                  state={{ title: chat.title }}
                  data-testid="git-who-link"
                  onClick={() => {
                    // The router's `Link` runs this handler before it navigates, so both calls are
                    // made before the route changes.
                    rememberSameServer(chat.session, session);
                    onClose();
                  }}
                >
                  {chat.title || t('thread.gitWhoUntitled')}
                </Link>
                {chat.here && <span className="badge">{t('thread.gitWhoHere')}</span>}
              </h3>
              <WorkList browser={browser} work={chat} focus={focus} />
            </section>
          ))}
          {chats.length === 0 && <p>{t('thread.gitWhoNoneAtAll')}</p>}
          {chats.length > 0 && unclaimed[focus].length > 0 && (
            <section data-testid="git-who-none">
              <h3>{t('thread.gitWhoNone')}</h3>
              <WorkList browser={browser} work={unclaimed} focus={focus} />
            </section>
          )}
          <p className="hint">{t('thread.gitWhoNote')}</p>
        </div>
      )}
    </>
  );
}
