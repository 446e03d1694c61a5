import { useEffect } from 'react';
import { cacheStates, listsForgotten, loadCachedStates } from '~/core/cache/lists';
import { noticesFromStates } from '~/core/notices/raise';
import { sessionTitle } from '~/core/sessions/knownSessions';
import { fetchSessionStates } from '~/core/sessions/reads/across';
import { type Poller, startPoller } from '~/lib/async/poller';
import { sameJson } from '~/lib/data/records';
import { createStore, useStore } from '~/lib/store';
import { processStates, type StateMap, setRestartHold } from './states';
import { unheardFromPoll } from './unheard';

const pollMs = 5_000;
const noStates: StateMap = {};
const states = createStore(noStates);
let followers = 0;
let poller: Poller | undefined;

async function readStates(): Promise<void> {
  const askedAt = Date.now();
  const asked = listsForgotten.get();
  const answer = await fetchSessionStates().catch(() => undefined);
  if (!answer || listsForgotten.get() !== asked) return;
  cacheStates(answer);
  unheardFromPoll(answer.unheard, askedAt);
  setRestartHold(answer.restart ?? null);
  const next = processStates(answer);
  const titles = Object.fromEntries(answer.sessions.map(({ session, title }) => [session, title]));
  noticesFromStates(next, sessionTitle, titles);
  states.set((now) => (sameJson(now, next) ? now : next));
}

/** Shows how they stood at the last start, until a server has answered. */
async function recallStates(): Promise<void> {
  const last = await loadCachedStates();
  if (last && states.get() === noStates) states.set(processStates(last));
}

listsForgotten.subscribe(() => {
  states.set(noStates);
  poller?.runNow();
});

/** However many screens ask how the sessions stand, they are asked for once. */
function followStates(): () => void {
  followers += 1;
  poller ??= startPoller(readStates, () => pollMs);
  if (states.get() === noStates) void recallStates();
  return () => {
    followers -= 1;
    if (followers) return;
    poller?.stop();
    poller = undefined;
  };
}

/** How each live session stands, as the servers last said. They are asked while `enabled` and the page is visible. */
export function useSessionStates(enabled = true): StateMap {
  useEffect(() => (enabled ? followStates() : undefined), [enabled]);
  return useStore(states);
}
