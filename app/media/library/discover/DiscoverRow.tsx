/*
 * Draws one catalogue item and turns taps into actions for its owner. Play, add and like all go
 * out through onAction with the item, and the row keeps no state: `busy` and `liked` come back in
 * as props. Only the artwork's key acts by itself, by opening the about page.
 */
import { Plus } from 'lucide-react';
import type { DiscoveredMusic } from '~/core/api/media/musicCatalog';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { useMediaPage } from '~/media/page/mediaContext';
import { MediaArt } from '~/media/ui/MediaArt';
import { MediaRow } from '~/media/ui/rows/MediaRow';
import { Key } from '~/shell/ui/Key';
import { LikeIcon } from '~/speech/song/songIcons';
import { fullTitle } from './discoverRules';

export type RowAction = 'play' | 'add' | 'like';

interface DiscoverRowProps {
  item: DiscoveredMusic;
  /**
   * Makes the play, add and like keys wait together. The artwork's key stays free.
   */
  busy: boolean;
  onAction: (action: RowAction, item: DiscoveredMusic) => void;
}

/** A song or an album of the catalogue, with keys to play, queue and like it. */
export function DiscoverRow({ item, busy, onAction }: DiscoverRowProps) {
  const t = useTranslate();
  const page = useMediaPage();
  const { title, artist, album, art, year, liked } = item;
  // The keys' labels name the artist too, so that songs with the same title can be told apart by
  // ear.
  const named = { title: fullTitle(item) };
  const onPlay = () => onAction('play', item);
  const about = () => {
    // Only a song has a song name. For an album the title stands alone. An empty uri is passed on
    // as undefined.
    const song = item.kind === 'song' ? title : undefined;
    const uri = item.uri || undefined;
    // onPlay goes along, so playing from the about page takes the same path as a tap on the title.
    page.openAbout({ kind: 'music', title, uri, art, artist, album, song, genre: item.genres[0], onPlay });
  };
  // An album named like its title is left out of the line below. A liked item disables its like
  // key, so this row can add a like but not take one back.
  return (
    <MediaRow
      testId="music-discover-row"
      art={<MediaArt src={art} />}
      artKey={{ label: t('media.aboutRow', { title }), onClick: about }}
      title={title}
      titleKey={{ 'aria-label': t('media.discoverPlay', named), waits: busy, onClick: onPlay }}
      sub={dotted(artist, album !== title && album, year, item.played && t('media.discoverPlayed'))}
    >
      <Key
        look="icon"
        aria-label={t('media.discoverAdd', named)}
        data-testid="music-discover-add"
        waits={busy}
        onClick={() => onAction('add', item)}
      >
        <Plus size="1.1em" aria-hidden />
      </Key>
      <Key
        look="icon"
        className="discover-like"
        on={liked}
        aria-pressed={liked}
        aria-label={t('media.discoverLike', named)}
        data-testid="music-discover-like"
        disabled={liked}
        waits={busy}
        onClick={() => onAction('like', item)}
      >
        <LikeIcon on={liked} />
      </Key>
    </MediaRow>
  );
}
