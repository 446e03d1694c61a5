import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CatalogAlbum, CatalogTrack } from '~/core/api/media/musicCatalog';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { MediaRow } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { Key } from '~/shell/ui/Key';
import './catalog.css';

/** Plays or queues a song that the server finds by its name, and words what happened. */
export type SendFind = (action: 'play' | 'add', find: { artist: string; title: string }, note: string) => void;

interface TrackRowProps {
  track: CatalogTrack;
  /** For a track that names no artist. */
  artist: string;
  art: ReactNode;
  sub?: string;
  busy: boolean;
  send: SendFind;
}

export function TrackRow({ track, artist, art, sub, busy, send }: TrackRowProps) {
  const t = useTranslate();
  const { title, length_s } = track;
  const find = { artist: track.artist || artist, title };
  return (
    <MediaRow
      art={art}
      title={title}
      titleKey={{ waits: busy, onClick: () => send('play', find, t('media.discoverPlaying', { title })) }}
      sub={sub}
      badge={length_s ? formatClock(length_s) : undefined}
    >
      <Key
        look="icon"
        aria-label={t('media.discoverAdd', { title })}
        waits={busy}
        onClick={() => send('add', find, t('media.discoverQueued', { title }))}
      >
        <Plus size="1em" aria-hidden />
      </Key>
    </MediaRow>
  );
}

export function AlbumRow({ album, onOpen }: { album: CatalogAlbum; onOpen: (target: { album: string }) => void }) {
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
