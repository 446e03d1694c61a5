import { MessageSquare } from 'lucide-react';
import { Link } from 'react-router';
import type { MusicLogEntry } from '~/core/api/media/musicLog';
import { threadPath } from '~/core/links/threadPath';
import { formatDayTime, useTranslate } from '~/i18n/runtime';
import type { Load } from '~/lib/async/useLoad';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { canPlayAgain, musicWhyText, useMusicEventLabels } from './entryTexts';
import { PlayAgain } from './PlayAgain';
import './musicLog.css';

function ThreadLink({ entry: { session, thread_title } }: { entry: MusicLogEntry }) {
  const t = useTranslate();
  const title = thread_title || t('speech.recentUntitled');
  return (
    <Link
      className="music-log-thread"
      to={threadPath(session)}
      state={thread_title ? { title: thread_title } : undefined}
      aria-label={t('speech.recentOpen', { title })}
      data-testid="music-log-thread"
    >
      <MessageSquare /> <span>{title}</span>
    </Link>
  );
}

function MusicLogRow({ entry }: { entry: MusicLogEntry }) {
  const t = useTranslate();
  const labels = useMusicEventLabels();
  const why = musicWhyText(t, entry);
  const end = labels.end(entry);
  return (
    <li data-testid="music-log-row" data-id={entry.id}>
      <p className="music-log-song">
        <span>{labels.kind(entry)}:</span> {labels.song(entry)}
      </p>
      <p className="music-log-facts">
        <time>{formatDayTime(entry.started_at)}</time>
        {end && <span data-testid="music-log-end">{end}</span>}
      </p>
      {why && (
        <p className="music-log-why" data-testid="music-log-why">
          {why}
        </p>
      )}
      {(entry.session || canPlayAgain(entry)) && (
        <div className="music-log-foot">
          {entry.session && <ThreadLink entry={entry} />}
          {canPlayAgain(entry) && <PlayAgain entry={entry} testId="music-log-play" />}
        </div>
      )}
    </li>
  );
}

/** Entries of the music log as they load. After a failure, those loaded earlier stay below it. */
export function MusicLogList({ log }: { log: Load<{ items: MusicLogEntry[] }> }) {
  const t = useTranslate();
  const rows = log.data?.items ?? [];
  return (
    <>
      <LoadState
        of={log}
        empty={rows.length === 0 && t('musicLog.none')}
        errorText={(message) => message || t('musicLog.couldNotLoad')}
      />
      {rows.length > 0 && (
        <ul className="music-log" data-testid="music-log">
          {rows.map((entry) => (
            <MusicLogRow key={entry.id} entry={entry} />
          ))}
        </ul>
      )}
    </>
  );
}
