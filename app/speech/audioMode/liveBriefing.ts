import { useEffect, useState } from 'react';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { serversInUse } from '~/core/pairing/pairings';
import { openQuestions, useSessionStates } from '~/core/sessions/reads/states';
import type { sessionsFeed } from '~/core/sessions/sessions';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { type Briefing, buildBriefing } from './briefing';

type Lists = ReturnType<typeof sessionsFeed>;

/** So long may a slow server or the session states hold up the briefing. */
const longestWaitMs = 4_000;

/** Keeps the lists up to date. Returns whether they know what waits. */
export function useLists(lists: Lists): boolean {
  const [hasWaited, setHasWaited] = useState(false);
  const areQuestionsKnown = useStore(openQuestions, (questions) => questions !== undefined);
  const areChatsKnown = useStore(lists.view, ({ loading }) => !loading);
  const isAnyAwaited = useStore(lists.view, ({ missing }) => missing.some(({ isAwaited }) => isAwaited));
  useSessionStates();
  useEffect(() => lists.start(false), [lists]);
  useEffect(() => systemClock.after(longestWaitMs, () => setHasWaited(true)), []);
  return areChatsKnown && ((areQuestionsKnown && !isAnyAwaited) || hasWaited);
}

/** What waits on all servers, as far as the lists know. */
export function liveBriefing(lists: Lists): Briefing {
  const { sessions, missing, error } = lists.view.get();
  const questions = openQuestions.get();
  const hasFailed = (base: string) => missing.some((server) => server.base === base);
  const failed = serversInUse().filter(({ base }) => error || serverStatus(base) || hasFailed(base));
  return buildBriefing({
    rows: sessions,
    questions,
    missing: failed.map(({ name }) => name),
    isPartial: !questions || missing.length > 0 || failed.length > 0,
  });
}
