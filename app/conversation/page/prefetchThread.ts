import { loadCachedThread } from '~/core/cache/threads';
import { threadHolders } from '~/core/net/routing/threadServers';
import { loadCachedStates, loadCachedTargets } from '~/core/sessions/cachedLists';
import { followNextThread } from '~/core/thread/useThreadLive';
import { sleep } from '~/lib/time';
import { findFirstRow } from './useThreadRow';

/** Reading what the device has saved takes a few ms. */
const longestReadMs = 100;

/**
 * Asks for the thread that the app opens with. Resolves once the page can render with what is saved of it, so that it
 * need not render twice.
 */
export async function prefetchThread(session: string): Promise<void> {
  followNextThread(session);
  findFirstRow(session);
  // Nothing is saved of a thread that the device hasn't seen yet.
  if (!threadHolders()(session)) return;
  const saved = [loadCachedThread(session), loadCachedTargets(), loadCachedStates()];
  await Promise.race([Promise.all(saved), sleep(longestReadMs)]);
}
