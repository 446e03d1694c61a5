/*
 * Loads and shows the text of one file picked in the folder browser. The tree entry fills the
 * heading at once, and the loaded blob takes over when it arrives. The repository state, which the
 * browser has already loaded or is loading, tells whether the file also has a change to look at.
 * From here the user can ask about the file, open its diff or follow a link to the forge.
 */
import { fetchRepoBlob, type TreeEntry } from '~/core/api/conversations/repository';
import { formatSize, splitPath } from '~/core/files/describe';
import { forgeName } from '~/core/git/forge';
import { TextBlobView } from '~/files/chips/TextBlobView';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { ForgeLink } from '~/sessions/repo/ForgeLink';
import type { RepoViewProps } from '~/sessions/repo/useRepoBrowser';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { RepoBackHead } from './RepoBackHead';

/** A file's text as it is now. */
export function BlobView({ browser, entry, ask, onClose }: RepoViewProps & { entry: TreeEntry }) {
  const t = useTranslate();
  const { session, withIgnored, repo, show } = browser;
  const { path } = entry;
  // The setting for ignored files is part of the key as well as the request, so switching it loads
  // the file again.
  const blob = useLoad([session, path, withIgnored], (signal) => fetchRepoBlob(session, path, signal, withIgnored));
  // Size, ignored flag and status come together from one source, so the heading never mixes the
  // entry's facts with the blob's.
  const { size, ignored, status } = blob.data ?? entry;
  const [folder, name] = splitPath(path);
  // Stays undefined for an untracked file, an unchanged one or a repository still loading, and
  // then the key that opens the diff is not drawn.
  const change = repo.data?.files.find((file) => file.path === path && file.status !== '??');
  // Parts that do not apply are empty, `false` or undefined and are filtered out before joining,
  // so a file at the top level has no leading separator.
  const meta = [
    folder,
    size !== undefined && formatSize(size),
    ignored && t('thread.gitIgnored'),
    status && t(status === '??' ? 'thread.gitNew' : 'thread.gitChangedTag'),
  ];
  return (
    <>
      <RepoBackHead
        title={name}
        meta={meta.filter(Boolean).join(' · ')}
        onBack={() => show({ name: 'main' })}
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
