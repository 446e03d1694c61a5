import type { Issue, SessionRow } from '~/core/model/sessionRow';
import { serverTime } from '~/core/net/routing/serverClock';
import type { BackgroundWork } from '~/core/sessions/reads/listAnswers';
import { hasBackgroundWork } from '~/core/sessions/reads/states';
import { formatDate, formatItems, type Translate } from '~/i18n/runtime';

type Counts = Pick<BackgroundWork, 'agents' | 'commands'> | null | undefined;

/** What runs, in words: "2 agents, 1 command". */
export function backgroundText(t: Translate, work: Counts): string {
  const { agents = 0, commands = 0 } = work ?? {};
  return formatItems([
    agents > 0 && t('threads.bgAgents', { count: agents }),
    commands > 0 && t('threads.bgCommands', { count: commands }),
  ]);
}

export function withBackgroundText(label: string, t: Translate, work: Counts): string {
  const text = backgroundText(t, work);
  return text ? `${label} · ${text}` : label;
}

export const withBackgroundCount = (label: string, work: Counts) =>
  work && hasBackgroundWork(work) ? `${label}+${work.agents + work.commands}` : label;

/** The status text for a thread that waits for its agent's usage limit to reset. */
export function quotaPauseText(t: Translate, { state, resets_at: at }: NonNullable<SessionRow['quota']>): string {
  if (state === 'resuming') return t('thread.quotaResuming');
  const time = new Date((at ?? 0) * 1_000);
  const isToday = time.toDateString() === new Date(serverTime()).toDateString();
  const day = isToday ? {} : ({ weekday: 'short', day: 'numeric', month: 'short' } as const);
  return t('thread.quotaPaused', { time: formatDate(time, { ...day, hour: 'numeric', minute: '2-digit' }) });
}

/** The day on which an issue was done; empty while it is not. */
export const issueDoneDate = ({ done }: Issue) =>
  done ? formatDate(done * 1_000, { day: 'numeric', month: 'short' }) : '';
