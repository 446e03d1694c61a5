/*
 * Shows a few suggestions about the state of the repository as cards. The candidates come from
 * repoNudges, those that the user put off for this session drop out, and the rest is cut to a
 * small number. A card's main key either asks a prepared question or sets the state of the issue.
 */
import type { RepoState } from '~/core/api/conversations/repository';
import { isNudgeNotNow, markNudgeNotNow, useHiddenNudges } from '~/core/git/nudges';
import type { Issue } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { mentionIssue, type Nudge, repoNudges } from './repoNudges';

/**
 * The cut comes after the filter, so putting off one card lets the next candidate move up.
 */
const maxCards = 2;

interface GitNudgesProps {
  session: string;
  changes: RepoState;
  issue: Issue | null;
  ask: (text: string) => void;
  /** Without it, suggestions about the issue are left out. */
  onIssue?: (state: 'open' | 'done') => void;
}

/** The suggestion cards of the repository sheet. */
export function GitNudges({ session, changes, issue, ask, onIssue }: GitNudgesProps) {
  const t = useTranslate();
  const hidden = useHiddenNudges();
  // A suggestion without a question needs onIssue to do anything, so it is kept only if that
  // callback is given.
  const shown = repoNudges(changes, issue)
    .filter(({ id, act }) => !isNudgeNotNow(session, id, hidden) && ('ask' in act || onIssue))
    .slice(0, maxCards);
  if (shown.length === 0) return null;

  // The ref is written after the spread, so it wins over a ref in the suggestion's own values.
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
