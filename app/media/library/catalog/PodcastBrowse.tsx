/*
 * Shows one podcast list or a podcast search, as shows and episodes that can be paged and opened.
 * PodcastBrowse picks what to mount and gives Results a key, so that another list, genre or
 * settled search starts with fresh state. Results loads the first page, reports the genres in it,
 * and lets LoadMoreKey append further pages to the same loaded data. A follow made in the opened
 * sheet is written back into that data, so the rows change without another request.
 */
import { useState } from 'react';
import { discoverPodcasts, type PodcastShow } from '~/core/api/media/podcasts';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useSettled } from '~/lib/clock';
import type { CatalogOffer } from '~/media/library/model/LibraryModel';
import { LoadMoreKey } from '~/media/ui/lists/listKeys';
import { minSearchLength, searchDelayMs } from '~/media/ui/lists/search';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { PodcastSheet } from './PodcastSheet';
import { EpisodeRows, ShowRows } from './podcastRows';
import { afterFollow, appendBrowsePage, matchingEpisodes, matchingShows } from './podcastRules';

interface PodcastBrowseProps {
  list: string;
  /** The words in the box. The list "search" searches for them, the others are filtered by them. */
  q: string;
  genre?: string;
  /** Learns which genres the server offers. */
  onOffer?: (offer: CatalogOffer) => void;
}

/**
 * The load is keyed by the list alone. It relies on the parent's `key` to remount it when a new
 * settled search, or a new genre of a plain list, needs another request.
 */
function Results({ list, q, genre, onOffer }: PodcastBrowseProps) {
  const t = useTranslate();
  const [open, setOpen] = useState<PodcastShow>();
  const isSearch = list === 'search';
  // Only a search sends its words. For the other lists they stay here, so typing makes no request.
  const searched = isSearch ? q : undefined;
  const fetchPage = (page: number, signal?: AbortSignal) =>
    discoverPodcasts(list, { page, q: searched, genre }, signal);
  const load = useLoad(list, async (signal) => {
    // The genres are reported only once the first page has arrived. Their ids become text because
    // CatalogOffer holds text ids.
    const first = await fetchPage(1, signal);
    onOffer?.({ lists: [], genres: first.genres.map(({ id, name }) => ({ id: String(id), name })) });
    return first;
  });
  // The server has already matched a search, so its words are not applied again: the local filters
  // look only at titles, authors and show names. They run on each render, so appended pages are
  // filtered too.
  const filter = isSearch ? '' : q;
  const shows = matchingShows(load.data?.items ?? [], filter);
  const episodes = matchingEpisodes(load.data?.episodes ?? [], filter);
  const none = list === 'following' || list === 'new' ? 'media.podcastFollowingNone' : 'media.podcastNone';
  const markFollowed = (show: PodcastShow, following: boolean) =>
    load.setData((page) => ({ ...page, items: afterFollow(page.items, list, show, following) }));

  return (
    <>
      <LoadState of={load} empty={shows.length + episodes.length === 0 && t(none)} typed={q} />
      {shows.length > 0 && (
        <section>
          {isSearch && <h3 className="media-heading">{t('media.podcastShows')}</h3>}
          <ShowRows shows={shows} onOpen={setOpen} />
        </section>
      )}
      {episodes.length > 0 && (
        <section>
          {isSearch && <h3 className="media-heading">{t('media.podcastEpisodes')}</h3>}
          <EpisodeRows episodes={episodes} />
        </section>
      )}
      <LoadMoreKey load={load} fetchPage={fetchPage} append={appendBrowsePage} testId="podcast-more" />
      {open && (
        <PodcastSheet
          show={open}
          onFollow={(following) => markFollowed(open, following)}
          onClose={() => setOpen(undefined)}
        />
      )}
    </>
  );
}

/** Podcasts of the catalogue: its top shows, those that the user follows, their new episodes, or a search. */
export function PodcastBrowse(props: PodcastBrowseProps) {
  const t = useTranslate();
  const { list, q, genre } = props;
  const text = q.trim();
  // Called for every list, since a hook must not depend on a condition, but only the search uses
  // the result.
  const settled = useSettled(text, searchDelayMs);
  return (
    <div className="library-catalog" data-testid="podcast-browse">
      {list !== 'search' && <Results key={[list, genre].join()} {...props} />}
      {list === 'search' && text.length < minSearchLength && (
        <p className="load-state">{t('media.podcastSearchHint')}</p>
      )}
      {list === 'search' && settled.length >= minSearchLength && <Results key={settled} {...props} q={settled} />}
    </div>
  );
}
