/*
 * Lists logged songs, each with its thread and a key to play it again where the entry allows it.
 * MusicAroundList loads the entries of the followed server and hands the whole load, not just its
 * data, to MusicLogList, which can then show progress and failures too. Each entry becomes a
 * MusicLogRow, which takes its wording from the helpers in entryTexts. A replay goes out with the
 * entry's own server, which need not be the one followed now.
 */
import { MessageSquare, Play } from 'lucide-react';
import { Link } from 'react-router';
import { playSong } from '~/core/api/media/music';
import type { MusicLogEntry } from '~/core/api/media/musicBed';
import { threadPath } from '~/core/net/links/threadLinks';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { formatDayTime, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { canPlayAgain, musicWhyText, useMusicEventLabels } from './entryTexts';
import { loadMusicLog } from './loadMusicLog';
import './musicLog.css';

/** The key that plays a logged song once more, followed by how that went. */
export function PlayAgain({ entry, testId }: { entry: MusicLogEntry; testId: string }) {
  const t = useTranslate();
  const labels = useMusicEventLabels();
  const action = useAction({ quiet: true });

  // Without a `history_id` there is nothing to request, so it ends with no note. An empty session
  // is sent as undefined. The note depends on the answer: "after" says the song comes later, and
  // anything else, even an answer without a song, says it is playing. If the request fails, no
  // note is set here and the error passes to `action.run`.
  const play = async () => {
    if (!entry.history_id) return;
    const { song } = await playSong(entry.history_id, entry.session || undefined, entry.server);
    action.setNote(t(song?.when === 'after' ? 'thread.songAfter' : 'thread.songPlaying'));
  };

  // The visible text is the same in each row, so the accessible label adds the song's title.
  return (
    <>
      <button
        type="button"
        className="pill"
        aria-label={t('speech.musicPlayAgainLabel', { title: labels.song(entry) })}
        aria-busy={action.busy}
        data-testid={testId}
        onClick={() => action.run('play', play)}
      >
        <Play /> {t('speech.musicPlayAgain')}
      </button>
      <ActionNote of={action} />
    </>
  );
}

/**
 * An untitled thread shows a substitute text, but that text is kept out of the route state, so the
 * target never receives it as the thread's real title.
 */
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

/**
 * The reason and the ending are worked out first because either may be empty, and an empty one
 * must leave no paragraph behind. The foot is left out unless it would hold the thread link or the
 * play key.
 */
function MusicLogRow({ entry }: { entry: MusicLogEntry }) {
  const t = useTranslate();
  const labels = useMusicEventLabels();
  const why = musicWhyText(t, entry);
  const end = labels.end(entry);
  return (
    <li data-testid="music-log-row" data-id={entry.id}>
      <p className="music-log-song">
        {t.rich('common.labelled', { label: labels.kind(entry), value: <strong>{labels.song(entry)}</strong> })}
      </p>
      <p className="music-log-fact">
        <time>{formatDayTime(entry.started_at)}</time>
      </p>
      {why && (
        <p className="music-log-fact" data-testid="music-log-why">
          {why}
        </p>
      )}
      {end && (
        <p className="music-log-fact" data-testid="music-log-end">
          {end}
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

/** Entries of a server's music log as they load. After a failure, those loaded earlier stay below it. */
export function MusicLogList({ log }: { log: Load<MusicLogEntry[]> }) {
  const t = useTranslate();
  // A load without data counts as no rows. LoadState and the list don't exclude each other: when a
  // reload fails but data is kept, the error and the old rows show together, and the text for an
  // empty log stays away.
  const rows = log.data ?? [];
  return (
    <>
      <LoadState
        of={log}
        empty={rows.length === 0 && t('musicLog.none')}
        errorText={(message) => message || t('musicLog.couldNotLoad')}
      />
      {rows.length > 0 && (
        <ul className="music-log" data-testid="music-log">
          <SortedKeys>
            {rows.map((entry) => (
              <MusicLogRow key={entry.id} entry={entry} />
            ))}
          </SortedKeys>
        </ul>
      )}
    </>
  );
}

/**
 * Used both as the size of the request and as the threshold for the link to the whole log, so the
 * two can't drift apart.
 */
const limit = 30;

/** The latest entries of one kind ("bed", "sing_out" …) on the server whose speech is followed. It reloads when `again` changes. */
export function MusicAroundList({ kind, again }: { kind: string; again?: string }) {
  const t = useTranslate();
  const server = useSpeech(replyServer);
  // Passing the signal on lets a load that is no longer wanted be cancelled.
  const load = (signal: AbortSignal) => loadMusicLog(server, { limit, kind }, signal);
  // The server's key is included so that following another server loads that server's log, even
  // when `kind` and `again` stay the same.
  const log = useLoad([kind, again, serverKeyAt(server)], load, { keepPrevious: true });
  return (
    <div className="music-around" data-testid="music-around-recent" data-kind={kind}>
      <MusicLogList log={log} />
      {log.data && log.data.length >= limit && (
        <Link className="pill" to="/music-log" data-testid="music-around-more">
          {t('speech.musicLog')}
        </Link>
      )}
    </div>
  );
}
