import type { BackgroundWork } from '~/core/sessions/reads/listAnswers';
import type { Translate } from '~/i18n/runtime';

type Counts = Pick<BackgroundWork, 'agents' | 'commands'> | null | undefined;

/** Whether a session has background agents or commands running. */
export const hasBackgroundWork = (work: Counts): boolean => Boolean(work && (work.agents > 0 || work.commands > 0));

/** A waiting session counts as working while it has background work. */
export const effectiveState = (state: string, work: Counts) =>
  state === 'waiting' && hasBackgroundWork(work) ? 'working' : state;

/** What runs, in words: "2 agents, 1 command". */
export function backgroundText(t: Translate, work: Counts): string {
  const { agents = 0, commands = 0 } = work ?? {};
  const parts = [
    agents > 0 && t('threads.bgAgents', { count: agents }),
    commands > 0 && t('threads.bgCommands', { count: commands }),
  ];
  return parts.filter(Boolean).join(', ');
}

export function withBackgroundText(label: string, t: Translate, work: Counts): string {
  const text = backgroundText(t, work);
  return text ? `${label} · ${text}` : label;
}

export const withBackgroundCount = (label: string, work: Counts) =>
  work && hasBackgroundWork(work) ? `${label}+${work.agents + work.commands}` : label;
