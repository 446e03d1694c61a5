/*
 * Shows a forge issue's link and, if it has a pull request, a second line with that one's link,
 * state and checks.
 */
import { forgeIssueRef } from '~/core/git/forge';
import type { Issue } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { CiChip } from '~/sessions/repo/CiChip';
import { ForgeLink } from '~/sessions/repo/ForgeLink';
import './sheets.css';

/**
 * Only these two states have their own text. Any other, or a missing one, is shown as open. Draft
 * is added behind the state, so an open draft shows both words.
 */
const pullRequestStates = { merged: 'thread.issuePrMerged', closed: 'thread.issuePrClosed' } as const;

/** An issue as the forge has it, with its pull request and that one's checks. */
export function IssueForgeView({ forge }: { forge: NonNullable<Issue['forge']> }) {
  const t = useTranslate();
  // `repo` and `number` can be absent; the reference is then built from an empty name and 0. The
  // closed hint goes by the issue's `state`, not the pull request's.
  const { repo, number, url, state, pr } = forge;
  return (
    <div className="issue-forge" data-testid="issue-forge">
      <p>
        <ForgeLink url={url} testId="issue-forge-link">
          {t('thread.issueOpenForge', { ref: forgeIssueRef(repo ?? '', number ?? 0) })}
        </ForgeLink>
        {state === 'closed' && <span className="hint">{t('thread.issueForgeClosed')}</span>}
      </p>
      {pr && (
        <p data-testid="issue-pr">
          <ForgeLink url={pr.url}>{t('thread.issuePr', { number: String(pr.number ?? '') })}</ForgeLink>
          <span className="hint">
            {t(own(pullRequestStates, pr.state ?? '') ?? 'thread.issuePrOpen')}
            {pr.draft && ` · ${t('thread.issuePrDraft')}`}
          </span>
          <CiChip ci={pr.ci} testId="issue-pr-ci" />
        </p>
      )}
    </div>
  );
}
