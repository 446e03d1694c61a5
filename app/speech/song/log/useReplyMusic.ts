import { useEffect, useState } from 'react';
import { fetchMusicLog, type MusicLogEntry } from '~/core/api/media/musicLog';
import { speechServer } from '~/core/net/routing/pinnedServers';
import { startPoller } from '~/lib/async/poller';

/** Entries by the id of their reply as text, oldest first. */
type ReplyMusic = ReadonlyMap<string, MusicLogEntry[]>;

const limit = 200;

function byReply(newestFirst: MusicLogEntry[]): ReplyMusic {
  const music = new Map<string, MusicLogEntry[]>();
  for (const entry of newestFirst) {
    const reply = String(entry.history_id ?? '');
    if (reply) music.set(reply, [entry, ...(music.get(reply) ?? [])]);
  }
  return music;
}

/** The music that played around recent replies. It reloads every `periodMs`, and when `reloadKey` changes. */
export function useReplyMusic(enabled: boolean, reloadKey: string, periodMs: number): ReplyMusic {
  const [music, setMusic] = useState<ReplyMusic>(new Map());
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new key is what reloads it
  useEffect(() => {
    if (!enabled) return;
    const load = async (signal: AbortSignal) => {
      const answer = await fetchMusicLog({ limit }, signal, speechServer()).catch(() => undefined);
      if (answer && !signal.aborted) setMusic(byReply(answer.items));
    };
    return startPoller(load, () => periodMs).stop;
  }, [enabled, reloadKey, periodMs]);
  return music;
}
