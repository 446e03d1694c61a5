/*
 * Draws rows for titles, people and lists, each a MediaRow with art, a title to press and a line
 * of details. Only the title row writes: it prepares one write per key, asks with it whether that
 * is queued, and sends it on a press. The rows keep no state of their own, so a new mark shows
 * once an item that has it is passed in.
 */
import { BookmarkCheck, Check, ListVideo, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { WatchItem, WatchListEntry } from '~/core/api/media/watch';
import { useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { dotted } from '~/lib/text';
import { MediaRow } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { initialOf } from '~/media/ui/ProfileCard';
import { Key } from '~/shell/ui/Key';
import type { Writing } from './useWatchWriter';
import { firstGenres, hasIds, titleWithYear, watchedKeyLabel, watchedWrite, watchlistWrite } from './watchItems';

/** Renders a title as a `FoundRow`, with its React key. */
export type RenderRow = (item: WatchItem) => ReactNode;

export const Poster = ({ src }: { src: string | undefined }) => (
  <MediaArt src={src} kind="film" shape="poster" className="watch-poster" />
);

interface RowKeyProps {
  /**
   * Serves as both the tooltip and the accessible name, since the key itself shows just an icon.
   */
  label: string;
  /**
   * When left out, aria-pressed is missing too, and the key is announced as a plain button instead
   * of a toggle.
   */
  pressed?: boolean;
  disabled?: boolean;
  /** What it does is under way. */
  busy: boolean;
  testId: string;
  onClick: () => void;
  children?: ReactNode;
}

/** A key at the end of a row: the tick for watched, unless it has another icon. */
export function RowKey({ label, pressed, disabled, busy, testId, onClick, children }: RowKeyProps) {
  return (
    <Key
      look="icon"
      className="watch-row-key"
      on={pressed}
      aria-label={label}
      aria-pressed={pressed}
      title={label}
      disabled={disabled}
      busy={busy}
      data-testid={testId}
      onClick={() => onClick()}
    >
      {children ?? <Check size="1em" aria-hidden />}
    </Key>
  );
}

interface FoundRowProps {
  /**
   * The keys read the marks from here alone, so those written since the load must already be
   * merged in, as changesOf gives them.
   */
  item: WatchItem;
  writing: Writing;
  onOpen: (item: WatchItem) => void;
}

/** A title from a search, a discover list or a person's credits, with keys for the watchlist and for watched. */
export function FoundRow({ item, writing: { isQueued, write }, onOpen }: FoundRowProps) {
  const t = useTranslate();
  const { title, on_watchlist: listed, watched } = item;
  // Ids that are all empty or 0 count as none, and then neither key can be used.
  const isUnknown = !hasIds(item.ids);
  const listLabel = t('common.labelled', {
    label: t(listed ? 'media.watchOnList' : 'media.watchWatchlist'),
    value: title,
  });
  // Both are built anew on each render, yet isQueued still recognises them, because it compares
  // the action as JSON text and not the object. They only ever set a mark, so a mark that is
  // already there disables its key; taking one back is left to the undo of the toast.
  const [listing, watching] = [watchlistWrite(t, item, true), watchedWrite(t, item)];
  const ListIcon = listed ? BookmarkCheck : Plus;
  return (
    <MediaRow
      testId="watch-found"
      art={<Poster src={item.poster} />}
      title={titleWithYear(item)}
      titleKey={{ 'aria-label': t('media.watchAbout', { title }), onClick: () => onOpen(item) }}
      sub={dotted(item.role, firstGenres(item))}
    >
      <RowKey
        label={listLabel}
        pressed={listed}
        disabled={isUnknown || listed}
        busy={isQueued(listing)}
        testId="watch-found-list"
        onClick={() => write(listing)}
      >
        <ListIcon size="1em" aria-hidden />
      </RowKey>
      <RowKey
        label={watchedKeyLabel(t, title, watched)}
        pressed={watched}
        disabled={isUnknown || watched}
        busy={isQueued(watching)}
        testId="watch-found-watched"
        onClick={() => write(watching)}
      />
    </MediaRow>
  );
}

interface PersonRowProps {
  person: { id: Id; name: string; photo: string };
  /** Their character, job or department. */
  sub: string;
  onOpen: (id: Id) => void;
}

/**
 * Has no keys at its end. Pressing the name hands over just the id, so the caller has to open the
 * person from that.
 */
export function PersonRow({ person: { id, name, photo }, sub, onOpen }: PersonRowProps) {
  return (
    <MediaRow
      art={
        <MediaArt src={photo} kind="person" shape="round" className="watch-poster">
          {initialOf(name)}
        </MediaArt>
      }
      title={name}
      titleKey={{ onClick: () => onOpen(id) }}
      sub={sub}
    />
  );
}

/** Somebody's list of titles. */
export function ListEntryRow({ list, onOpen }: { list: WatchListEntry; onOpen: () => void }) {
  const t = useTranslate();
  // A list of 0 titles still shows its count, as only undefined leaves that out, whereas 0 likes
  // give no heart.
  const { name, item_count: n, user, likes } = list;
  return (
    <MediaRow
      testId="watch-list-row"
      art={
        <MediaArt src={undefined} className="watch-poster">
          <ListVideo strokeWidth={1.5} />
        </MediaArt>
      }
      title={name}
      titleKey={{ onClick: () => onOpen() }}
      sub={dotted(n !== undefined && t('media.watchListCount', { n }), user, likes && `♥ ${likes}`)}
    />
  );
}
