import { useState } from 'react';
import type { MusicLogEntry } from '~/core/api/media/musicBed';
import type { RecentReply } from '~/core/api/speech/speech';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import type { Id } from '~/lib/data/fields';
import { canPlayAgain, useMusicEventLabels } from './entryTexts';
import { loadMusicLog } from './loadMusicLog';
import { PlayAgain } from './MusicLogList';
import './musicLog.css';

/** Replies of two servers may have the same id. */
const keyOf = (server: string, id: Id) => `${id} ${server}`;

const limit = 200;

/** Entries by the key of their reply, oldest first. */
function byReply(newestFirst: MusicLogEntry[]): ReadonlyMap<string, MusicLogEntry[]> {
  const music = new Map<string, MusicLogEntry[]>();
  for (const entry of newestFirst) {
    if (entry.history_id === undefined) continue;
    const reply = keyOf(entry.server, entry.history_id);
    music.set(reply, [entry, ...(music.get(reply) ?? [])]);
  }
  return music;
}

/**
 * Returns a lookup of the music around a server's recent replies, oldest first. It reloads every `periodMs`, and when
 * `reloadKey` changes.
 */
export function useReplyMusic(server: string | false, reloadKey: string, periodMs: number) {
  const [music, setMusic] = useState(() => byReply([]));
  const load = async (signal: AbortSignal) => {
    if (!server) return;
    const entries = await loadMusicLog(server, { limit }, signal);
    if (!signal.aborted) setMusic(byReply(entries));
  };
  usePoller(load, () => periodMs, { enabled: Boolean(server), restart: [server, reloadKey] });
  return (reply: Pick<RecentReply, 'server' | 'id'>) => music.get(keyOf(reply.server, reply.id));
}

/** The music that played around one reply, as lines under that reply. */
export function ReplyMusicLines({ rows }: { rows: MusicLogEntry[] }) {
  const t = useTranslate();
  const labels = useMusicEventLabels();
  const playable = rows.find(canPlayAgain);
  return (
    <div className="recent-music" data-testid="recent-music">
      <div className="recent-music-lines">
        {rows.map((entry) => (
          <p key={entry.id} data-testid="recent-music-line">
            {t.rich('common.labelled', { label: labels.kind(entry), value: <span>{labels.song(entry)}</span> })}
            {labels.end(entry) && ` — ${labels.end(entry)}`}
          </p>
        ))}
      </div>
      {playable && <PlayAgain entry={playable} testId="recent-music-play" />}
    </div>
  );
}
