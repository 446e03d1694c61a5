import { useEffect, useState } from 'react';
import { isSameServer } from '~/core/net/routing/byServer';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { serversInUse } from '~/core/servers/pairings';
import { openQuestions, useSessionStates } from '~/core/sessions/reads/states';
import type { sessionsFeed } from '~/core/sessions/sessions';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import type { Known } from './AudioModeController';
import { type Briefing, buildBriefing } from './briefing';

type Lists = ReturnType<typeof sessionsFeed>;

/** So long may a slow server or the session states hold up the briefing. */
const longestWaitMs = 4_000;

function knownOf({ loading, missing, error }: ReturnType<Lists['view']['get']>): Known {
  if (loading || missing.some(({ isAwaited }) => isAwaited)) return 'nothing';
  return missing.length || error ? 'some' : 'all';
}

/** Keeps the lists up to date. Returns how much they know: after some seconds at least “some”, so that the briefing begins. */
export function useLists(lists: Lists): Known {
  const [hasWaited, setHasWaited] = useState(false);
  const areQuestionsKnown = useStore(openQuestions, (questions) => questions !== undefined);
  const known = useStore(lists.view, knownOf);
  useSessionStates();
  useEffect(() => lists.start(false), [lists]);
  useEffect(() => systemClock.after(longestWaitMs, () => setHasWaited(true)), []);
  if (areQuestionsKnown && known !== 'nothing') return known;
  return hasWaited ? 'some' : 'nothing';
}

/** Whether a server has not told its chats yet, or no longer answers. */
export function isUnanswered(lists: Lists, base: string): boolean {
  const { missing, loading } = lists.view.get();
  const isAwaited = missing.some((server) => server.isAwaited && isSameServer(server.base, base));
  return loading || isAwaited || serverStatus(base) === 'offline';
}

/** What waits on all servers, as far as the lists know. */
export function liveBriefing(lists: Lists): Briefing {
  const { sessions, missing, error, loading } = lists.view.get();
  const questions = openQuestions.get();
  const hasFailed = (base: string) => missing.some((server) => server.base === base && !server.isAwaited);
  const failed = serversInUse().filter(({ base }) => error || serverStatus(base) || hasFailed(base));
  return buildBriefing({
    rows: sessions,
    questions,
    missing: failed.map(({ name }) => name),
    isPartial: !questions || loading || missing.length > 0 || failed.length > 0,
  });
}
