/*
 * Draws one row for a found title, with its poster, name and genres and two keys at its end. Both
 * keys build a write from the item and hand it to `write`, and both wait while `busy` holds. The
 * row keeps no state, so a key changes its look only when the caller passes an item with new
 * marks.
 */
import { BookmarkCheck, Check, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { WatchItem } from '~/core/api/watch/watch';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { MediaArt } from '~/media/ui/MediaArt';
import { MediaRow } from '~/media/ui/rows/MediaRow';
import { Key } from '~/shell/ui/Key';
import type { Writing } from './useWatchWriter';
import { firstGenres, hasIds, titleWithYear, watchedWrite, watchlistWrite } from './watchItems';

/** Renders a title as a `FoundRow`, with its React key. */
export type RenderRow = (item: WatchItem) => ReactNode;

export const Poster = ({ src }: { src: string | undefined }) => (
  <MediaArt src={src} kind="film" shape="poster" className="watch-poster" />
);

interface WatchedKeyProps {
  label: string;
  /**
   * Left undefined, the key has no `aria-pressed` and reads as a plain button instead of a toggle.
   */
  pressed?: boolean;
  disabled?: boolean;
  waits: boolean;
  testId: string;
  onClick: () => void;
}

/** The tick at the end of a row. */
export function WatchedKey({ label, pressed, disabled, waits, testId, onClick }: WatchedKeyProps) {
  // The arrow around `onClick` keeps the click event from the caller's handler, which takes no
  // arguments.
  return (
    <Key
      look="icon"
      className="watch-row-key"
      aria-label={label}
      aria-pressed={pressed}
      title={label}
      disabled={disabled}
      waits={waits}
      data-testid={testId}
      onClick={() => onClick()}
    >
      <Check size="1em" aria-hidden />
    </Key>
  );
}

interface FoundRowProps {
  item: WatchItem;
  writing: Writing;
  onOpen: (item: WatchItem) => void;
}

/** A title from a search, a discover list or a person's credits, with keys for the watchlist and for watched. */
export function FoundRow({ item, writing: { busy, write }, onOpen }: FoundRowProps) {
  const t = useTranslate();
  const { title, on_watchlist: listed, watched } = item;
  // Without ids neither key can be pressed, though the title still opens through `onOpen`.
  const isUnknown = !hasIds(item.ids);
  // The title is in the label because the icon doesn't tell one row from another. Once listed, the
  // key is pressed and disabled, so this row adds to the watchlist but doesn't remove.
  const listLabel = `${t(listed ? 'media.watchOnList' : 'media.watchWatchlist')}: ${title}`;
  const ListIcon = listed ? BookmarkCheck : Plus;
  return (
    <MediaRow
      testId="watch-found"
      art={<Poster src={item.poster} />}
      title={titleWithYear(item)}
      titleKey={{ 'aria-label': t('media.watchAbout', { title }), onClick: () => onOpen(item) }}
      sub={dotted(item.role, firstGenres(item))}
    >
      <Key
        look="icon"
        className="watch-row-key"
        aria-label={listLabel}
        aria-pressed={listed}
        title={listLabel}
        disabled={isUnknown || listed}
        waits={busy}
        data-testid="watch-found-list"
        onClick={() => write(watchlistWrite(t, item, true))}
      >
        <ListIcon size="1em" aria-hidden />
      </Key>
      <WatchedKey
        label={watched ? `${t('media.watchWatched')}: ${title}` : t('media.watchMarkRow', { title })}
        pressed={watched}
        disabled={isUnknown}
        waits={busy}
        testId="watch-found-watched"
        onClick={() => write(watchedWrite(t, item))}
      />
    </MediaRow>
  );
}
