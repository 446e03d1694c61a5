/*
 * Looks up a movie's free copy and, once a file with a URL is there, offers a key that plays it
 * and a link to its source page. Playing mounts FreeFilmViewer in the same block, and closing the
 * viewer removes it.
 */
import { Play } from 'lucide-react';
import { useState } from 'react';
import type { WatchItem } from '~/core/api/watch/watch';
import { fetchFreeFilmFile } from '~/core/api/watch/watchTitles';
import { openLink } from '~/core/native/links';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { Key } from '~/shell/ui/Key';
import { FreeFilmViewer, freeFilmSource } from './FreeFilmViewer';

interface FreeFilmProps {
  item: WatchItem;
  /** The server can look for a copy by the film's title and year. */
  lookUp: boolean;
  onWatched?: () => Promise<boolean>;
}

/** The keys of a movie's free copy; nothing when there is none. */
export function FreeFilm({ item: { kind, free, title, year }, lookUp, onWatched }: FreeFilmProps) {
  const t = useTranslate();
  const [playing, setPlaying] = useState(false);
  // A copy the item already names is enough. Otherwise the server must be able to search, and the
  // year must be known: a film without either a copy or a year asks for nothing.
  const mayExist = kind === 'movie' && (free || (lookUp && year));
  const { data: file } = useLoad(mayExist ? [free?.id, title, year] : null, (signal) =>
    fetchFreeFilmFile({ id: free?.id, title, year }, signal),
  );
  // A file that hasn't come and one without a URL are treated alike: the block stays out of the
  // page.
  if (!file?.url) return null;
  return (
    <div className="watch-free" data-testid="watch-free">
      <Key look="primary" data-testid="watch-play-free" onClick={() => setPlaying(true)}>
        <Play size="1em" fill="currentColor" aria-hidden /> {t('media.watchPlayFree')}
      </Key>
      <Key look="link" className="watch-free-source" onClick={() => openLink(file.page)}>
        {t('media.watchFreeFrom', { name: freeFilmSource })}
      </Key>
      {playing && <FreeFilmViewer file={file} title={title} onWatched={onWatched} onClose={() => setPlaying(false)} />}
    </div>
  );
}
