/*
 * Shows one commit inside the repository sheet, reading it from the load that the browser object
 * holds. The head is drawn at once, so going back and closing work while the commit is loading or
 * has failed; the rest waits for the data. Opening a file passes the commit along with it, which
 * makes the file view show the change made in that commit and not the uncommitted one.
 */
import { forgeName } from '~/core/model/git/forge';
import { useTranslate } from '~/i18n/runtime';
import { SheetHead } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { CiChecks, CiChip, ForgeLink } from './ForgeLink';
import { CommitMeta, MoreFiles, RepoChangeRow } from './rows';
import type { RepoViewProps } from './useRepoBrowser';

/** One commit: its message, its checks and its files. */
export function CommitView({ browser, onClose }: RepoViewProps) {
  const t = useTranslate();
  const { repo, show } = browser;
  // The subject is the title as soon as there is data. Until then, an error gives the history
  // title and a running load gives the loading text.
  const { data: commit, error } = browser.commit;
  return (
    <>
      <SheetHead
        title={commit?.subject ?? t(error ? 'thread.gitTabHistory' : 'common.loading')}
        hint={commit && <CommitMeta commit={commit} />}
        onBack={browser.back}
        backTestId="git-back"
        onClose={onClose}
      />
      {error && <LoadState of={browser.commit} />}
      {commit && (
        <>
          {commit.body && <p className="repo-commit-body">{commit.body}</p>}
          <div className="repo-line">
            {commit.url && (
              <ForgeLink url={commit.url} testId="git-commit-link">
                {t('thread.gitOpenOn', { forge: forgeName(repo.data?.remote) })}
              </ForgeLink>
            )}
            <CiChip ci={commit.ci} testId="git-commit-ci" />
          </div>
          <CiChecks ci={commit.ci} />
          <h3>{t('thread.gitFilesIn', { count: commit.files.length })}</h3>
          <ul className="repo-list" data-testid="git-commit-files">
            {commit.files.map((file) => (
              <RepoChangeRow
                key={file.path}
                file={file}
                onOpen={file.binary ? undefined : () => show({ name: 'file', file, commit })}
              />
            ))}
          </ul>
          <MoreFiles count={commit.more} />
        </>
      )}
    </>
  );
}
