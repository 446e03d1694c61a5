/*
 * Shows a list of the music catalogue page by page, with keys to play, queue and like its rows.
 * `DiscoverList` loads the first page, loads anew when the request changes, and shows either
 * playlists or songs. `LoadMoreKey` adds later pages to the same load. A key on a song goes
 * through an action queue to the player, and its outcome comes back as a note above the rows or as
 * the queue's error.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { type DiscoveredMusic, type DiscoverPage, discoverMusic } from '~/core/api/media/musicCatalog';
import { useTranslate } from '~/i18n/runtime';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import type { CatalogOffer } from '~/media/library/model/LibraryModel';
import { useMediaPage } from '~/media/page/mediaContext';
import { usePlayer } from '~/media/player/MusicPlayer';
import { voteKey } from '~/media/player/votes';
import { ListBackKey, LoadMoreKey } from '~/media/ui/lists/listKeys';
import { MediaRow, MediaRows } from '~/media/ui/lists/MediaRow';
import { byId, withNew } from '~/media/ui/lists/pages';
import { textFilter } from '~/media/ui/lists/search';
import { MediaArt } from '~/media/ui/MediaArt';
import { catalogDate } from '~/media/ui/times';
import { useActionQueue } from '~/media/ui/useActionQueue';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { LikeIcon } from '~/speech/song/songIcons';

/** The next page's answer with the rows so far, and without those of them that it repeats. */
const appendPage = (shown: DiscoverPage, next: DiscoverPage): DiscoverPage => ({
  ...next,
  items: withNew(shown.items, next.items, byId),
});

/**
 * These two filter what has loaded, without a request. A match on a later page shows only once
 * that page has been added.
 */
const matchingMusic = textFilter(({ title, artist, album }: DiscoveredMusic) => [title, artist, album]);
const matchingPlaylists = textFilter(({ title }: DiscoverPage['playlists'][number]) => [title]);

/** How an action names a row to the server, which looks a song up when it has no address. */
const songFields = ({ uri, artist, title }: DiscoveredMusic) => (uri ? { uri } : { find: { artist, title } });

/**
 * Joins only what is there: "Ada" and "Tides" give "Ada – Tides", and without an artist it is
 * "Tides" with no dash.
 */
const fullTitle = ({ artist, title }: DiscoveredMusic) => [artist, title].filter(Boolean).join(' – ');

/**
 * Each name has three uses: it is the command sent to the player, the start of the key in the
 * queue, and the key into `doneTexts`.
 */
type RowAction = 'play' | 'add' | 'like';

interface DiscoverRowProps {
  item: DiscoveredMusic;
  /** What its keys do is under way or still to come. */
  isQueued: (action: RowAction) => boolean;
  onAction: (action: RowAction, item: DiscoveredMusic) => void;
}

/** A song or an album of the catalogue, with keys to play, queue and like it. */
function DiscoverRow({ item, isQueued, onAction }: DiscoverRowProps) {
  const t = useTranslate();
  const page = useMediaPage();
  const { title, artist, album, art, year, liked } = item;
  const named = { title: fullTitle(item) };
  const onPlay = () => onAction('play', item);
  const about = () => {
    // An album has no song to name, so only a row of the kind "song" passes its title as one.
    const song = item.kind === 'song' ? title : undefined;
    // An empty address becomes `undefined`, so the sheet sees it as missing.
    const uri = item.uri || undefined;
    page.openAbout({ kind: 'music', title, uri, art, artist, album, song, genre: item.genres[0], onPlay });
  };
  // An album named like the title is left out of the line below, which would only repeat it. The
  // like key is off once the row is liked, so a like can't be taken back here.
  return (
    <MediaRow
      testId="music-discover-row"
      art={<MediaArt src={art} />}
      artKey={{ label: t('media.aboutRow', { title }), onClick: about }}
      title={title}
      titleKey={{ 'aria-label': t('media.discoverPlay', named), waits: isQueued('play'), onClick: onPlay }}
      sub={dotted(artist, album !== title && album, year, item.played && t('media.discoverPlayed'))}
    >
      <Key
        look="icon"
        aria-label={t('media.discoverAdd', named)}
        data-testid="music-discover-add"
        busy={isQueued('add')}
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
        busy={isQueued('like')}
        onClick={() => onAction('like', item)}
      >
        <LikeIcon on={liked} />
      </Key>
    </MediaRow>
  );
}

/**
 * Read only after the player has taken the command, so each text tells of something done.
 */
const doneTexts = { play: 'media.discoverPlaying', add: 'media.discoverQueued', like: 'media.discoverLiked' } as const;

interface PlaylistsProps {
  load: Load<DiscoverPage>;
  query: string;
  onOpen?: (id: string) => void;
}

function Playlists({ load, query, onOpen }: PlaylistsProps) {
  const t = useTranslate();
  // Before the first answer there is no data, which counts as no playlists. `LoadState` gets the
  // load as well, not just the text for an empty list.
  const playlists = matchingPlaylists(load.data?.playlists ?? [], query);
  return (
    <>
      <LoadState of={load} empty={playlists.length === 0 && t('media.discoverNoPlaylists')} typed={query} />
      <MediaRows>
        {playlists.map(({ id, title, date }) => (
          <MediaRow
            key={id}
            testId="music-discover-playlist"
            art={<MediaArt src={undefined} />}
            title={title}
            titleKey={{ onClick: () => onOpen?.(String(id)) }}
            sub={catalogDate(date)}
          />
        ))}
      </MediaRows>
    </>
  );
}

