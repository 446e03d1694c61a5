/*
 * Shows whether a thread is tracked as an issue and offers the changes that fit its present state.
 * The state is derived from `current` on each render, and a click only reports the wanted state
 * through `onPick`. If the issue is on a forge, its link, pull request and checks appear above the
 * menu.
 */
import { forgeIssueRef } from '~/core/model/git/forge';
import type { Issue } from '~/core/model/sessionRow';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { CiChip, ForgeLink } from '~/sessions/repo/ForgeLink';
import { issueDoneDate } from '~/sessions/stateTexts';
import { MenuItem } from '~/shell/overlay/MenuItem';
import './sheets.css';

/**
 * Texts for pull requests that are no longer open; a state without an entry here gets the open
 * text.
 */
const pullRequestStates = { merged: 'thread.issuePrMerged', closed: 'thread.issuePrClosed' } as const;

/** An issue as the forge has it, with its pull request and that one's checks. */
function IssueForgeView({ forge }: { forge: NonNullable<Issue['forge']> }) {
  const t = useTranslate();
  // Only `pr` decides whether the second line appears. Its own missing `state` or `number` becomes
  // an empty string.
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

/**
 * Null stands for a thread that is not tracked, both as the present state and as the one asked
 * for.
 */
type IssueState = 'open' | 'done' | null;

interface IssueSheetProps {
  title: string;
  /**
   * Null when the thread is not tracked yet.
   */
  current: Issue | null;
  /** A null state stops tracking; `toForge` also files the issue on the forge. */
  onPick: (state: IssueState, toForge: boolean) => void;
  onClose: () => void;
}

/** Tracks a thread as an issue, and changes that issue's state. */
export function IssueSheet({ title, current, onPick, onClose }: IssueSheetProps) {
  const t = useTranslate();
  const label = t('thread.issueTitle');
  // Without an issue this is null. With one, every state other than `done` counts as open, so
  // exactly one of the track, done and reopen items is shown.
  const state = current && (current.state === 'done' ? 'done' : 'open');
  // Builds one menu item. `toForge` is false unless given, so plain state changes do not ask for
  // filing.
  const item = (text: TextKey, testId: string, next: IssueState, toForge = false) => (
    <MenuItem data-testid={testId} onClick={() => onPick(next, toForge)}>
      {t(text)}
    </MenuItem>
  );
  // An open issue with `can_forge` and no `forge` yet offers done, filing and stop, in that order.
  // Filing passes the present `state`, so it does not change it; that state cannot be null there,
  // since the item needs `current`. Passing null would mean stop tracking.
  return (
    <ChoiceSheet label={label} title={title} onClose={onClose}>
      <p className="hint">
        {current && (
          <strong>
            {state === 'done'
              ? t('thread.issueIsDone', { date: issueDoneDate(current) })
              : t('thread.issueIsOpen')}{' '}
          </strong>
        )}
        {t('thread.issueNote')}
      </p>
      {current?.forge && <IssueForgeView forge={current.forge} />}
      <ChoiceMenu label={label} testId="issue-sheet">
        {state === null && item('thread.issueTrack', 'issue-track', 'open')}
        {state === 'open' && item('thread.issueDone', 'issue-done', 'done')}
        {state === 'done' && item('thread.issueReopen', 'issue-reopen', 'open')}
        {current?.can_forge && !current.forge && item('thread.issueToForge', 'issue-to-forge', state, true)}
        {current && item('thread.issueStop', 'issue-stop', null)}
      </ChoiceMenu>
    </ChoiceSheet>
  );
}
