import { cachedStates, cachedTargets, loadCachedTargets } from '~/core/cache/lists';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { serversInUse } from '~/core/pairing/pairings';
import { isReminderDue } from '~/core/sessions/holds/holds';
import { fetchSessionStates } from '~/core/sessions/reads/across';
import { isOverdue } from '~/core/sessions/reads/lastAnswers';
import { takeStates } from '~/core/sessions/reads/states';
import { isUnread } from '~/core/sessions/rows/rowTests';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { absorbRows, refreshSessions } from '~/core/sessions/sessions';
import { steadyNow } from '~/lib/time';
import { type Briefing, buildBriefing } from './briefing';

const rowTests = {
  isArchived: ({ session, archived, remind }: SessionRow) => archived === true && !isReminderDue(session, remind),
  unread: isUnread,
};

async function readStates(): Promise<void> {
  const askedAt = steadyNow();
  takeStates(await fetchSessionStates(), askedAt);
}

/** What waits on all servers. Somebody must follow the session states meanwhile. */
export function liveBriefing() {
  /** Nobody has answered the last requests yet. */
  let isBehind = true;
  let isReading = false;

  return {
    /** As far as the servers have told, now or the last time. */
    look(): Briefing {
      const asking = cachedStates()?.sessions.filter(({ state }) => state === 'approval') ?? [];
      return buildBriefing({
        ...rowTests,
        rows: cachedTargets()?.sessions ?? [],
        questions: new Map(asking.map(({ session, asked_at = 0 }) => [session, asked_at])),
        missing: serversInUse()
          .filter(({ base, current }) => serverStatus(base) || isOverdue(base) || (current && isBehind))
          .map(({ name }) => name),
      });
    },
    /** Asks the servers; with `maxAgeMs` only if their lists are older, and nobody is asking. Never rejects. */
    async refresh(maxAgeMs = 0): Promise<void> {
      if (maxAgeMs && isReading) return;
      isReading = true;
      absorbRows((await loadCachedTargets())?.sessions ?? []);
      const answers = await Promise.allSettled([refreshSessions(maxAgeMs), readStates()]);
      isBehind = answers.some(({ status }) => status === 'rejected');
      isReading = false;
    },
  };
}
