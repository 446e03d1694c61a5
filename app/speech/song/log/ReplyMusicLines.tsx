import type { MusicLogEntry } from '~/core/api/media/musicLog';
import { canPlayAgain, useMusicEventLabels } from './entryTexts';
import { PlayAgain } from './PlayAgain';
import './musicLog.css';

/** The music that played around one reply, as lines under that reply. */
export function ReplyMusicLines({ rows }: { rows: MusicLogEntry[] }) {
  const labels = useMusicEventLabels();
  const playable = rows.find(canPlayAgain);
  return (
    <div className="recent-music" data-testid="recent-music">
      <div className="recent-music-lines">
        {rows.map((entry) => (
          <p key={entry.id} data-testid="recent-music-line">
            {labels.kind(entry)}: <span>{labels.song(entry)}</span>
            {labels.end(entry) && ` — ${labels.end(entry)}`}
          </p>
        ))}
      </div>
      {playable && <PlayAgain entry={playable} testId="recent-music-play" />}
    </div>
  );
}
