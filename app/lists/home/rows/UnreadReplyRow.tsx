/*
 * Draws an unread reply as one link to its thread: title and server, then project, marks and age,
 * then the text. The whole row is the link, so nothing in it should be a control of its own.
 */
import type { DashboardReply } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { StateBadge } from '~/lists/list/row/stateMarks';
import { PlayingMark } from '~/speech/store/PlayingMark';
import { Age, LabelledDot, ProjectName, ServerChip, ThreadLink, useThreadTitle } from './rowParts';

/** A reply that the user has not seen on this device. */
export function UnreadReplyRow({ reply, now, state }: { reply: DashboardReply; now: number; state?: string }) {
  // `state` is optional, and without it the row has no badge. `reply.at` and `now` must be on the
  // same clock, because `Age` subtracts one from the other.
  const t = useTranslate();
  const title = useThreadTitle(reply);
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
        <span className="dash-text">{reply.text}</span>
      </ThreadLink>
    </li>
  );
}
