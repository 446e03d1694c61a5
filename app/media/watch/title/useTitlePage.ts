import { useEffect, useEffectEvent, useState } from 'react';
import type { WatchItem } from '~/core/api/watch/watch';
import { fetchWatchTitle, type WatchTitlePage } from '~/core/api/watch/watchTitles';
import { useLoad } from '~/lib/async/useLoad';
import { useReloadAfterWrite } from '~/media/watch/useWatchWriter';
import { isEpisode } from '~/media/watch/watchItems';
import { readKind, titlePageId } from './titleFacts';

const trailerRetryMs = 4_000;
const trailerRetries = 6;

/** A title's page. It is loaded again after each write, and a few times while the server still looks for a trailer. */
export function useTitlePage(item: WatchItem, again: number): WatchTitlePage | undefined {
  const kind = readKind(item);
  const id = titlePageId(item);
  const episode = isEpisode(item) ? { season: item.season ?? 0, number: item.number ?? 0 } : undefined;
  const { data, error, loading, reload } = useLoad(
    id ? [kind, id] : null,
    (signal) => fetchWatchTitle(kind, id ?? '', episode, signal),
    // The id changes when the answer brings a better one for the same title.
    { keepPrevious: true },
  );
  useReloadAfterWrite(again, reload);

  const [retried, setRetried] = useState({ id, count: 0 });
  const count = retried.id === id ? retried.count : 0;
  const retry = useEffectEvent(() => {
    setRetried({ id, count: count + 1 });
    reload();
  });
  const isDue = Boolean(data?.trailer_pending) && !loading && !error && count < trailerRetries;
  useEffect(() => {
    if (!isDue) return;
    const timer = setTimeout(() => retry(), trailerRetryMs);
    return () => clearTimeout(timer);
  }, [isDue]);
  return data;
}
