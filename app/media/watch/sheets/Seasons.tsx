/*
 * Lists a show's seasons and, under the open one, its episodes, and lets the user mark either as
 * watched. What is loaded passes through seasonChanges and episodeChanges, which lay the expected
 * result of a write over the server's answer. A mark is described as a WatchWrite and given to
 * writing, which also tells the keys whether that write is queued. Marking an episode changes its
 * mark and the season's count together; marking a season changes the count, from which the episode
 * rows then infer their marks.
 */
import { ChevronDown, ChevronRight, CircleCheck } from 'lucide-react';
import { useState } from 'react';
import type { WatchItem } from '~/core/api/media/watch';
import { fetchWatchSeason, fetchWatchShow, type SeasonProgress, type WatchEpisode } from '~/core/api/media/watchTitles';
import { changesByList } from '~/core/net/routing/changesByList';
import { shownServer } from '~/core/net/routing/serviceServers';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { catalogDate } from '~/media/ui/times';
import { useReloadAfterWrite, type Writing } from '~/media/watch/useWatchWriter';
import { changeWatchedCount, seasonChanges } from '~/media/watch/watchChanges';
import { episodeLabel, type WatchWrite, watchedKeyLabel } from '~/media/watch/watchItems';
import { RowKey } from '~/media/watch/watchRows';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { Button } from '~/shell/ui/Button';
import { LoadState } from '~/shell/ui/feedback/LoadState';

/**
 * Held by the module, not the component, so a change under way isn't lost when its season is
 * folded up.
 */
const episodeChanges = changesByList<WatchEpisode[]>();

/**
 * A season with nothing aired isn't done, though 0 of 0 would pass the second test. A count above
 * what has aired, such as 11 of 10, still is.
 */
const isDone = ({ aired, completed }: SeasonProgress) => aired > 0 && completed >= aired;

interface WatchEpisodeListProps {
  show: WatchItem;
  season: SeasonProgress;
  writing: Writing;
}

/** The episodes of one season, each with its overview and its watched mark. */
function WatchEpisodeList({ show, season, writing }: WatchEpisodeListProps) {
  const t = useTranslate();
  const [open, setOpen] = useState<number>();
  const { number: n } = season;
  // Goes both into the request and into the name of the changes below, so the two speak of the
  // same show.
  const id = show.ids.slug || show.ids.trakt || '';
  const server = useServiceServer('/watch');
  // Read, useOver and make must all use this name, or a mark would land on a list that isn't
  // shown. Season 2 of a show with the slug some-show gives "some-show 2".
  const name = `${id} ${n}`;
  const load = useLoad([id, n], (signal) =>
    episodeChanges.read(name, server, async () => (await fetchWatchSeason(id, n, signal)).episodes),
  );
  const episodes = episodeChanges.useOver(name, server, load.data);
  useReloadAfterWrite(writing.again, load.reload);

  const nameOf = (episode: WatchEpisode) => `${show.title} ${episodeLabel(t, episode)}`;
  // Built afresh for each render and press, so isQueued can't know a write by object identity,
  // only by what it contains.
  const watchedEpisode = (episode: WatchEpisode): WatchWrite => ({
    action: { action: 'watched', kind: 'episode', ids: episode.ids },
    toast: t('media.watchMarked', { title: nameOf(episode) }),
    // Serves both directions: undoes is true when the write takes the mark back, and the mark and
    // the count then both reverse.
    sendIn: (send, undoes) => {
      // The number is enough to find the episode, as the list holds a single season. The other
      // episodes are passed on as they are.
      const mark = (all: WatchEpisode[]) =>
        all.map((one) => (one.number === episode.number ? { ...one, watched: !undoes } : one));
      // Works from the season it is given, not the one this list was drawn with, so it builds on
      // the count as it then stands: 4 becomes 5 on marking, and 5 becomes 4 on undoing.
      const countAfter = ({ completed }: SeasonProgress) => completed + (undoes ? -1 : 1);
      // The episode's change is the send of the count's change, so both hang on one request.
      return changeWatchedCount(show, n, countAfter, () =>
        episodeChanges.make(name, shownServer('/watch'), mark, send),
      );
    },
  });

  return (
    <div className="watch-episodes" data-testid="watch-episodes">
      <LoadState of={load} />
      {episodes?.map((episode, index) => {
        // The inferred mark goes by position, so it relies on the episodes coming in the order
        // they aired. With 8 aired, 8 completed and 10 listed, indexes 0 to 7 count as watched and
        // the last two don't. An undefined mark stays undefined, and the row then has no key.
        const { number, title } = episode;
        // The list may not show yet that the whole season was marked. The mark only goes for what has aired.
        const watched =
          episode.watched === undefined ? undefined : episode.watched || (isDone(season) && index < season.aired);
        // Hides the outer name within this callback: that one identifies the changes, this one is
        // the text for the key's label.
        const name = nameOf(episode);
        return (
          <div key={number} data-testid="watch-episode">
            <div className="watch-line">
              <button
                type="button"
                className="watch-line-name"
                aria-expanded={open === number}
                onClick={() => setOpen(open === number ? undefined : number)}
              >
                {number}. {title || episodeLabel(t, episode)}
              </button>
              <span className="watch-credit">{catalogDate(episode.first_aired)}</span>
              {watched !== undefined && (
                <RowKey
                  label={watchedKeyLabel(t, name, watched)}
                  pressed={watched}
                  disabled={watched}
                  busy={writing.isQueued(watchedEpisode(episode))}
                  testId="watch-episode-mark"
                  onClick={() => writing.write(watchedEpisode(episode))}
                />
              )}
            </div>
            {open === number && <p className="hint">{episode.overview || t('media.podcastNoDescription')}</p>}
          </div>
        );
      })}
    </div>
  );
}

