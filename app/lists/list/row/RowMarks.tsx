/*
 * Draws the marks that show how a conversation in a list has been treated. RowMarks collects what
 * it needs from the row, from the toggles shared by the rooms and from the overrides, and leaves
 * changes, issue and mute to small components, of which the last two may draw nothing. A sealed
 * row keeps its pin, draft and change marks but loses those for reminder, issue, quiet and mute.
 */
import { Pin } from 'lucide-react';
import type { ReactNode } from 'react';
import { hasDraft } from '~/core/sessions/drafts/drafts';
import { backMarkLabel, quietLabel } from '~/core/sessions/holds/holdLabels';
import { muteLabel } from '~/core/sessions/holds/mutes';
import { issueDoneDate, useOverrides } from '~/core/sessions/overrides';
import { hasChanges } from '~/core/sessions/rowKinds';
import type { Issue, Mute, SessionRow } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { useNow } from '~/lib/clock';
import { nowSeconds } from '~/lib/time';
import { useSharedToggles } from '~/sessions/actions/rowTarget';
import { CiDot } from '~/shell/controls/git/CiDot';

const PinMark = ({ label }: { label: string }) => (
  <span className="pin-mark" role="img" aria-label={label} title={label} data-testid="pin-mark">
    <Pin size="1.1em" aria-hidden />
  </span>
);

/**
 * Does not test for an empty result itself: RowMarks draws it once hasChanges has agreed.
 */
function ChangesMark({ changes }: Pick<SessionRow, 'changes'>) {
  const t = useTranslate();
  const files = changes?.files ?? 0;
  const commits = changes?.commits ?? 0;
  // Counts of zero become false and are filtered out before the join, so no stray comma remains: 2
  // files and 1 commit give two phrases with a comma between them, 0 files and 1 commit just the
  // second phrase.
  const label = [
    files > 0 && t('threads.changesFiles', { count: files }),
    commits > 0 && t('threads.changesCommits', { count: commits }),
  ]
    .filter(Boolean)
    .join(', ');
  return (
    <span className="row-mark" role="img" aria-label={label} title={label} data-testid="changes-mark">
      {[files > 0 && `±${files}`, commits > 0 && `↑${commits}`].filter(Boolean).join(' ')}
    </span>
  );
}

function IssueMark({ issue, markDone }: { issue: Issue; markDone: boolean }) {
  const t = useTranslate();
  const { state, forge } = issue;
  // Done issues show where the list asks for them through markDone, open ones regardless, and a
  // state other than these two ends here.
  if (state !== 'open' && !(state === 'done' && markDone)) return null;
  const openLabel = forge?.number
    ? t('threads.issueMarkNumber', { number: String(forge.number) })
    : t('threads.issueMark');
  return (
    <span className="row-mark" data-testid="issue-mark">
      {state === 'open' ? openLabel : t('threads.issueDoneMark', { date: issueDoneDate(issue) })}
      {state === 'open' && <CiDot ci={forge?.pr?.ci} />}
    </span>
  );
}

/** Watches the time itself, since nothing else redraws a row when its mute runs out. */
function MuteMark({ mute }: { mute: Mute }) {
  const t = useTranslate();
  const now = useNow(60);
  // Null must be ruled out first: JavaScript compares it as 0, so a mute without an end would look
  // long past and lose its mark. An end equal to now already counts as over.
  if (mute.until !== null && mute.until <= now) return null;
  return (
    <span className="row-mark" data-testid="mute-mark">
      {muteLabel(t, mute)}
    </span>
  );
}

interface RowMarksProps {
  row: SessionRow;
  /** All the chats that it stands for. What is marked holds for all of them. */
  rooms: SessionRow[];
  sealed: boolean;
  markArchived: boolean;
  markDone: boolean;
  /** Stands at the end. */
  children: ReactNode;
}

/** What the user has done with a conversation: pinned it, put it off, silenced it, left a draft. */
export function RowMarks({ row, rooms, sealed, markArchived, markDone, children }: RowMarksProps) {
  const t = useTranslate();
  // Read over all the rooms, whereas the draft and the issue are looked up by the row's own
  // session.
  const { muted, quiet, remind } = useSharedToggles(rooms);
  const { issueOf } = useOverrides();
  const { session } = row;
  // The mark is drawn from what issueOf answers, not from row.issue directly. A sealed row gives
  // false, which skips the mark.
  const issue = !sealed && issueOf(session, row.issue);
  return (
    <span className="row-marks">
      {row.top ? <PinMark label={t('threads.pinnedMark')} /> : null}
      {sealed && <span className="row-mark">{t('thread.sealedBadge')}</span>}
      {markArchived && <span className="row-mark">{t('threads.archived')}</span>}
      {hasDraft(session) && <span className="row-mark draft">{t('threads.draft')}</span>}
      {!sealed && remind && remind.at > nowSeconds() && <span className="row-mark">{backMarkLabel(t, remind)}</span>}
      {hasChanges(row) && <ChangesMark changes={row.changes} />}
      {issue && <IssueMark issue={issue} markDone={markDone} />}
      {!sealed && quiet && <span className="row-mark">{quietLabel(t, quiet)}</span>}
      {!sealed && muted && <MuteMark mute={muted} />}
      {children}
    </span>
  );
}
