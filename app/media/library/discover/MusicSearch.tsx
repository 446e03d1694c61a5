/*
 * Searches the music catalogue for typed words and lists artists, albums and songs under their own
 * headings. MusicSearch decides between the hint and the results, and Results loads artists and
 * albums together. The songs come from DiscoverList, which gets the same words and does not depend
 * on that load. Whichever artist or album is tapped becomes the target of the one sheet at the
 * end.
 */
import { useState } from 'react';
import { searchMusicCatalog } from '~/core/api/media/musicCatalog';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { useSettled } from '~/lib/useSettled';
import type { BrainzTarget } from '~/media/sheets/channel/BrainzSheet';
import { MediaArt } from '~/media/ui/MediaArt';
import { MediaRow, MediaRows } from '~/media/ui/MediaRow';
import { DiscoverList } from './DiscoverList';

/**
 * Loaded through a dynamic import, while the type above is imported as a type only and so pulls in
 * no code.
 */
const BrainzSheet = lazyPart(async () => (await import('~/media/sheets/channel/BrainzSheet')).BrainzSheet);

/**
 * Applied to the trimmed text, so one letter followed by spaces still counts as one.
 */
const shortestQuery = 2;

function Results({ q }: { q: string }) {
  const t = useTranslate();
  // One target for both kinds of row, so at most one sheet is open and a new tap replaces the
  // target.
  const [open, setOpen] = useState<BrainzTarget>();
  // The words are the load's key, so new words start a new request, and the signal is passed on so
  // that an outdated one can be aborted.
  const { data } = useLoad(q, (signal) => searchMusicCatalog(q, signal));
  // Until there is data both lists are empty, and an empty list leaves out its whole section,
  // heading included. Otherwise at most four artists and six albums show.
  const artists = data?.artists.slice(0, 4) ?? [];
  const albums = data?.albums.slice(0, 6) ?? [];
  return (
    <>
      {artists.length > 0 && (
        <section>
          <h3 className="media-heading">{t('media.musicSearchArtists')}</h3>
          <MediaRows>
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
          </MediaRows>
        </section>
      )}
      {albums.length > 0 && (
        <section>
          <h3 className="media-heading">{t('media.musicSearchAlbums')}</h3>
          <MediaRows>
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
          </MediaRows>
        </section>
      )}
      <section>
        <h3 className="media-heading">{t('media.musicSearchSongs')}</h3>
        <DiscoverList list="search" searchQ={q} />
      </section>
      {open && <BrainzSheet open={open} onClose={() => setOpen(undefined)} />}
    </>
  );
}

/** Finds artists, albums and songs beyond those that the user has played. */
export function MusicSearch({ q }: { q: string }) {
  const t = useTranslate();
  const text = q.trim();
  // Two texts are compared with the minimum. When "a" grows to "ab", the hint goes at once, but
  // Results waits until "ab" has settled. Back at "a", the hint returns without that wait.
  const settled = useSettled(text, 400);
  return (
    <div className="library-catalog" data-testid="music-search">
      {text.length < shortestQuery ? (
        <p className="load-state">{t('media.musicSearchHint')}</p>
      ) : (
        settled.length >= shortestQuery && <Results q={settled} />
      )}
    </div>
  );
}
