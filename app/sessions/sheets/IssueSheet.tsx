import { issueDoneDate } from '~/core/sessions/overrides';
import type { Issue } from '~/core/sessions/sessionRow';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { IssueForgeView } from './IssueForgeView';

type IssueState = 'open' | 'done' | null;

interface IssueSheetProps {
  title: string;
  current: Issue | null;
  /** A null state stops tracking; `toForge` also files the issue on the forge. */
  onPick: (state: IssueState, toForge: boolean) => void;
  onClose: () => void;
}

/** Tracks a thread as an issue, and changes that issue's state. */
export function IssueSheet({ title, current, onPick, onClose }: IssueSheetProps) {
  const t = useTranslate();
  const label = t('thread.issueTitle');
  const state = current && (current.state === 'done' ? 'done' : 'open');
  const item = (text: TextKey, testId: string, next: IssueState, toForge = false) => (
    <MenuItem data-testid={testId} onClick={() => onPick(next, toForge)}>
      {t(text)}
    </MenuItem>
  );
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
