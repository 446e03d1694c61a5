/*
 * Shows an artist's releases or an album's tracks in one sheet and lets the user move from one to
 * the other. The page on top of a local stack, or the `open` prop when the stack is empty, decides
 * which of two loads gets a key. The loaded page fills the title and hint and is drawn by
 * `Releases` or `Tracks`. Opening a release pushes a target, and going back removes the last one.
 */
import { useState } from 'react';
import { fetchCatalogAlbum, fetchCatalogArtist, playCatalogAlbum } from '~/core/api/media/musicCatalog';
import { formatItems, type TextKey, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { dotted } from '~/lib/text';
import { MediaRows, RowSection, TrackNumber } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { PlayIcon } from '~/speech/player/kit/icons';
import { AlbumRow, TrackRow } from './catalogRows';
import { activeYears } from './catalogTexts';
import { useCatalogPlay } from './useCatalogPlay';

/** An artist or a release, by its id in the catalogue. */
export type BrainzTarget = { artist: string } | { album: Id };

/**
 * Headings for the known section types. A type that is not listed here still gets its section,
 * with the type itself as the heading.
 */
const sectionTitles: Record<string, TextKey> = {
  album: 'media.brainzAlbums',
  ep: 'media.brainzEps',
  single: 'media.brainzSingles',
  live: 'media.brainzLive',
  compilation: 'media.brainzCompilations',
};

/**
 * Both page types are derived from the fetch functions, so a change in what those return shows up
 * here as a type error.
 */
type ArtistPage = Awaited<ReturnType<typeof fetchCatalogArtist>>;
type AlbumPage = Awaited<ReturnType<typeof fetchCatalogAlbum>>;

function Releases({ page, onOpen }: { page: ArtistPage; onOpen: (target: BrainzTarget) => void }) {
  const t = useTranslate();
  // The tags are joined before the test, so an artist without any gives an empty text and no empty
  // paragraph.
  const tags = formatItems(page.artist?.tags ?? []);
  return (
    <>
      {tags && <p className="hint">{tags}</p>}
      {page.sections.length === 0 && <p className="hint">{t('media.brainzNoAlbums')}</p>}
      {page.sections.map(({ type, albums }) => {
        const title = own(sectionTitles, type);
        return (
          <RowSection key={type} heading={title ? t(title) : type}>
            {albums.map((album) => (
              <AlbumRow key={album.id} album={album} onOpen={onOpen} />
            ))}
          </RowSection>
        );
      })}
    </>
  );
}

/**
 * The album key and the track rows share one `play`, so the note at the end reports the outcome of
 * either. A track's artist is shown only where it differs from the album's, and a track without a
 * number takes its place in the list, counted from 1.
 */
function Tracks({ id, page: { album, tracks } }: { id: Id; page: AlbumPage }) {
  const t = useTranslate();
  const play = useCatalogPlay();
  const artist = album?.artist ?? '';
  // The name 'album' must match the one given to `isQueued` below, or the key would not show that
  // its own action is waiting.
  const playAlbum = () => play.run('album', () => playCatalogAlbum(id), album?.title ?? '', 'media.brainzAlbumPlaying');
  return (
    <>
      <div className="catalog-album">
        <MediaArt src={album?.art} />
        {tracks.length > 0 && (
          <Key look="primary" busy={play.isQueued('album')} onClick={playAlbum}>
            <PlayIcon /> {t('media.brainzPlayAlbum')}
          </Key>
        )}
      </div>
      {tracks.length === 0 && <p className="hint">{t('media.brainzNoTracks')}</p>}
      <MediaRows>
        {tracks.map((track, index) => (
          <TrackRow
            key={`${track.disc} ${track.n} ${track.title}`}
            track={track}
            artist={artist}
            art={<TrackNumber n={track.n ?? index + 1} />}
            sub={track.artist === artist ? undefined : track.artist}
            play={play}
          />
        ))}
      </MediaRows>
      <ActionNote of={play.outcome} />
    </>
  );
}

/** An artist's releases or an album's tracks, from the open music catalogue. */
export function BrainzSheet({ open, onClose }: { open: BrainzTarget; onClose: () => void }) {
  const t = useTranslate();
  // Holds only the pages opened from within the sheet. Starting from an artist, pressing album 5
  // makes it `[{ album: 5 }]`; going back empties it and the artist shows again.
  const [stack, setStack] = useState<BrainzTarget[]>([]);
  const target = stack.at(-1) ?? open;
  // Exactly one of the two ids comes from the target, and the other is empty. Hooks must run on
  // every render, so both loads are always called, and the empty id turns its load's key into
  // null.
  const artistId = 'artist' in target ? target.artist : '';
  const albumId = 'album' in target ? target.album : '';
  const artistPage = useLoad(artistId || null, (signal) => fetchCatalogArtist(artistId, signal));
  const albumPage = useLoad(albumId ? [albumId] : null, (signal) => fetchCatalogAlbum(albumId, signal));

  const artist = artistPage.data?.artist;
  const album = albumPage.data?.album;
  // Until the page has loaded, or if it has no name, the sheet is labelled with the general word
  // for its kind.
  const title = albumId ? album?.title || t('media.brainzAlbum') : artist?.name || t('media.brainzArtist');
  // An artist page shows type, area, active years and the note that tells namesakes apart;
  // otherwise the album's artist and year are used.
  const facts = artist
    ? dotted(artist.type, artist.area, activeYears(artist.begin, artist.end), artist.disambiguation)
    : dotted(album?.artist, album?.year);
  // Undefined on the first page, so the sheet is given no way back there. `slice` makes a new
  // array, which React needs in order to see the change.
  const back = stack.length > 0 ? () => setStack(stack.slice(0, -1)) : undefined;

  return (
    <Sheet label={title} className="catalog-sheet" testId="brainz-sheet" hint={facts} onBack={back} onClose={onClose}>
      <LoadState of={albumId ? albumPage : artistPage} />
      {artistPage.data && <Releases page={artistPage.data} onOpen={(next) => setStack([...stack, next])} />}
      {albumPage.data && <Tracks id={albumId} page={albumPage.data} />}
    </Sheet>
  );
}
