import { fetchPatterns, type ReplyPattern } from '~/core/api/conversations/patterns';
import { threadServer } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/pairing/serverBase';
import { serverStore } from '~/core/pairing/serverStore';
import { sharedByKey } from '~/lib/async/cached';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';

const none: ReplyPattern[] = [];
/** By the server's address. */
const known = serverStore<ReadonlyMap<string, ReplyPattern[]>>(new Map());

const loadPatterns = sharedByKey(async (server) => {
  const { patterns } = await fetchPatterns(server);
  known.set((all) => new Map(all).set(server, patterns));
});

/** The reply patterns of a thread's server; empty until they have loaded. */
export function usePatterns(session = '', enabled = true): ReplyPattern[] {
  const server = threadServer(session) ?? currentServerBase();
  const patterns = useStore(known, (all) => all.get(server));
  useLoad(enabled && !patterns ? server : null, () => loadPatterns(server));
  return patterns ?? none;
}
