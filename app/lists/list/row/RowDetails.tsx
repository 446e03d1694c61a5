/*
 * Draws the text under a row's title in two independent parts: RowDetails tells where the
 * conversation lives and what holds it up, RowMarks what has been done with it. Both take the row
 * itself and the rooms that it stands for. Project, tags, pin and issue come from the row, while
 * network names, toggles and unsent messages are gathered over the rooms. The small components
 * each turn one fact into a mark, and some return null when there is nothing to tell.
 */
import { Pin } from 'lucide-react';
import type { ReactNode } from 'react';
import { agentLabel } from '~/core/model/harnesses';
import type { Issue, MovePending, Mute, SessionRow } from '~/core/model/sessionRow';
import { useServerNow } from '~/core/net/routing/serverClock';
import { backMarkLabel, muteLabel, quietLabel } from '~/core/sessions/holds/holdLabels';
import { useQuietMarks } from '~/core/sessions/holds/holds';
import { projectLabel } from '~/core/sessions/projects';
import { harnessOf, hasChanges, isRoom, rowNetworkName } from '~/core/sessions/rows/rowKinds';
import { useUnsentMark } from '~/core/sessions/sends/sends';
import { formatItems, type Translate, useTranslate } from '~/i18n/runtime';
import { useSharedToggles } from '~/sessions/menu/rowTarget';
import { issueDoneDate, quotaPauseText } from '~/sessions/stateTexts';
import { CiDot } from '~/shell/controls/CiDot';

/** Where a move goes: its project, else its folder. */
const moveLabel = ({ project, cwd }: Pick<MovePending, 'project' | 'cwd'>, t: Translate) =>
  projectLabel(project || cwd || '', undefined, t);

/** What a thread waits for, or what went wrong with it. */
function HoldUp({ row: { quota, move_pending: pending, move_failed: failed } }: { row: SessionRow }) {
  const t = useTranslate();
  // The first match wins, so a row shows one hold-up at a time: a quota pause hides a waiting
  // move, and a waiting move hides a failed one. A row with both quota and move_pending set says
  // nothing about the move.
  if (quota) return <span className="row-warning">{quotaPauseText(t, quota)}</span>;
  if (pending) {
    return (
      <span className="row-warning" title={pending.why_waiting ?? undefined}>
        {t('threads.moveWaiting', { project: moveLabel(pending, t) })}
      </span>
    );
  }
  if (!failed) return null;
  return (
    <span className="failed" title={failed.error ?? undefined}>
      {t('threads.moveFailed', { project: moveLabel(failed, t) })}
    </span>
  );
}

interface RowDetailsProps {
  row: SessionRow;
  /** All the rooms that the row stands for. */
  rooms: SessionRow[];
  /**
   * Drops the row's own project name. A waiting or failed move still names its target.
   */
  hideProject: boolean;
}

/** A row's second line: where the conversation lives and how it is filed. */
export function RowDetails({ row, rooms, hideProject }: RowDetailsProps) {
  const t = useTranslate();
  const { project } = row;
  // Rooms on the same network share one name: rooms on A, B and A give A and B, in the order first
  // met. The names also serve as React keys, which must differ. A row that is not a room shows its
  // agent instead.
  const services = isRoom(row) ? [...new Set(rooms.map(rowNetworkName))] : [agentLabel(harnessOf(row))];
  return (
    <span className="row-details">
      {services.map((service) => (
        <span key={service} className="row-service">
          {service}
        </span>
      ))}
      {row.server?.name && <span data-testid="row-server">{row.server.name}</span>}
      {row.frozen?.host && <span data-testid="row-frozen">{t('thread.frozen.badge', { host: row.frozen.host })}</span>}
      {project && !hideProject && <span>{projectLabel(project, undefined, t)}</span>}
      {[...new Set(row.tags)].map((tag) => (
        <span key={tag}>{`#${tag}`}</span>
      ))}
      <HoldUp row={row} />
    </span>
  );
}

const PinMark = ({ label }: { label: string }) => (
  <span className="pin-mark" role="img" aria-label={label} title={label} data-testid="pin-mark">
    <Pin size="1.1em" aria-hidden />
  </span>
);

function ChangesMark({ changes }: Pick<SessionRow, 'changes'>) {
  const t = useTranslate();
  // A missing count reads as zero, and zero is left out of both texts. With 3 files and 0 commits
  // the row shows '±3', with 3 and 2 it shows '±3 ↑2'.
  const files = changes?.files ?? 0;
  const commits = changes?.commits ?? 0;
  // The visible signs are terse, so the same counts in words serve as the tooltip and as the name
  // for screen readers.
  const label = formatItems([
    files > 0 && t('threads.changesFiles', { count: files }),
    commits > 0 && t('threads.changesCommits', { count: commits }),
  ]);
  return (
    <span className="row-mark" role="img" aria-label={label} title={label} data-testid="changes-mark">
      {[files > 0 && `±${files}`, commits > 0 && `↑${commits}`].filter(Boolean).join(' ')}
    </span>
  );
}

function IssueMark({ issue, markDone }: { issue: Issue; markDone: boolean }) {
  const t = useTranslate();
  const { state, forge } = issue;
  // An open issue shows whatever markDone says, a done one needs markDone, and any other state
  // draws nothing.
  if (state !== 'open' && !(state === 'done' && markDone)) return null;
  // A missing number, or 0, falls back to the text without one.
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
function MuteMark({ mute, session }: { mute: Mute; session: string }) {
  const t = useTranslate();
  const now = useServerNow(60, session);
  // A mute whose end is null does not run out, so its mark stays. With an end of 1000 the mark
  // shows at 999 and is gone at 1000.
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
  const { muted, quiet, remind } = useSharedToggles(rooms);
  // A reminder is marked until it is due, so one that has come round leaves no text here.
  const { isReminderDue } = useQuietMarks();
  // False for a sealed row, which skips the mark below. Reminder, quiet and mute carry the same
  // test, while pin, draft and changes show on sealed rows too.
  const issue = !sealed && row.issue;
  // Asks about all the rooms at once, so a draft in a room other than the row's own can mark the
  // row. The value 'failed' gets its own text, and other truthy values read as a draft.
  const unsent = useUnsentMark(rooms.map(({ session }) => session));
  return (
    <span className="row-marks">
      {row.top ? <PinMark label={t('threads.pinnedMark')} /> : null}
      {sealed && <span className="row-mark">{t('thread.sealedBadge')}</span>}
      {markArchived && <span className="row-mark">{t('threads.archived')}</span>}
      {unsent && <span className="row-mark draft">{t(unsent === 'failed' ? 'threads.notSent' : 'threads.draft')}</span>}
      {!sealed && remind && !isReminderDue(row.session, remind) && (
        <span className="row-mark">{backMarkLabel(t, remind)}</span>
      )}
      {hasChanges(row) && <ChangesMark changes={row.changes} />}
      {issue && <IssueMark issue={issue} markDone={markDone} />}
      {!sealed && quiet && <span className="row-mark">{quietLabel(t, quiet)}</span>}
      {!sealed && muted && <MuteMark mute={muted} session={row.session} />}
      {children}
    </span>
  );
}
