/*
 * Draws a thread at work as one link, with its current step, the number of steps and a running
 * time. `WorkingRow` moves the start time to the device's clock by adding `skew`; `WorkingTime`
 * then counts from it with a ticker.
 */
import type { DashboardWork } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { PlayingMark } from '~/speech/store/PlayingMark';
import { LabelledDot, ProjectName, ServerChip, ThreadLink, useThreadTitle } from './rowParts';
import { formatWorkingTime } from './rowTexts';

/** `since` is on the device's clock, in seconds. */
function WorkingTime({ since }: { since: number }) {
  const t = useTranslate();
  // The ticker is in milliseconds, `since` in seconds. A tick of 1,061,000 with a `since` of 1,000
  // gives 61 seconds, shown as 1m 01s. A start slightly in the future gives 0 seconds, as the
  // formatter cuts off negative values.
  const time = formatWorkingTime(t, useTicker(true, 1_000) / 1_000 - since);
  const label = t('home.workingFor', { time });
  return (
    <span className="dash-age" role="timer" aria-label={label} title={label}>
      {time}
    </span>
  );
}

/** A thread whose agent is at work, and the step that it is on. */
export function WorkingRow({ work, skew }: { work: DashboardWork; skew: number }) {
  const t = useTranslate();
  const title = useThreadTitle(work);
  // A `since` of 0 stands for no start time and hides the timer. The test must come before `skew`
  // is added, or 0 would turn into a time.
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
          {since > 0 && <WorkingTime since={since + skew} />}
        </span>
      </ThreadLink>
    </li>
  );
}