interface SongsProps {
  list: string;
  load: Load<DiscoverPage>;
  fetchPage: (page: number) => Promise<DiscoverPage>;
  /** What the catalogue was searched for. */
  searchQ?: string;
  query: string;
  /**
   * An empty text takes the note away.
   */
  onNote: (note: string) => void;
}

function Songs({ list, load, fetchPage, searchQ, query, onNote }: SongsProps) {
  const t = useTranslate();
  const player = usePlayer();
  const queue = useActionQueue();
  const { data, setData } = load;
  const items = matchingMusic(data?.items ?? [], query);
  // The server may say why a list is empty. For "like_playing" a text of our own stands in for its
  // reason.
  const reason = data?.reason && (list === 'like_playing' ? t('media.discoverNothingPlaying') : data.reason);
  // True if rows have loaded but the filter leaves none: 20 loaded and 0 matching. With 0 loaded
  // it is false, and a reason then shows without the typed text. It is true without data too,
  // which changes nothing, as there is no reason then either.
  const isHiddenByFilter = items.length === 0 && data?.items.length !== 0;

  // Changes the one row in place, so the pages added so far stay. A song with an address also
  // tells the player of its vote, so that both show the same.
  const markLiked = ({ id, uri }: DiscoveredMusic) => {
    // Starts from the page that `setData` hands in, not from `data`, which may be older by the
    // time a queued action has its turn.
    setData((page) => ({ ...page, items: page.items.map((one) => (one.id === id ? { ...one, liked: true } : one)) }));
    if (uri) player.learnVotes(voteKey(uri), { liked: true, disliked: false });
  };
  // The key joins action and id, as in "like 42", so each key of a row waits for itself alone.
  // `isQueued` below has to build it in the same way.
  const act = (name: RowAction, item: DiscoveredMusic) =>
    queue.run(
      `${name} ${item.id}`,
      async () => {
        // Clears the last note first, so that a success doesn't stand beside the error of this
        // action.
        onNote('');
        // Must come before the two steps below: if it throws, the row isn't marked as liked and no
        // success is noted.
        await player.send(name, songFields(item));
        if (name === 'like') markLiked(item);
        onNote(t(doneTexts[name], { title: fullTitle(item) }));
      },
      fullTitle(item),
    );

  return (
    <>
      {queue.error && <Note failed>{queue.error.message}</Note>}
      <LoadState
        of={load}
        empty={reason || (items.length === 0 && t('media.discoverNone'))}
        typed={reason && !isHiddenByFilter ? '' : (searchQ ?? query)}
      />
      <MediaRows>
        {items.map((item) => (
          <DiscoverRow
            key={item.id}
            item={item}
            isQueued={(name) => queue.isQueued(`${name} ${item.id}`)}
            onAction={act}
          />
        ))}
      </MediaRows>
      <LoadMoreKey load={load} fetchPage={fetchPage} append={appendPage} testId="music-discover-more" />
    </>
  );
}

interface DiscoverListProps {
  list: string;
  genre?: string;
  playlist?: string;
  hidePlayed?: boolean;
  /** What the list "search" searches for. */
  searchQ?: string;
  /** Filters the rows that have loaded. */
  query?: string;
  onPlaylist?: (id: string | undefined) => void;
  /** Learns which lists and genres the server offers. */
  onOffer?: (offer: CatalogOffer) => void;
}

/** One of the server's lists of music to discover, page by page. */
export function DiscoverList(props: DiscoverListProps) {
  const { list, genre, playlist, hidePlayed = false, searchQ: q, query = '', onPlaylist, onOffer } = props;
  const t = useTranslate();
  const [note, setNote] = useState('');
  // Holds each value that shapes the request, so a change of any of them loads afresh. `query` is
  // left out, because it only filters rows on screen. An unset value becomes null, as in
  // ["search",null,null,false,"tides"].
  const key = JSON.stringify([list, genre, playlist, hidePlayed, q]);
  // The first load passes a signal, so it can be aborted; `LoadMoreKey` calls this with a page
  // number alone.
  const fetchPage = (page: number, signal?: AbortSignal) =>
    discoverMusic(list, { page, hidePlayed, q, genre, playlist }, signal);
  const load = useLoad(key, async (signal) => {
    const first = await fetchPage(1, signal);
    // Told from the first page only. A genre has no id of its own, so its name serves as both.
    onOffer?.({ lists: first.lists, genres: first.genres.map((name) => ({ id: name, name })) });
    return first;
  });

  // "created_for" has two levels: its playlists, then the songs of the one chosen, with a key that
  // leads back by unsetting `playlist`. `Songs` takes the load's key as its React key, so another
  // list starts with a fresh action queue and without the old one's error.
  return (
    <div className="library-catalog" data-testid="music-discover">
      {playlist && (
        <ListBackKey
          label={load.data?.playlist_title || t('media.discoverCreatedFor')}
          testId="music-discover-back"
          onBack={() => onPlaylist?.(undefined)}
        />
      )}
      {list === 'created_for' && !playlist ? (
        <Playlists load={load} query={query} onOpen={onPlaylist} />
      ) : (
        <>
          {note && <Note testId="music-discover-note">{note}</Note>}
          <Songs key={key} list={list} load={load} fetchPage={fetchPage} searchQ={q} query={query} onNote={setNote} />
        </>
      )}
    </div>
  );
}
