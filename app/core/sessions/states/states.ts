import { listsForgotten } from '~/core/cache/lists';
import type { BackgroundWork, RestartHold, SessionStates } from '~/core/sessions/reads/listAnswers';
import { sameJson } from '~/lib/data/records';
import { createStore, useStore } from '~/lib/store';
import { effectiveState, hasBackgroundWork } from './backgroundWork';

/** How each live session stands: "approval", "working", "waiting" or another word of its server. */
export type StateMap = Readonly<Record<string, string>>;

let background = new Map<string, BackgroundWork>();
let approvals = new Map<string, number>();

/** Takes an answer's background work and questions over, and tells how the sessions stand. */
export function processStates({ sessions }: SessionStates): StateMap {
  background = new Map();
  approvals = new Map();
  const states: [string, string][] = [];
  for (const { session, state, asked_at, background: work } of sessions) {
    if (state === 'approval' && asked_at) approvals.set(session, asked_at);
    if (work && hasBackgroundWork(work)) background.set(session, work);
    states.push([session, effectiveState(state, work)]);
  }
  return Object.fromEntries(states);
}

/** What runs beside a session's turn, if anything does. */
export const backgroundOf = (session: string) => background.get(session);

/** Since when a session's question waits, in seconds. */
export const approvalAskedAt = (session: string) => approvals.get(session);

const restart = createStore<RestartHold | null>(null);

listsForgotten.subscribe(() => {
  background.clear();
  approvals.clear();
  restart.set(null);
});

export const setRestartHold = (hold: RestartHold | null) => restart.set((now) => (sameJson(now, hold) ? now : hold));

/** The restart that the server holds back until its threads are done, if one is due. */
export const useServerRestart = () => useStore(restart);
