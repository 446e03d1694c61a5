/*
 * Draws the rows for a catalogue track and a catalogue album. A track row sends its own requests
 * through the play object it is given, while an album row only reports its id to the caller, which
 * decides what to open.
 */
import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CatalogAlbum, CatalogTrack } from '~/core/api/media/musicCatalog';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { dotted } from '~/lib/text';
import { MediaRow } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { Key } from '~/shell/ui/Key';
import type { CatalogPlay } from './useCatalogPlay';
import './catalog.css';

interface TrackRowProps {
  track: CatalogTrack;
  /** For a track that names no artist. */
  artist: string;
  /**
   * The caller supplies the picture, so the row does not read one from the track.
   */
  art: ReactNode;
  sub?: string;
  play: CatalogPlay;
}

export function TrackRow({ track, artist, art, sub, play }: TrackRowProps) {
  const t = useTranslate();
  const { title, length_s } = track;
  // The server finds the song by its name.
  const song = { find: { artist: track.artist || artist, title } };
  return (
    <MediaRow
      art={art}
      title={title}
      titleKey={{
        waits: play.isSending('play', song),
        onClick: () => play.send('play', song, title, 'media.discoverPlaying'),
      }}
      sub={sub}
      badge={length_s ? formatClock(length_s) : undefined}
    >
      <Key
        look="icon"
        aria-label={t('media.discoverAdd', { title })}
        busy={play.isSending('add', song)}
        onClick={() => play.send('add', song, title, 'media.discoverQueued')}
      >
        <Plus size="1em" aria-hidden />
      </Key>
    </MediaRow>
  );
}

export function AlbumRow({ album, onOpen }: { album: CatalogAlbum; onOpen: (target: { album: Id }) => void }) {
  // Of the types only an EP is named: an EP of 2014 passes "EP" and 2014 on, an album of that year
  // just 2014.
  const { id, title, art, type, year } = album;
  return (
    <MediaRow
      art={<MediaArt src={art} />}
      title={title}
      titleKey={{ onClick: () => onOpen({ album: id }) }}
      sub={dotted(type === 'ep' && 'EP', year)}
    />
  );
}
