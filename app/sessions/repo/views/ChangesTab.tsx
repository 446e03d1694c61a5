/*
 * Draws the tab of uncommitted files, with keys that turn the state of the repository into a
 * request to the agent. It runs no git action itself: a key passes translated words to `ask`, and
 * a pressed row passes its file to `onOpen`.
 */
import type { ChangedFile, RepoState } from '~/core/api/conversations/repository';
import type { Issue } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { mentionIssue } from '~/sessions/repo/repoNudges';
import { MoreFiles, RepoChangeRow } from '~/sessions/repo/rows';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';

interface ChangesTabProps {
  repo: RepoState;
  issue: Issue | null;
  /**
   * Takes the finished sentence. The commit request may end with a mention of the thread's issue,
   * which is empty unless that issue has a repository and number on the forge.
   */
  ask: (text: string) => void;
  onOpen: (file: ChangedFile) => void;
}

/** The files that are not committed yet, and the keys that ask the agent to commit and push. */
export function ChangesTab({ repo: { files, more, ahead }, issue, ask, onOpen }: ChangesTabProps) {
  const t = useTranslate();
  // Chooses between the list and the text for a clean repository. The keys and their note appear
  // if there are files or commits ahead, so a clean repository with `ahead` at 2 shows the push
  // key alone.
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
