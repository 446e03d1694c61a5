/*
 * Shows a podcast in a sheet and lets the user wander from it to its author's shows and to similar
 * ones. PodcastSheet keeps the path as a stack of shows plus an optional author, and renders
 * either AuthorShows or PodcastShowSheet for the top of it. The show page starts from the row that
 * was tapped and fills in details as they load. Opening a show from either place pushes it onto
 * the stack, and the back key undoes one step.
 */
import { useState } from 'react';
import { discoverPodcasts, fetchPodcastShow, followPodcast, type PodcastShow } from '~/core/api/media/podcasts';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useSettled } from '~/lib/clock';
import { LoadMoreKey } from '~/media/ui/lists/listKeys';
import { searchDelayMs } from '~/media/ui/lists/search';
import { MediaArt } from '~/media/ui/MediaArt';
import { OutsideKey } from '~/media/ui/OutsideKey';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { EpisodeRows, ShowRows } from './podcastRows';
import { appendShowPage, showFacts } from './podcastRules';
import './podcasts.css';

/**
 * Counted after the open show has been taken out, so up to eight others remain even when the list
 * contains it.
 */
const mostSimilar = 8;

/** The sheet may be scrolled far down, to the row that opened this show. */
const scrollSheetToTop = (head: HTMLElement | null) => void head?.parentElement?.scrollTo(0, 0);

/**
 * Takes the two ids under the names they have in PodcastShow, so the type follows that one if they
 * change.
 */
type SimilarProps = Pick<PodcastShow, 'itunes' | 'genre_id'> & { onOpen: (show: PodcastShow) => void };

/** The top shows of the same genre. */
function SimilarShows({ itunes, genre_id: genre, onOpen }: SimilarProps) {
  const t = useTranslate();
  // A missing genre gives a null key. `String(undefined)` would be the text "undefined", a key
  // like any other. Only the data is read, so neither waiting nor a failure shows here.
  const { data } = useLoad(genre ? String(genre) : null, (signal) => discoverPodcasts('top', { genre }, signal));
  // Both ids are compared as text, so 42 and "42" count as the same show.
  const shows = data?.items.filter((show) => String(show.itunes) !== String(itunes)).slice(0, mostSimilar) ?? [];
  if (shows.length === 0) return null;
  return (
    <section>
      <h3 className="media-heading">{t('media.podcastMoreLike')}</h3>
      <ShowRows shows={shows} onOpen={onOpen} />
    </section>
  );
}

interface PodcastShowSheetProps {
  /** The show as its list had it, which fills the page until it has loaded. */
  listed: PodcastShow;
  /**
   * Left out for shows reached from within the sheet, because the list behind it follows only the
   * first one.
   */
  onFollow?: (following: boolean) => void;
  onAuthor: (name: string) => void;
  onOpen: (show: PodcastShow) => void;
}

