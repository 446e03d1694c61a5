import { useEffect } from 'react';
import { cacheStates, loadCachedStates } from '~/core/cache/lists';
import { noticesFromStates } from '~/core/notices/raise';
import { onServerChange, serverStore } from '~/core/pairing/serverStore';
import { sessionTitle } from '~/core/sessions/knownSessions';
import { fetchSessionStates } from '~/core/sessions/reads/across';
import type { SessionStates } from '~/core/sessions/reads/listAnswers';
import { startPoller } from '~/lib/async/poller';
import { whileUsed } from '~/lib/async/whileUsed';
import { sameJson } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { processStates, type StateMap, setRestartHold } from './states';
import { unheardFromPoll } from './unheard';

const pollMs = 5_000;
const noStates: StateMap = {};
const states = serverStore(noStates);

/** Stores the response to a request that was sent at `askedAt`. */
export function takeStates(answer: SessionStates, askedAt = Date.now()): void {
  cacheStates(answer);
  unheardFromPoll(answer.unheard, askedAt);
  setRestartHold(answer.restart ?? null);
  const next = processStates(answer);
  const titles = Object.fromEntries(answer.sessions.map(({ session, title }) => [session, title]));
  noticesFromStates(next, sessionTitle, titles);
  states.set((now) => (sameJson(now, next) ? now : next));
}

async function readStates(signal: AbortSignal): Promise<void> {
  const askedAt = Date.now();
  const answer = await fetchSessionStates(signal);
  if (!signal.aborted) takeStates(answer, askedAt);
}

/** Shows the states saved by an earlier run, until a server responds. */
async function recallStates(): Promise<void> {
  const last = await loadCachedStates();
  if (last && states.get() === noStates) states.set(processStates(last));
}

/** All subscribers share one poller. */
const joinPolling = whileUsed(() => {
  const poller = startPoller(readStates, () => pollMs);
  const unsubscribe = onServerChange(poller.runAgain);
  return () => {
    unsubscribe();
    poller.stop();
  };
});

function followStates(): () => void {
  if (states.get() === noStates) void recallStates();
  return joinPolling();
}

/** Whether any poll has told the states, in this run of the app or an earlier one. */
export const useStatesKnown = () => useStore(states, (known) => known !== noStates);

/** Each live session's last known state. Polls while `enabled` and the page is visible. */
export function useSessionStates(enabled = true): StateMap {
  useEffect(() => (enabled ? followStates() : undefined), [enabled]);
  return useStore(states);
}
