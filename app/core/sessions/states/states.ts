import { serverStore } from '~/core/pairing/serverStore';
import type { BackgroundWork, RestartHold, SessionStates } from '~/core/sessions/reads/listAnswers';
import { sameJson } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { effectiveState, hasBackgroundWork } from './backgroundWork';

/** Each live session's state: "approval", "working", "waiting" or another server-defined value. */
export type StateMap = Readonly<Record<string, string>>;

const backgroundWork = serverStore<ReadonlyMap<string, BackgroundWork>>(new Map());
const approvalTimes = serverStore<ReadonlyMap<string, number>>(new Map());

/** Stores a response's background work and question times, and returns each session's state. */
export function processStates({ sessions }: SessionStates): StateMap {
  const background = new Map<string, BackgroundWork>();
  const approvals = new Map<string, number>();
  const states: [string, string][] = [];
  for (const { session, state, asked_at, background: work } of sessions) {
    if (state === 'approval' && asked_at) approvals.set(session, asked_at);
    if (work && hasBackgroundWork(work)) background.set(session, work);
    states.push([session, effectiveState(state, work)]);
  }
  backgroundWork.set(background);
  approvalTimes.set(approvals);
  return Object.fromEntries(states);
}

/** A session's background work, if any. */
export const useBackgroundWork = (session: string) => useStore(backgroundWork, (work) => work.get(session));

/** Since when a session's question waits, in seconds. */
export const useApprovalAskedAt = (session: string) => useStore(approvalTimes, (times) => times.get(session));

const restart = serverStore<RestartHold | null>(null);

export const setRestartHold = (hold: RestartHold | null) => restart.set((now) => (sameJson(now, hold) ? now : hold));

/** The restart that the server holds back until its threads are done, if one is due. */
export const useServerRestart = () => useStore(restart);
