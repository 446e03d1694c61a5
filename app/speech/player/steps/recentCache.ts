import { useEffect } from 'react';
import { fetchRecentSpeech, type RecentReply } from '~/core/api/speech/speech';
import { useSpeechRecentEnabled } from '~/core/net/features/featureHooks';
import { serverStore } from '~/core/pairing/serverStore';
import { useStore } from '~/lib/store';
import { useSpeech } from '~/speech/store/useSpeech';
import { speechMoment } from './stepTargets';

const limit = 50;

const cache = serverStore<{ moment?: string; items?: RecentReply[] }>({});

async function loadFor(moment: string): Promise<void> {
  if (cache.get().moment === moment) return;
  const loading = { ...cache.get(), moment };
  cache.set(loading);
  const answer = await fetchRecentSpeech(limit).catch(() => null);
  if (answer && cache.get() === loading) cache.set({ moment, items: answer.items });
}

/** The replies read lately, newest first, loaded once per speech moment for all step keys. */
export function useRecentSpeechCache(): RecentReply[] | undefined {
  const enabled = useSpeechRecentEnabled();
  const moment = useSpeech(speechMoment);
  useEffect(() => {
    if (enabled) void loadFor(moment);
  }, [enabled, moment]);
  return useStore(cache, ({ items }) => (enabled ? items : undefined));
}
