/*
 * Holds the rows for unread replies, threads at work and recent threads, as the dashboard's
 * sections list them. Each row takes its entry as a prop and builds on the shared parts for links,
 * names and ages. Reply and recap texts pass through `previewText` together with the thread's row.
 * Two helpers keep state that changes on its own: the running time follows the server's clock, and
 * the recap measures whether it is cut off.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { overflows } from '~/conversation/header/useFittedTitle';
import type { SessionRow } from '~/core/model/sessionRow';
import { useServerNow } from '~/core/net/routing/serverClock';
import type { DashboardReply, DashboardWork } from '~/core/sessions/reads/dashboardAnswer';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import { useTranslate } from '~/i18n/runtime';
import { observeWidth } from '~/lib/dom/layout';
import { formatWorkingTime } from '~/lists/home/dashboardRules';
import { previewText } from '~/lists/list/row/previewText';
import { StateBadge } from '~/lists/list/row/stateMarks';
import { PlayingMark } from '~/speech/store/PlayingMark';
import { Age, LabelledDot, ProjectName, ServerChip, ThreadLink, titleOf } from './rowParts';

/** A reply that the user has not seen on this device. */
export function UnreadReplyRow({ reply, now, state }: { reply: DashboardReply; now: number; state?: string }) {
  const t = useTranslate();
  // The reply's own record is no session row, so the row is looked up by session; `previewText`
  // takes it along with the text.
  const row = useKnownSession(reply.session);
  const title = titleOf(reply);
  return (
    <li>
      <ThreadLink thread={reply} className="dash-row">
        <LabelledDot className="live" label={t('threads.newReply')} />
        <span className="dash-line">
          <span className="dash-title">{title}</span>
          <ServerChip server={reply.server} />
        </span>
        <span className="dash-line">
          <ProjectName project={reply.project} />
          <PlayingMark session={reply.session} />
          {state && <StateBadge session={reply.session} state={state} />}
          <Age at={reply.at} now={now} />
        </span>
        <span className="dash-text">{previewText(reply.text, row)}</span>
      </ThreadLink>
    </li>
  );
}

/**
 * Takes the whole work entry as props, because the clock is asked for by session. Both times are
 * the server's, so no correction for the device's clock is needed.
 */
function WorkingTime({ session, since }: DashboardWork) {
  const t = useTranslate();
  // The difference is the time worked so far: a server time of 5,090 and a `since` of 5,000 give
  // 90.
  const time = formatWorkingTime(t, useServerNow(1, session) - since);
  const label = t('home.workingFor', { time });
  return (
    <span className="dash-age" role="timer" aria-label={label} title={label}>
      {time}
    </span>
  );
}

/** A thread whose agent is at work, and the step that it is on. */
export function WorkingRow({ work }: { work: DashboardWork }) {
  const t = useTranslate();
  const title = titleOf(work);
  // With a `count` of 0 the step count is left out, and with a `since` of 0 the timer, which would
  // otherwise count from the epoch.
  const { count, since } = work;
  return (
    <li>
      <ThreadLink thread={work} className="dash-row">
        <LabelledDot className="working" label={t('home.working')} />
        <span className="dash-line">
          <span className="dash-title">{title}</span>
          <ProjectName project={work.project} />
          <ServerChip server={work.server} />
        </span>
        <span className="dash-line">
          <span className="dash-step">{work.current || t('home.thinking')}</span>
          {count > 0 && <span className="dash-steps">{` · ${t('home.stepCount', { count })}`}</span>}
          <PlayingMark session={work.session} />
          {since > 0 && <WorkingTime {...work} />}
        </span>
      </ThreadLink>
    </li>
  );
}

/** Unfolds on a press if it doesn't fit its two lines. */
function RecapText({ text }: { text: string }) {
  // Wraps the text in both its forms, so the observed element stays the same when plain text
  // becomes a button or the reverse.
  const area = useRef<HTMLDivElement>(null);
  // Starts as false, so the text is plain until a measurement finds it cut off.
  const [isCut, setIsCut] = useState(false);
  const [expanded, setExpanded] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text fits or not
  useLayoutEffect(() => {
    const box = area.current;
    // Skips unfolded text, which the selector doesn't match. Measured then, it would fit, `isCut`
    // would become false, and the button to fold it would vanish.
    const measure = () => {
      const folded = box?.querySelector(':not([aria-expanded="true"]) > .dash-text');
      if (folded) setIsCut(overflows(folded));
    };
    // Returns the observer's cleanup, which runs before another text is measured and on unmount.
    return box ? observeWidth(box, measure) : undefined;
  }, [text]);
  // Both branches use the same element with the same class, because `measure` looks it up by that
  // class whether it stands in the area or in the folded button.
  const words = <span className="dash-text">{text}</span>;
  return (
    <div ref={area} className="recap-text">
      {isCut ? (
        <button type="button" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
          {words}
        </button>
      ) : (
        words
      )}
    </div>
  );
}

/** A recent thread and where it stands. Its title opens it; its recap unfolds. */
export function RecapRow({ row, now }: { row: SessionRow; now: number }) {
  // The recap is optional: a missing one becomes an empty string, and an empty preview becomes the
  // "no recap" text. A sealed thread shows neither, and has a fixed text in place of its title.
  const t = useTranslate();
  return (
    <li className="dash-recap">
      <div className="dash-line">
        <ThreadLink thread={row}>{row.sealed && t('threads.sealedTitle')}</ThreadLink>
        <ProjectName project={row.project} />
        <ServerChip server={row.server} />
        <PlayingMark session={row.session} />
        <span className="dash-end">
          {row.live && <span className="badge waiting">{t('home.live')}</span>}
          {!row.live && row.rested && <span className="badge">{t('home.resting')}</span>}
          <Age at={row.at} now={now} />
        </span>
      </div>
      {!row.sealed && <RecapText text={previewText(row.recap?.text ?? '', row) || t('home.noRecap')} />}
    </li>
  );
}
