/*
 * Loads each server's reply patterns when a component first needs them and keeps them in a store
 * by server, from which usePatterns reads.
 */
import { fetchPatterns, type ReplyPattern } from '~/core/api/conversations/patterns';
import { useThreadServer } from '~/core/net/features/featureHooks';
import { byServer } from '~/core/net/routing/byServer';
import { useCurrentServerBase } from '~/core/servers/pairings';
import { mergedStore } from '~/core/servers/serverStore';
import { sharedByKey } from '~/lib/async/cached';
import { useLoad } from '~/lib/async/useLoad';

/**
 * One shared array, so callers get the same reference on each render until the patterns load.
 */
const none: ReplyPattern[] = [];
const known = byServer<ReplyPattern[] | undefined>(mergedStore({}), undefined);

const loadPatterns = sharedByKey(async (server) => {
  const { patterns } = await fetchPatterns(server);
  known.set(server, patterns);
});

/** The reply patterns of a thread's server; empty until they have loaded. */
export function usePatterns(session = '', enabled = true): ReplyPattern[] {
  const current = useCurrentServerBase();
  const server = useThreadServer(session) ?? current;
  const patterns = known.useValue(server);
  // A null key means nothing to load. A loaded but empty list is truthy, so it is not fetched
  // again.
  useLoad(enabled && !patterns ? server : null, () => loadPatterns(server));
  return patterns ?? none;
}
