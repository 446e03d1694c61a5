/*
 * Shows one folder of a repository as a path bar above a list of rows. The folder, its tree and
 * the functions that change them come from the browser object passed in; no state is kept here.
 * Crumbs and folder rows both lead to `setFolder`, while a file row calls `show` with a blob view.
 */
import { Fragment } from 'react';
import { forgeName } from '~/core/git/forge';
import { useTranslate } from '~/i18n/runtime';
import { ForgeLink } from '~/sessions/repo/ForgeLink';
import { MoreFiles, RepoTreeRow } from '~/sessions/repo/rows';
import type { RepoViewProps } from '~/sessions/repo/useRepoBrowser';
import { LoadState } from '~/shell/ui/feedback/LoadState';

function RepoCrumbs({ folder, onGo }: { folder: string; onGo: (folder: string) => void }) {
  const t = useTranslate();
  // Splitting an empty folder gives one empty string; the filter drops it, so the top folder has
  // no parts and a single crumb.
  const parts = folder.split('/').filter(Boolean);
  // A crumb's path is as many leading parts as its depth. For `src/app` the paths are empty, `src`
  // and `src/app`: all different, so they can be keys. Depth 2 equals `parts.length`, which marks
  // the last crumb as the location.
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
  // Without tree data there is no link, no row and a count of 0.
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
