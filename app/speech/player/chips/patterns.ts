import { useEffect } from 'react';
import { fetchPatterns, type ReplyPattern } from '~/core/api/conversations/patterns';
import { threadServer } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/pairing/serverBase';
import { serverStore } from '~/core/pairing/serverStore';
import { useStore } from '~/lib/store';

const none: ReplyPattern[] = [];
/** By the server's address; empty while they are being loaded. */
const known = serverStore<ReadonlyMap<string, ReplyPattern[]>>(new Map());

/** One request serves all callers. After a failure the next one asks again. */
async function loadPatterns(server: string): Promise<void> {
  if (known.get().has(server)) return;
  known.set((all) => new Map(all).set(server, none));
  const answer = await fetchPatterns(server).catch(() => null);
  known.set((all) => {
    const others = new Map(all);
    others.delete(server);
    return answer ? others.set(server, answer.patterns) : others;
  });
}

/** The reply patterns of a thread's server; empty until they have loaded. */
export function usePatterns(session = '', enabled = true): ReplyPattern[] {
  const server = threadServer(session) ?? currentServerBase();
  useEffect(() => {
    if (enabled) void loadPatterns(server);
  }, [enabled, server]);
  return useStore(known, (all) => all.get(server) ?? none);
}