/** One show's page in the podcast sheet: its facts, the key that follows it, and its episodes. */
function PodcastShowSheet({ listed, onFollow, onAuthor, onOpen }: PodcastShowSheetProps) {
  const t = useTranslate();
  const [query, setQuery] = useState('');
  // The box shows `query` at once, while requests use the trimmed and settled words.
  const q = useSettled(query.trim(), searchDelayMs);
  // Serves the first load and LoadMoreKey alike, so later pages are asked for with the same words.
  // It identifies the show by the listed ids, not the loaded ones, so every page is asked for in
  // the same way.
  const fetchPage = (page: number, signal?: AbortSignal) =>
    fetchPodcastShow({ itunes: listed.itunes, feed: listed.feed, q, page }, signal);
  // New words in the episode box load again. Keeping the previous answer leaves the facts and the
  // follow key in place meanwhile; without it `show` would be missing and they would vanish during
  // each search.
  const load = useLoad([q], (signal) => fetchPage(1, signal), { keepPrevious: true });
  const action = useAction();
  // What the user last chose here. Undefined until a follow or unfollow has succeeded.
  const [followed, setFollowed] = useState<boolean>();

  const { show, episodes = [] } = load.data ?? {};
  // The user's own choice outranks the loaded answer, which may be older. It needs `??`: after an
  // unfollow `followed` is false, and `||` would fall through to a loaded true.
  const following = followed ?? show?.following ?? false;
  // With `||` an empty loaded text also gives way to the listed one, so the head has a title
  // before and after loading.
  const title = show?.title || listed.title;
  const author = show?.author || listed.author;
  const art = show?.art || listed.art;
  const feed = show?.feed || listed.feed;
  const itunes = show?.itunes ?? listed.itunes;

  // Nothing changes on screen until the server has agreed: if followPodcast rejects, the lines
  // after it do not run. `following` is still the value from before the tap throughout, so a tap
  // at false sends true, stores true and picks the "followed" note.
  const toggleFollow = async () => {
    await followPodcast({ ...listed, feed, title, author, art, itunes }, !following);
    setFollowed(!following);
    onFollow?.(!following);
    action.setNote(t(following ? 'media.podcastUnfollowed' : 'media.podcastFollowed', { title }));
  };

  // scrollSheetToTop is the same function on every render, so React calls it when the head mounts
  // and not again while the user types. On unmount it gets null, which its `?.` lets pass.
  return (
    <>
      <div ref={scrollSheetToTop} className="podcast-head">
        <MediaArt src={art} kind="podcast" />
        <div>
          {author && (
            <Key look="link" data-testid="podcast-author" onClick={() => onAuthor(author)}>
              {author}
            </Key>
          )}
          {show && show.categories.length > 0 && <p data-testid="podcast-categories">{formatItems(show.categories)}</p>}
          {show && (
            <p className="hint" data-testid="podcast-facts">
              {showFacts(t, show)}
            </p>
          )}
        </div>
      </div>
      {show && (
        <div className="podcast-keys">
          <Key
            look={following ? 'plain' : 'primary'}
            on={following}
            aria-pressed={following}
            data-testid="podcast-follow"
            disabled={!feed}
            waits={action.busy}
            onClick={() => action.run('follow', toggleFollow, title)}
          >
            {t(following ? 'media.podcastFollowing' : 'media.podcastFollow')}
          </Key>
          {show.link && <OutsideKey url={show.link}>{t('media.podcastWebsite')}</OutsideKey>}
        </div>
      )}
      <ActionNote of={action} testId="podcast-follow-note" />
      {show?.description && (
        <details className="podcast-about" data-testid="podcast-about">
          <summary>{t('media.podcastAbout')}</summary>
          <p>{show.description}</p>
        </details>
      )}
      <section>
        <h3 className="media-heading">{t('media.podcastEpisodes')}</h3>
        <input
          type="search"
          className="input"
          aria-label={t('media.podcastFindEpisode')}
          placeholder={t('media.podcastFindEpisode')}
          data-testid="podcast-episode-search"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <LoadState
          // The rows are still those of the words before.
          of={episodes.length === 0 && load.loading ? { ...load, data: undefined } : load}
          empty={episodes.length === 0 && t('media.podcastNoEpisodes')}
          typed={q}
        />
        <EpisodeRows episodes={episodes} feed={feed} />
        <LoadMoreKey load={load} fetchPage={fetchPage} append={appendShowPage} testId="podcast-episodes-more" />
      </section>
      <SimilarShows itunes={itunes} genre_id={show?.genre_id ?? listed.genre_id} onOpen={onOpen} />
    </>
  );
}

/**
 * The name is both the load's key and the words that are sent, so another author means another
 * request.
 */
function AuthorShows({ author, onOpen }: { author: string; onOpen: (show: PodcastShow) => void }) {
  const t = useTranslate();
  const load = useLoad(author, (signal) => discoverPodcasts('author', { q: author }, signal));
  const shows = load.data?.items ?? [];
  return (
    <div>
      <LoadState of={load} empty={shows.length === 0 && t('media.podcastNone')} />
      <ShowRows shows={shows} onOpen={onOpen} />
    </div>
  );
}

interface PodcastSheetProps {
  /**
   * The show that was tapped in the list. It stays the bottom of the path and is never popped.
   */
  show: PodcastShow;
  /** Called when that show is followed or unfollowed. */
  onFollow: (following: boolean) => void;
  onClose: () => void;
}

/** A show, from which the user can go on to its author and to shows like it, and back again. */
export function PodcastSheet({ show: first, onFollow, onClose }: PodcastSheetProps) {
  const t = useTranslate();
  // The shows opened after the first, newest last. Empty means that the first one is showing.
  const [later, setLater] = useState<PodcastShow[]>([]);
  // While set, the author's shows cover the current show, which stays on the stack beneath.
  const [author, setAuthor] = useState<string>();
  const show = later.at(-1) ?? first;
  // Clears the author too, or the new show would stay hidden behind that list. From show A, its
  // author and then show B, the stack is [B], so one step back leads to A and not to the author.
  const open = (next: PodcastShow) => {
    setAuthor(undefined);
    setLater([...later, next]);
  };
  // Leaves the author's list first, and only then drops the newest show.
  const back = () => (author ? setAuthor(undefined) : setLater(later.slice(0, -1)));
  const title = author ? (
    <span data-testid="podcast-author-title">{t('media.podcastByAuthor', { name: author })}</span>
  ) : (
    <span data-testid="podcast-sheet-title">{show.title}</span>
  );

  // The page's key is the depth of the path, so each step mounts a new page with an empty episode
  // box and no remembered follow. Without it, the choice made for one show would carry over to the
  // next. onFollow is passed at depth 0 alone, since it marks the first show in the list behind.
  return (
    <Sheet
      label={show.title}
      className="podcast-sheet"
      testId="podcast-sheet"
      title={title}
      onBack={author || later.length > 0 ? back : undefined}
      backTestId="podcast-back"
      onClose={onClose}
    >
      {author ? (
        <AuthorShows author={author} onOpen={open} />
      ) : (
        <PodcastShowSheet
          key={later.length}
          listed={show}
          onFollow={later.length === 0 ? onFollow : undefined}
          onAuthor={setAuthor}
          onOpen={open}
        />
      )}
    </Sheet>
  );
}
