/*
 * Lists a show's seasons with their watched counts, lets one of them unfold into its episodes, and
 * marks whole seasons as watched. The counts come from the server and are not adjusted here: a
 * mark goes out through `writing`, and the change of `again` then loads them anew. The episode
 * list gets the same `writing`, so its writes refresh these counts too.
 */
import { ChevronDown, ChevronRight, CircleCheck } from 'lucide-react';
import { useState } from 'react';
import type { WatchItem } from '~/core/api/watch/watch';
import { fetchWatchShow } from '~/core/api/watch/watchTitles';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { useReloadAfterWrite, type Writing } from '~/media/watch/useWatchWriter';
import { Button } from '~/shell/ui/Button';
import { WatchEpisodeList } from './WatchEpisodeList';

/** A show's seasons, with how much of each the user has watched. */
export function Seasons({ show, traktId, writing }: { show: WatchItem; traktId: Id; writing: Writing }) {
  const t = useTranslate();
  // Holds one season number, so opening a season closes the one before. Undefined means that all
  // are closed.
  const [open, setOpen] = useState<number>();
  const { data, reload } = useLoad([traktId], (signal) => fetchWatchShow(traktId, signal));
  useReloadAfterWrite(writing.again, reload);
  // Covers loading, failure and a show without seasons alike. It has to stay below the hooks,
  // which must run in the same order on each render.
  if (!data?.seasons.length) return null;

  // The ids are the show's; the season is told apart by its number alone.
  const mark = (season: number) =>
    writing.write({
      action: { action: 'watched', kind: 'season', ids: show.ids, season },
      toast: t('media.watchMarked', { title: `${show.title} ${t('media.watchSeason', { season: String(season) })}` }),
    });
  return (
    <section className="media-section" data-testid="watch-seasons">
      <h3 className="media-heading">{t('media.watchSeasons')}</h3>
      {data.seasons.map(({ number, aired, completed }) => {
        // A strict comparison lets a season 0 be open, which a test for truth would not.
        const isOpen = open === number;
        // The capital letter matters: JSX would take a lower-case name for an HTML tag.
        const Caret = isOpen ? ChevronDown : ChevronRight;
        // With 10 episodes aired, 10 completed shows the check and 8 still offers the key. A
        // season with none aired has 0 of 0 and is not called done, which the test for aired > 0
        // sees to.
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
                  waits={writing.busy}
                  data-testid="watch-season-mark"
                  onClick={() => mark(number)}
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
