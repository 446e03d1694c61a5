import { useEffect } from 'react';
import { fetchPatterns, type ReplyPattern } from '~/core/api/conversations/patterns';
import { serverStore } from '~/core/pairing/serverStore';
import { useStore } from '~/lib/store';

const none: ReplyPattern[] = [];
const known = serverStore<{ requested: boolean; patterns: ReplyPattern[] }>({ requested: false, patterns: none });

/** One request serves all callers. After a failure the next one asks again. */
async function loadPatterns(): Promise<void> {
  if (known.get().requested) return;
  const loading = { requested: true, patterns: none };
  known.set(loading);
  const answer = await fetchPatterns().catch(() => null);
  if (known.get() === loading) known.set({ requested: answer !== null, patterns: answer?.patterns ?? none });
}

/** The server's reply patterns; empty until they have loaded. */
export function usePatterns(enabled = true): ReplyPattern[] {
  useEffect(() => {
    if (enabled) void loadPatterns();
  }, [enabled]);
  return useStore(known, ({ patterns }) => patterns);
}
