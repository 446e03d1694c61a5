import { withQuery } from '~/core/api/query';
import { routedFetch } from '~/core/net/request';
import { forgetThreadServer, lacksThread, threadHolders } from '~/core/net/routing/threadServers';
import type { Listed, ServerRows } from './mergeRows';

const spacingMs = 10 * 60_000;
/** When each thread was last asked about, in ms. */
const checkedAt = new Map<string, number>();

/**
 * A server may have given a thread away, or lost it, without ever listing it as frozen. When only others list a thread,
 * so that it is missing from the merged list, this asks the server that held it. If that no longer has it, the next list
 * shows it as the other one's.
 */
export async function checkHolders(lists: ServerRows<Listed>[], merged: Listed[]): Promise<void> {
  const holderOf = threadHolders();
  const shown = new Set(merged.map(({ session }) => session));
  const missing = lists.flatMap(({ rows }) => rows.map(({ session }) => session)).filter((one) => !shown.has(one));
  for (const session of missing) {
    const holder = holderOf(session);
    if (!holder || Date.now() - (checkedAt.get(session) ?? 0) < spacingMs) continue;
    checkedAt.set(session, Date.now());
    const path = withQuery('/conversation/log', { session, limit: 1 });
    const answer = await routedFetch(path, { priority: 'low' }, holder).catch(() => undefined);
    // Its server is away, so it can't be asked about the others either.
    if (!answer) return;
    if (lacksThread(answer)) forgetThreadServer(session, holder);
  }
}
