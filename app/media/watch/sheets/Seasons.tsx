import { ChevronDown, ChevronRight, CircleCheck } from 'lucide-react';
import { useState } from 'react';
import type { WatchItem } from '~/core/api/media/watch';
import { fetchWatchSeason, fetchWatchShow, type WatchEpisode } from '~/core/api/media/watchTitles';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { catalogDate } from '~/media/ui/times';
import { useReloadAfterWrite, type Writing } from '~/media/watch/useWatchWriter';
import { episodeLabel, type WatchWrite, watchedKeyLabel } from '~/media/watch/watchItems';
import { RowKey } from '~/media/watch/watchRows';
import { Button } from '~/shell/ui/Button';
import { LoadState } from '~/shell/ui/feedback/LoadState';

/** The episodes of one season, each with its overview and its watched mark. */
function WatchEpisodeList({ show, season, writing }: { show: WatchItem; season: number; writing: Writing }) {
  const t = useTranslate();
  const [open, setOpen] = useState<number>();
  const id = show.ids.slug || show.ids.trakt || '';
  const load = useLoad([id, season], async (signal) => (await fetchWatchSeason(id, season, signal)).episodes);
  useReloadAfterWrite(writing.again, load.reload);

  const nameOf = (episode: WatchEpisode) => `${show.title} ${episodeLabel(t, episode)}`;
  const watchedEpisode = (episode: WatchEpisode): WatchWrite => ({
    action: { action: 'watched', kind: 'episode', ids: episode.ids },
    toast: t('media.watchMarked', { title: nameOf(episode) }),
  });
  const mark = async (episode: WatchEpisode) => {
    if (!(await writing.write(watchedEpisode(episode)))) return;
    load.setData((all) => all.map((one) => (one.number === episode.number ? { ...one, watched: true } : one)));
  };

  return (
    <div className="watch-episodes" data-testid="watch-episodes">
      <LoadState of={load} />
      {load.data?.map((episode) => {
        const { number, title, watched } = episode;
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
                  onClick={() => mark(episode)}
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
  const [open, setOpen] = useState<number>();
  const { data, reload } = useLoad([traktId], (signal) => fetchWatchShow(traktId, signal));
  useReloadAfterWrite(writing.again, reload);
  if (!data?.seasons.length) return null;

  const watchedSeason = (season: number): WatchWrite => ({
    action: { action: 'watched', kind: 'season', ids: show.ids, season },
    toast: t('media.watchMarked', { title: `${show.title} ${t('media.watchSeason', { season: String(season) })}` }),
  });
  return (
    <section className="media-section" data-testid="watch-seasons">
      <h3 className="media-heading">{t('media.watchSeasons')}</h3>
      {data.seasons.map(({ number, aired, completed }) => {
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
              {aired > 0 && completed >= aired ? (
                <CircleCheck className="watch-season-done" role="img" aria-label={t('media.watchSeasonDone')} />
              ) : (
                <Button
                  className="pill"
                  waits={writing.isQueued(watchedSeason(number))}
                  data-testid="watch-season-mark"
                  onClick={() => writing.write(watchedSeason(number))}
                >
                  {t('media.watchMark')}
                </Button>
              )}
            </div>
            {isOpen && <WatchEpisodeList show={show} season={number} writing={writing} />}
          </div>
        );
      })}
    </section>
  );
}