/** A show's seasons, with how much of each the user has watched. */
export function Seasons({ show, traktId, writing }: { show: WatchItem; traktId: Id; writing: Writing }) {
  const t = useTranslate();
  // Holds one season's number, so opening a season closes the one before. The closed list is
  // unmounted and forgets which episode was open.
  const [open, setOpen] = useState<number>();
  const server = useServiceServer('/watch');
  const name = String(traktId);
  const { data, reload } = useLoad([traktId], (signal) =>
    seasonChanges.read(name, server, async () => (await fetchWatchShow(traktId, signal)).seasons),
  );
  const seasons = seasonChanges.useOver(name, server, data);
  useReloadAfterWrite(writing.again, reload);
  // Also covers the time before the first answer: the section stays out of the page and shows no
  // loading state.
  if (!seasons?.length) return null;

  // A season is addressed by the ids of its show together with its number, as no ids of its own
  // are used.
  const watchedSeason = ({ number: season, aired, completed }: SeasonProgress): WatchWrite => ({
    action: { action: 'watched', kind: 'season', ids: show.ids, season },
    toast: t('media.watchMarked', { title: `${show.title} ${t('media.watchSeason', { season: String(season) })}` }),
    // Marking sets the count to all that has aired, and undoing restores the count from when this
    // write was built: 3 of 10 becomes 10, then 3 again. An episode's undo instead subtracts one
    // from the count it is given.
    sendIn: (send, undoes) => changeWatchedCount(show, season, () => (undoes ? completed : aired), send),
  });
  return (
    <section className="media-section" data-testid="watch-seasons">
      <h3 className="media-heading">{t('media.watchSeasons')}</h3>
      {seasons.map((season) => {
        const { number, aired, completed } = season;
        const isOpen = open === number;
        const Caret = isOpen ? ChevronDown : ChevronRight;
        return (
          <div key={number} data-testid="watch-season">
            <div className="watch-line">
              <button
                type="button"
                className="watch-line-name"
                aria-expanded={isOpen}
                data-testid="watch-season-open"
                onClick={() => setOpen(isOpen ? undefined : number)}
              >
                <Caret size="1.1em" aria-hidden />
                <b>{t('media.watchSeason', { season: String(number) })}</b>{' '}
                <span className="hint">{t('media.watchSeasonCount', { done: completed, of: aired })}</span>
              </button>
              {isDone(season) ? (
                <CircleCheck className="watch-season-done" role="img" aria-label={t('media.watchSeasonDone')} />
              ) : (
                <Button
                  className="pill"
                  waits={writing.isQueued(watchedSeason(season))}
                  data-testid="watch-season-mark"
                  onClick={() => writing.write(watchedSeason(season))}
                >
                  {t('media.watchMark')}
                </Button>
              )}
            </div>
            {isOpen && <WatchEpisodeList show={show} season={season} writing={writing} />}
          </div>
        );
      })}
    </section>
  );
}
