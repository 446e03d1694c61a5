/*
 * Builds the first page of the repository sheet from the state that the browser object has loaded.
 * Under the head come a summary of changes and commits, the suggestion cards, and the tabs for
 * changes, history and files. Nothing here opens a page directly: picking a file, a commit or a
 * count calls show on the browser with the name of the view and what it needs. Until the state
 * arrives, only the head and the load state are drawn.
 */
import { GitBranch } from 'lucide-react';
import type { RepoState } from '~/core/api/conversations/repository';
import { sumChanges } from '~/core/model/git/changes';
import { forgeName } from '~/core/model/git/forge';
import type { Issue } from '~/core/model/sessionRow';
import { inServerTime } from '~/core/net/routing/serverClock';
import { useTranslate } from '~/i18n/runtime';
import { SheetHead } from '~/shell/overlay/Sheet';
import { Button } from '~/shell/ui/Button';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Tabs } from '~/shell/ui/tabs/Tabs';
import { CiChip, ForgeLink } from './ForgeLink';
import { isNudgeNotNow, markNudgeNotNow, mentionIssue, type Nudge, repoNudges, useHiddenNudges } from './repoNudges';
import { ChangesTab, FilesTab, HistoryTab } from './repoTabs';
import { LineCounts } from './rows';
import type { RepoViewProps } from './useRepoBrowser';

/**
 * This limits the cards on screen, not the candidates: with three suggestions and the first put
 * off, the second and third are shown.
 */
const maxCards = 2;

/**
 * The changes and the issue decide which suggestions exist; the session is needed to remember
 * which of them were put off.
 */
interface GitNudgesProps {
  session: string;
  changes: RepoState;
  issue: Issue | null;
  ask: (text: string) => void;
  /** Without it, suggestions about the issue are left out. */
  onIssue?: (state: 'open' | 'done') => void;
}

/** The suggestion cards of the repository sheet. */
function GitNudges({ session, changes, issue, ask, onIssue }: GitNudgesProps) {
  const t = useTranslate();
  // The hidden set is read through a hook and handed to the filter below, which checks each
  // suggestion against it.
  const hidden = useHiddenNudges();
  // Filtering has to come before slicing. The other way round, suggestions that were put off would
  // use up the places and leave fewer cards than there could be.
  const shown = repoNudges(changes, issue, inServerTime(session))
    .filter(({ id, act }) => !isNudgeNotNow(session, id, hidden) && ('ask' in act || onIssue))
    .slice(0, maxCards);
  if (shown.length === 0) return null;

  // An act holds either the key of a question or a new state for the issue. The question is
  // translated with the suggestion's values plus a mention of the issue, and goes to ask as
  // finished text. The filter above has already dropped issue acts when there is no onIssue.
  const follow = ({ act, vars }: Nudge) =>
    'ask' in act ? ask(t(act.ask, { ...vars, ref: mentionIssue(t, issue) })) : onIssue?.(act.issue);
  return (
    <ul className="git-nudges" data-testid="git-nudges">
      {shown.map((nudge) => (
        <li key={nudge.id} data-testid="git-nudge" data-nudge={nudge.id}>
          <strong>{t(`nudge.${nudge.id}.title`, nudge.vars)}</strong>
          <p>{t(`nudge.${nudge.id}.why`, nudge.vars)}</p>
          <small>{t(`nudge.${nudge.id}.git`, nudge.vars)}</small>
          <KeyRow>
            <Key look="quiet" data-testid="git-nudge-later" onClick={() => markNudgeNotNow(session, nudge.id)}>
              {t('nudge.notNow')}
            </Key>
            <Key data-testid="git-nudge-go" onClick={() => follow(nudge)}>
              {t(`nudge.${nudge.id}.key`, nudge.vars)}
            </Key>
          </KeyRow>
        </li>
      ))}
    </ul>
  );
}

/**
 * The counts of changed files and of commits ahead are buttons, and onWho learns which of the two
 * was pressed. Commits behind are plain text, as there is no matching focus for them.
 */
