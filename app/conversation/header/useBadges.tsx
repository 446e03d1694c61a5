/*
 * Builds the ordered list of badges for a thread's header from the page context, the live context
 * usage and the background work. useBadges gathers these and makes one candidate per kind, which
 * is either falsy or a rendered element, then keeps the ones that have content. The marks a user
 * can set come from useMarkBadges and are left out on a sealed thread. Most badges that can be
 * pressed open a sheet through the page's openSheet, so no badge here changes the thread itself.
 */
import { Phone } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { useThreadBackground } from '~/conversation/agents/ThreadTasks';
import { type ThreadSheet, useLiveField, useThreadPage } from '~/conversation/context/pageContext';
import { contextFullPercent, contextHint, contextPercent } from '~/conversation/header/contextWindow';
import { backMarkLabel, muteLabel, quietLabel } from '~/core/sessions/holds/holdLabels';
import { useQuietMarks } from '~/core/sessions/holds/holds';
import type { BackgroundWork } from '~/core/sessions/reads/listAnswers';
import { isRoom, speechLevelOf } from '~/core/sessions/rows/rowKinds';
import type { ContextUse } from '~/core/thread/state';
import { formatNumber, type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';
import { clip } from '~/lib/text';
import { speechBadgeKey } from '~/sessions/speechLevels';
import { backgroundText } from '~/sessions/stateTexts';
import { CiDot } from '~/shell/controls/CiDot';
import '~/conversation/header/context.css';

/** A badge that says how full the agent's context window is. */
function ContextMeter({ context, onOpen }: { context: ContextUse; onOpen: () => void }) {
  const t = useTranslate();
  // A whole number capped at 100: 130,000 used of a 200,000 window gives 65, which is below
  // contextFullPercent (80), so the meter does not get the "full" class. The same number feeds the
  // CSS variable and the label, so bar and text agree.
  const pct = contextPercent(context);
  return (
    <button
      type="button"
      className={classNames('badge context-meter', pct >= contextFullPercent && 'full')}
      style={{ '--used': `${pct}%` } as CSSProperties}
      data-testid="context-meter"
      title={contextHint(t, context)}
      onClick={onOpen}
    >
      {formatNumber(pct / 100, { style: 'percent' })} {t('thread.contextWord')}
    </button>
  );
}

/**
 * States with a translated label. StateBadge also uses a state listed here as a CSS class, so a
 * new key needs both a text and a style.
 */
const threadStateLabels: Record<string, TextKey> = {
  working: 'thread.stateWorking',
  waiting: 'thread.stateWaiting',
  approval: 'thread.stateApproval',
  live: 'thread.stateLive',
  ended: 'thread.stateEnded',
};

/**
 * Only these states turn the badge into a button; "live" and "ended" stay plain text even in a
 * project.
 */
const listedStates = ['waiting', 'working', 'approval'];

/** The thread's state. In a project it opens the project's other threads in that state. */
function StateBadge({ state, background }: { state: string; background: BackgroundWork | null }) {
  const t = useTranslate();
  const { project, openSheet } = useThreadPage();
  // A state without an entry still gets a badge: its raw name, clipped by clip(state, 20), stands
  // in for the label.
  const key = own(threadStateLabels, state);
  const label = key ? t(key) : clip(state, 20);
  // Background work is mentioned only while the thread is working. In other states this is the
  // empty string, which also keeps the badge on one line.
  const work = state === 'working' ? backgroundText(t, background) : '';
  // The state becomes a class only when it has a label, so an unknown name never reaches the class
  // list.
  const className = classNames('badge', key && state, work !== '' && 'two-lines');
  const content = work ? (
    <span title={`${label} · ${work}`}>
      {label} <small>{work}</small>
    </span>
  ) : (
    label
  );
  // Without a project there are no sibling threads to show, so the badge is a plain span. In a
  // project, "approval" gives a button and "ended" a span.
  if (!project || !listedStates.includes(state)) return <span className={className}>{content}</span>;
  return (
    <button
      type="button"
      className={className}
      title={t('thread.statusHint')}
      onClick={() => openSheet({ name: 'projectState' })}
    >
      {content}
    </button>
  );
}

export interface Badge {
  /**
   * Names the badge by its key in the object that useBadges builds, such as "state" or "mute".
   */
  kind: string;
  content: ReactNode;
}

interface SheetBadgeProps {
  sheet: ThreadSheet;
  title: string;
  className?: string;
  testId?: string;
  children: ReactNode;
}

/** A badge that opens the sheet in which it is changed. */
function SheetBadge({ sheet, title, className, testId, children }: SheetBadgeProps) {
  const { openSheet } = useThreadPage();
  return (
    <button
      type="button"
      className={classNames('badge', className)}
      title={title}
      data-testid={testId}
      onClick={() => openSheet(sheet)}
    >
      {children}
    </button>
  );
}

function CallBadge({ number }: { number: string }) {
  const t = useTranslate();
  const label = t('thread.callNumber', { number });
  // The icon is hidden from screen readers, so the label has to carry the number.
  return (
    <a className="badge call" href={`tel:${number}`} data-testid="thread-call" title={label} aria-label={label}>
      <Phone size="1.2em" aria-hidden />
    </a>
  );
}

/** What the user has set on a thread: mute, quiet, a reminder, an issue. */
function useMarkBadges() {
  const t = useTranslate();
  const { session, row } = useThreadPage();
  const { currentMute, holdOf, reminderOf, isReminderDue } = useQuietMarks();
  const mute = currentMute(row?.muted, session);
  const issue = row?.issue;
  // A hold that has a remind value gives no quiet badge below; only a hold without one does.
  const hold = holdOf(session, row?.quiet);
  // A reminder that is already due yields null, so its badge goes away once the time has come.
  const reminder = isReminderDue(session, row?.remind) ? null : reminderOf(session, row?.remind);
  // May be absent, for an issue without a forge entry; the open issue then gets the label without
  // a number.
  const number = issue?.forge?.number;
  return {
    mute: mute && (
      <SheetBadge sheet={{ name: 'action', action: 'mute' }} title={t('thread.muteTitle')} testId="mute-badge">
        {muteLabel(t, mute)}
      </SheetBadge>
    ),
    quiet: hold && !hold.remind && (
      <SheetBadge sheet={{ name: 'action', action: 'quiet' }} title={t('thread.quietTitle')} testId="quiet-badge">
        {quietLabel(t, hold)}
      </SheetBadge>
    ),
    remind: reminder && (
      <SheetBadge sheet={{ name: 'action', action: 'remind' }} title={t('thread.remindTitle')} testId="remind-badge">
        {backMarkLabel(t, reminder)}
      </SheetBadge>
    ),
    issue: issue?.state === 'open' && (
      <SheetBadge sheet={{ name: 'action', action: 'issue' }} title={t('thread.issueTitle')} testId="issue-badge">
        {number ? t('threads.issueMarkNumber', { number: String(number) }) : t('threads.issueMark')}
        <CiDot ci={issue.forge?.pr?.ci} />
      </SheetBadge>
    ),
  };
}

/** The header's badges, the most important first. */
export function useBadges(): Badge[] {
  const t = useTranslate();
  const { row, state, sealed, openSheet } = useThreadPage();
  const context = useLiveField('context');
  const background = useThreadBackground();
  // Called even for a sealed thread, because hooks must run in the same order on every render. The
  // sealed check comes later, where the result is spread.
  const marks = useMarkBadges();
  const level = speechLevelOf(row);
  // The badge appears only when the row has its own speech setting and speechBadgeKey returns a
  // text key for the level.
  const speechLabel = row?.speech_own && speechBadgeKey(level);
  const host = row?.frozen?.host;

  // The order of these keys is the order of the badges, since string keys like these are listed as
  // they were inserted. Moving an entry changes its rank; the spread marks come last.
  const all = {
    state: state && <StateBadge state={state} background={background} />,
    call: isRoom(row) && !sealed && row?.phone && <CallBadge number={row.phone} />,
    context: context && <ContextMeter context={context} onOpen={() => openSheet({ name: 'context' })} />,
    speech: speechLabel && (
      <SheetBadge sheet={{ name: 'action', action: 'speech' }} title={t('thread.speech')} className={`speech ${level}`}>
        {t(speechLabel)}
      </SheetBadge>
    ),
    sealed: sealed && <span className="badge">{t('thread.sealedBadge')}</span>,
    frozen: host && (
      <span className="badge" data-testid="frozen-badge" title={t('thread.frozen.hint', { host })}>
        {t('thread.frozen.badge', { host })}
      </span>
    ),
    archived: row?.archived && <span className="badge">{t('thread.archivedBadge')}</span>,
    ...(sealed ? {} : marks),
  };
  // Drops each falsy candidate, so undefined, null, false and '' leave no empty badge. With only a
  // state and a mute set, the result is those two, state first.
  return Object.entries(all).flatMap(([kind, content]) => (content ? [{ kind, content }] : []));
}
