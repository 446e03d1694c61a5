/*
 * Lists one season's episodes and lets the user mark them as watched. The season is loaded by show
 * id and season number, and loaded again through `useReloadAfterWrite` when the shared writer's
 * `again` value calls for it. A mark goes through that writer first, and the loaded rows are
 * changed only after it succeeds.
 */
import { useState } from 'react';
import type { WatchItem } from '~/core/api/watch/watch';
import { fetchWatchSeason, type WatchEpisode } from '~/core/api/watch/watchTitles';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { catalogDate } from '~/media/ui/catalogDate';
import { WatchedKey } from '~/media/watch/FoundRow';
import { useReloadAfterWrite, type Writing } from '~/media/watch/useWatchWriter';
import { episodeLabel } from '~/media/watch/watchItems';
import { LoadState } from '~/shell/ui/feedback/LoadState';

/** The episodes of one season, each with its overview and its watched mark. */
export function WatchEpisodeList({ show, season, writing }: { show: WatchItem; season: number; writing: Writing }) {
  const t = useTranslate();
  // Holds the number of the one episode whose overview is open, so opening episode 5 closes
  // episode 4. Undefined means that none is open.
  const [open, setOpen] = useState<number>();
  // `||` passes over an empty slug as well as a missing one, then falls back to the other id.
  const id = show.ids.slug || show.ids.trakt || '';
  const load = useLoad([id, season], async (signal) => (await fetchWatchSeason(id, season, signal)).episodes);
  useReloadAfterWrite(writing.again, load.reload);

  const nameOf = (episode: WatchEpisode) => `${show.title} ${episodeLabel(t, episode)}`;
  const mark = async (episode: WatchEpisode) => {
    const action = { action: 'watched', kind: 'episode', ids: episode.ids };
    // A falsy result from the writer ends here, so a write that didn't go through leaves the row
    // unmarked.
    if (!(await writing.write({ action, toast: t('media.watchMarked', { title: nameOf(episode) }) }))) return;
    // Replaces just the row with this number, so the mark shows without waiting for the reload.
    // Numbers can serve as keys because the list holds a single season.
    load.setData((all) => all.map((one) => (one.number === episode.number ? { ...one, watched: true } : one)));
  };

  return (
    <div className="watch-episodes" data-testid="watch-episodes">
      <LoadState of={load} />
      {load.data?.map((episode) => {
        // An undefined `watched` differs from false: it gives no mark key at all. A watched
        // episode has its key pressed and disabled, so this list can't take a mark back.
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
                <WatchedKey
                  label={watched ? `${t('media.watchWatched')}: ${name}` : t('media.watchMarkRow', { title: name })}
                  pressed={watched}
                  disabled={watched}
                  waits={writing.busy}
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
