import { cachedStates, cachedTargets, loadCachedTargets } from '~/core/cache/lists';
import { lastAnsweredAt, serverStatus } from '~/core/net/routing/serverStatus';
import { serversInUse } from '~/core/pairing/pairings';
import { isReminderDue } from '~/core/sessions/holds/holds';
import { fetchSessionStates } from '~/core/sessions/reads/across';
import { isOverdue } from '~/core/sessions/reads/lastAnswers';
import { takeStates } from '~/core/sessions/reads/states';
import { isUnread } from '~/core/sessions/rows/rowTests';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { absorbRows, refreshSessions, sessionsFeed } from '~/core/sessions/sessions';
import { sleep, steadyNow } from '~/lib/time';
import { type Briefing, buildBriefing } from './briefing';

const rowTests = {
  isArchived: ({ session, archived, remind }: SessionRow) => archived === true && !isReminderDue(session, remind),
  unread: isUnread,
};

/** Then what was known before has to do. */
const longestWaitMs = 6_000;

async function readStates(): Promise<void> {
  const askedAt = steadyNow();
  takeStates(await fetchSessionStates(), askedAt);
}

/** What waits on all servers. Somebody must follow the session states meanwhile. */
export function liveBriefing() {
  /** No server has answered the last requests yet. */
  let isBehind = true;
  /** When they were sent, in ms. */
  let askedAt = 0;
  let isReading = false;
  const lists = sessionsFeed().view;

  function missingServers(): string[] {
    const failed = lists.get().missing.map(({ base }) => base);
    const isMissing = (base: string) =>
      isBehind || serverStatus(base) || isOverdue(base) || failed.includes(base) || lastAnsweredAt(base) < askedAt;
    return serversInUse()
      .filter(({ base }) => isMissing(base))
      .map(({ name }) => name);
  }

  return {
    /** As far as the servers have told, now or the last time. */
    look(): Briefing {
      const asking = cachedStates()?.sessions.filter(({ state }) => state === 'approval') ?? [];
      return buildBriefing({
        ...rowTests,
        rows: cachedTargets()?.sessions ?? [],
        questions: new Map(asking.map(({ session, asked_at = 0 }) => [session, asked_at])),
        missing: missingServers(),
      });
    },
    /**
     * Asks the servers, and ends without those that take too long; with `maxAgeMs` only if their lists are older, and nobody
     * is asking. Never rejects.
     */
    async refresh(maxAgeMs = 0): Promise<void> {
      if (maxAgeMs && isReading) return;
      isReading = true;
      const since = steadyNow();
      absorbRows((await loadCachedTargets())?.sessions ?? []);
      const reads = Promise.allSettled([refreshSessions(maxAgeMs), readStates()]);
      const answers = await Promise.race([reads, sleep(longestWaitMs)]);
      isBehind = !answers?.every(({ status }) => status === 'fulfilled');
      askedAt = since;
      isReading = false;
    },
  };
}
