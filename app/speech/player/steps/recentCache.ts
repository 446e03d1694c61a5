/*
 * Keeps one list of recent replies that callers of the hook share, tagged with the server and
 * speech moment it was loaded for. A change of either starts a load, and callers asking for the
 * same pair cause a single request.
 */
import { useEffect } from 'react';
import { fetchRecentSpeech, type RecentReply } from '~/core/api/speech/speech';
import { useSpeechRecentEnabled } from '~/core/net/features/featureHooks';
import { serverStore } from '~/core/pairing/serverStore';
import { useStore } from '~/lib/store';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { speechMoment } from './stepTargets';

const limit = 50;

const cache = serverStore<{ server?: string; moment?: string; items?: RecentReply[] }>({});

async function loadFor(server: string, moment: string): Promise<void> {
  const known = cache.get();
  if (known.server === server && known.moment === moment) return;
  const loading = { server, moment, items: known.server === server ? known.items : undefined };
  // Stored before the fetch, so a second caller stops at the check above. Old items stay visible
  // only for the same server.
  cache.set(loading);
  const items = await fetchRecentSpeech(server, limit).catch(() => null);
  // An answer counts only while its own entry is still stored. A failed fetch keeps the older
  // items.
  if (items && cache.get() === loading) cache.set({ server, moment, items });
}

/** The replies read lately, newest first, loaded once per speech moment for all step keys. */
export function useRecentSpeechCache(): RecentReply[] | undefined {
  const enabled = useSpeechRecentEnabled();
  const server = useSpeech(replyServer);
  const moment = useSpeech(speechMoment);
  useEffect(() => {
    if (enabled) void loadFor(server, moment);
  }, [enabled, server, moment]);
  return useStore(cache, ({ items }) => (enabled ? items : undefined));
}