function Summary({ repo, onWho }: { repo: RepoState; onWho: (focus: 'files' | 'commits') => void }) {
  const t = useTranslate();
  const { changed, ahead, behind, files, history, links, remote } = repo;
  // The sums cover just the files in the list, while the number of changed files comes from its
  // own field, so the two need not describe the same set.
  const [added, removed] = sumChanges(files);
  const changedText = t('thread.gitChanged', { count: changed });
  // The const assertion keeps 'button' as a literal type, which lets both pills take these shared
  // props by spreading.
  const whoKey = { type: 'button', title: t('thread.gitWhoOpen') } as const;
  // Zero counts are left out, except for changed files, which then turn from a button into a hint.
  // The chip takes the checks of the first commit in the history that has some: if the first entry
  // has none and the second does, it shows the second's. The compare link names 'main' when the
  // state gives no default branch.
  return (
    <div>
      <div className="repo-line">
        {changed > 0 ? (
          <Button {...whoKey} className="pill" data-testid="git-who-files" onClick={() => onWho('files')}>
            {changedText}
          </Button>
        ) : (
          <span className="hint">{changedText}</span>
        )}
        {added + removed > 0 && <LineCounts added={added} removed={removed} />}
        {ahead > 0 && (
          <Button {...whoKey} className="pill warn" data-testid="git-who-commits" onClick={() => onWho('commits')}>
            {t('thread.gitAhead', { count: ahead })}
          </Button>
        )}
        {behind > 0 && <span className="hint">{t('thread.gitBehind', { count: behind })}</span>}
      </div>
      <div className="repo-line">
        <CiChip ci={history.find(({ ci }) => ci)?.ci} testId="git-head-ci" />
        {links?.compare && (
          <ForgeLink url={links.compare} testId="git-compare-link">
            {t('thread.gitCompare', { branch: repo.default_branch || 'main' })}
          </ForgeLink>
        )}
        {links?.branch && (
          <ForgeLink url={links.branch} testId="git-branch-link">
            {t('thread.gitOpenOn', { forge: forgeName(remote) })}
          </ForgeLink>
        )}
      </div>
    </div>
  );
}

/**
 * The issue props pass through to the cards, and the issue also goes to the changes tab.
 */
interface MainViewProps extends RepoViewProps {
  issue: Issue | null;
  onIssue?: (state: 'open' | 'done') => void;
}

/** The branch and its counts, the suggestions, and the three tabs. */
export function MainView({ browser, issue, ask, onIssue, onClose }: MainViewProps) {
  const t = useTranslate();
  // The chosen tab belongs to the browser, so this view keeps no state of its own and only reports
  // a change through setTab.
  const { session, tab, setTab, show } = browser;
  const repo = browser.repo.data;
  // There are three titles: the general one before the state has loaded, then the branch name, or
  // the detached text when the loaded state has no branch.
  const title = (
    <>
      <GitBranch size="0.9em" aria-hidden /> {repo ? repo.branch || t('statusLine.detached') : t('thread.gitSheet')}
    </>
  );
  // Only the content of the chosen tab is mounted. The count on the changes tab adds the files
  // that are not in the list, so 200 listed and 35 more read as 235.
  return (
    <>
      <SheetHead title={title} onClose={onClose} />
      <LoadState of={browser.repo} />
      {repo && (
        <>
          <Summary repo={repo} onWho={(focus) => show({ name: 'who', focus })} />
          <GitNudges session={session} changes={repo} issue={issue} ask={ask} onIssue={onIssue} />
          <Tabs
            label={t('thread.gitSheet')}
            value={tab}
            tabs={[
              {
                value: 'changes',
                label: t('thread.gitTabChanges'),
                count: repo.files.length + repo.more,
                testId: 'git-tab-changes',
              },
              { value: 'history', label: t('thread.gitTabHistory'), testId: 'git-tab-history' },
              { value: 'files', label: t('thread.gitTabFiles'), testId: 'git-tab-files' },
            ]}
            onChange={setTab}
          />
          {tab === 'changes' && (
            <ChangesTab repo={repo} issue={issue} ask={ask} onOpen={(file) => show({ name: 'file', file })} />
          )}
          {tab === 'history' && <HistoryTab commits={repo.history} onOpen={(sha) => show({ name: 'commit', sha })} />}
          {tab === 'files' && <FilesTab browser={browser} />}
        </>
      )}
    </>
  );
}
