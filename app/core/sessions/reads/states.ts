import { useEffect } from 'react';
import { useThreadServer } from '~/core/net/features/featureHooks';
import { homeServer } from '~/core/net/routing/threadServers';
import { mergedStore, onServerChange } from '~/core/servers/serverStore';
import { cacheStates, loadCachedStates } from '~/core/sessions/cachedLists';
import { answered, isAnswered } from '~/core/sessions/reads/answered';
import { type Poller, startPoller } from '~/lib/async/poller';
import { whileUsed } from '~/lib/async/whileUsed';
import { own, sameJson } from '~/lib/data/records';
import { derivedStore, useStore } from '~/lib/store';
import { mergeStates, requests } from './across';
import type { BackgroundWork, RestartHold, SessionStates } from './listAnswers';
import { mergedInOrder, type ServerPart, serverParts } from './serverParts';
import { unheardFromPoll } from './unheard';

type Counts = Pick<BackgroundWork, 'agents' | 'commands'> | null | undefined;

/** Whether a session has background agents or commands running. */
export const hasBackgroundWork = (work: Counts): boolean => Boolean(work && (work.agents > 0 || work.commands > 0));

/** A waiting session counts as working while it has background work. */
export const effectiveState = (state: string, work: Counts) =>
  state === 'waiting' && hasBackgroundWork(work) ? 'working' : state;

/** Each live session's state: "approval", "working", "waiting" or another server-defined value. */
export type StateMap = Readonly<Record<string, string>>;

const backgroundWork = mergedStore<ReadonlyMap<string, BackgroundWork>>(new Map());
const approvalTimes = mergedStore<ReadonlyMap<string, number>>(new Map());

/** A thread goes on by itself when its agents are done, but not because of a command, such as a server that it has started. */
const isAtWork = (state: string, work: Counts) => (state === 'waiting' && (work?.agents ?? 0) > 0 ? 'working' : state);

/** Stores a response's background work and question times, and returns each session's state. */
function processStates({ sessions }: SessionStates): StateMap {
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

/** The restarts that the servers hold back until their threads are done, by address. */
const restarts = mergedStore<Readonly<Record<string, RestartHold>>>({});

/** The restart that is due on the server of a thread; on the current one without a thread. */
export function useServerRestart(session?: string): RestartHold | undefined {
  const server = useThreadServer(session ?? '') ?? homeServer() ?? '';
  return useStore(restarts, (all) => own(all, server));
}

/** While a page shows the states, and while only notices need them. */
const [pollMs, noticePollMs] = [5_000, 15_000];
const noStates: StateMap = {};
const states = mergedStore(noStates);

/** An agent whose question the user has answered works on, though a list from before still says that it asks. */
const stateNow = (session: string, state: string, askedAt?: number) =>
  state === 'approval' && isAnswered(session, askedAt) ? 'working' : state;

const statesNow = derivedStore([states, approvalTimes, answered], () => {
  const read = states.get();
  const now = answered.get().flatMap(({ session }) => {
    const state = own(read, session);
    return state ? [[session, stateNow(session, state, approvalTimes.get().get(session))]] : [];
  });
  return now.length ? { ...read, ...Object.fromEntries(now) } : read;
});

/** Whether a server has told the states in this run of the app. */
const areTold = mergedStore(false);

/** Since when each open question waits, in seconds; undefined while only an earlier run of the app knows. */
export const openQuestions = derivedStore([statesNow, approvalTimes, areTold], () => {
  if (!areTold.get()) return undefined;
  const open = Object.entries(statesNow.get()).filter(([, state]) => state === 'approval');
  return new Map(open.map(([session]) => [session, approvalTimes.get().get(session) ?? 0]));
});

/** How many screens show the states. */
let readers = 0;

/** A thread's state in a poll's answer. */
export interface Turn {
  session: string;
  title: string;
  state: string;
  /** Since when its question waits, in seconds. */
  asked_at?: number;
}

/** What each server has answered last, for the notices. */
export const turnsTold = mergedStore<ReadonlyMap<string, Turn[]>>(new Map());

/** The answers that are in there. One stays its server's part until the next comes. */
const told = new WeakSet<SessionStates>();

/** Stores what the servers have answered so far, each for itself and all together. */
export function takeStates(answer: SessionStates, parts: ServerPart<SessionStates>[] = []): void {
  // What only the notices have asked for must not take the place of what the lists have saved.
  if (readers) cacheStates(answer);
  // Only the current server streams its counts.
  unheardFromPoll(answer.unheard, parts[0]?.askedAt);
  const due = answer.restarts ?? {};
  restarts.set((now) => (sameJson(now, due) ? now : due));
  const next = processStates(answer);
  for (const { server, res } of parts) {
    if (!res || told.has(res)) continue;
    told.add(res);
    const own = answer.sessions.filter((row) => !row.server || row.server.base === server.base);
    const turnOf = ({ state, ...row }: (typeof own)[number]) => ({
      ...row,
      state: stateNow(row.session, isAtWork(state, row.background), row.asked_at),
    });
    turnsTold.set((all) => new Map(all).set(server.base, own.map(turnOf)));
  }
  states.set((now) => (sameJson(now, next) ? now : next));
  areTold.set(true);
}

/** Asks every server for its session states. */
const { read: fetchSessionStates } = serverParts(requests.states, mergedInOrder(mergeStates, takeStates));

/** Shows the states saved by an earlier run, until a server responds. */
async function recallStates(): Promise<void> {
  const last = await loadCachedStates();
  if (last && states.get() === noStates) states.set(processStates(last));
}

let poller: Poller | undefined;

/** All subscribers share one poller. */
const joinPolling = whileUsed(() => {
  const started = startPoller(fetchSessionStates, () => (readers ? pollMs : noticePollMs), { whileHidden: 'byEar' });
  poller = started;
  const unsubscribe = onServerChange(started.runAgain);
  return () => {
    unsubscribe();
    started.stop();
  };
});

function followStates(): () => void {
  if (states.get() === noStates) void recallStates();
  readers += 1;
  const leave = joinPolling();
  // The next look may be far off.
  if (readers === 1) poller?.runNow();
  return () => {
    readers -= 1;
    leave();
  };
}

/** Keeps asking for the states, so that an agent's question raises its notice on any page. */
export function useStatesForNotices(enabled: boolean): void {
  useEffect(() => (enabled ? joinPolling() : undefined), [enabled]);
}

/** Whether any poll has told the states, in this run of the app or an earlier one. */
export const useStatesKnown = () => useStore(states, (known) => known !== noStates);

/** Each live session's last known state. Polls while `enabled` and the page is visible. */
export function useSessionStates(enabled = true): StateMap {
  useEffect(() => (enabled ? followStates() : undefined), [enabled]);
  return useStore(statesNow);
}
