/*
 * Loads the log entries of one kind and links to the whole log when the answer fills the limit.
 */
import { Link } from 'react-router';
import { fetchMusicLog } from '~/core/api/media/musicLog';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { MusicLogList } from './MusicLogList';

const limit = 30;

/** The latest entries of one kind ("bed", "sing_out" …). It reloads when `again` changes. */
export function MusicAroundList({ kind, again }: { kind: string; again?: string }) {
  const t = useTranslate();
  // Both `kind` and `again` belong to the key, so a change of either loads anew. With 29 entries
  // there is no link; with 30 there may be more to see.
  const log = useLoad([kind, again], (signal) => fetchMusicLog({ limit, kind }, signal), { keepPrevious: true });
  return (
    <div className="music-around" data-testid="music-around-recent" data-kind={kind}>
      <MusicLogList log={log} />
      {log.data && log.data.items.length >= limit && (
        <Link className="pill" to="/music-log" data-testid="music-around-more">
          {t('speech.musicLog')}
        </Link>
      )}
    </div>
  );
}
