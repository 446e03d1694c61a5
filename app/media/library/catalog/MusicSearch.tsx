/*
 * Turns the words of a search into artists, albums and songs of the catalogue. MusicSearch trims
 * the words and mounts Results once the settled copy is long enough. Results asks for artists and
 * albums in one request and hands the same words to DiscoverList for the songs. A tap on an artist
 * or album stores its id, and that opens the sheet about it.
 */
import { useState } from 'react';
import { searchMusicCatalog } from '~/core/api/media/musicCatalog';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { useSettled } from '~/lib/clock';
import { dotted } from '~/lib/text';
import type { BrainzTarget } from '~/media/sheets/channel/BrainzSheet';
import { MediaRow, RowSection } from '~/media/ui/lists/MediaRow';
import { minSearchLength, searchDelayMs } from '~/media/ui/lists/search';
import { MediaArt } from '~/media/ui/MediaArt';
import { noteKeysMoved } from '~/shell/gestures/movedKeys';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { DiscoverList } from './DiscoverList';

/**
 * Rendered only while a target is open, so a search in which no row is tapped never needs the
 * sheet's module from here.
 */
const LazyBrainzSheet = lazyPart(async () => (await import('~/media/sheets/channel/BrainzSheet')).BrainzSheet);

/**
 * The request ends in `finally`, so noteKeysMoved runs after a failed request as well as after an
 * answer.
 */
function Results({ q }: { q: string }) {
  const t = useTranslate();
  // Either `{ artist: id }` or `{ album: id }`. Undefined means closed, so closing the sheet sets
  // it back to that.
  const [open, setOpen] = useState<BrainzTarget>();
  // The songs below may be there already.
  const catalog = useLoad(q, (signal) => searchMusicCatalog(q, signal).finally(noteKeysMoved));
  const { data } = catalog;
  // Without data both lists are empty, so the songs do not wait for this request. A longer answer
  // is cut to its first four artists and six albums.
  const artists = data?.artists.slice(0, 4) ?? [];
  const albums = data?.albums.slice(0, 6) ?? [];
  return (
    <>
      <LoadState of={{ ...catalog, loading: false }} />
      <RowSection heading={t('media.musicSearchArtists')}>
        {artists.map(({ id, name, type, area, disambiguation }) => (
          <MediaRow
            key={id}
            testId="music-search-artist"
            art={<MediaArt src={undefined} kind="person" shape="round" />}
            title={name}
            titleKey={{ onClick: () => setOpen({ artist: id }) }}
            sub={dotted(type, area, disambiguation)}
          />
        ))}
      </RowSection>
      <RowSection heading={t('media.musicSearchAlbums')}>
        {albums.map(({ id, title, artist, year, art }) => (
          <MediaRow
            key={id}
            testId="music-search-album"
            art={<MediaArt src={art} />}
            title={title}
            titleKey={{ onClick: () => setOpen({ album: id }) }}
            sub={dotted(artist, year)}
          />
        ))}
      </RowSection>
      <section>
        <h3 className="media-heading">{t('media.musicSearchSongs')}</h3>
        <DiscoverList list="search" searchQ={q} />
      </section>
      {open && <LazyBrainzSheet open={open} onClose={() => setOpen(undefined)} />}
    </>
  );
}

/** Finds artists, albums and songs beyond those that the user has played. */
export function MusicSearch({ q }: { q: string }) {
  const t = useTranslate();
  const text = q.trim();
  // The hint goes by the live text, the results by the settled one. Shortening the text below the
  // minimum brings the hint at once, and a text that has just become long enough shows neither
  // until the settled copy catches up.
  const settled = useSettled(text, searchDelayMs);
  return (
    <div className="library-catalog" data-testid="music-search">
      {text.length < minSearchLength ? (
        <p className="load-state">{t('media.musicSearchHint')}</p>
      ) : (
        settled.length >= minSearchLength && <Results q={settled} />
      )}
    </div>
  );
}
