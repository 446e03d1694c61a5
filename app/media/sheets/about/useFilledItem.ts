import { fetchRecentMedia } from '~/core/api/media/mediaLibrary';
import { useKnownSession } from '~/core/sessions/knownSessions';
import { fetchTargets } from '~/core/sessions/reads/across';
import { usePendingTitle } from '~/core/sessions/titles';
import { useLoad } from '~/lib/async/useLoad';
import { isLibraryKind } from '~/media/page/tabNames';
import { youtubeIdOf } from '~/media/player/mediaNames';
import type { AboutItem } from './aboutItem';

/** The row of an address in the first of the recent lists that has one. */
async function findRecent(uri: string, signal: AbortSignal) {
  const id = youtubeIdOf(uri);
  for (const kind of ['music', 'book', 'podcast'] as const) {
    const list = await fetchRecentMedia(signal, kind).catch(() => undefined);
    const row = list?.items.find((item) => (id ? youtubeIdOf(item.uri) === id : item.uri === uri));
    if (row || signal.aborted) return row && { ...row, kind: isLibraryKind(row.kind) ? row.kind : kind };
  }
  return undefined;
}

/** The player says little about what it plays; the library's row of it tells the rest. */
export function useFilledItem(item: AboutItem): AboutItem {
  const { playing, uri = '' } = item;
  const row = useLoad(playing && uri ? uri : null, (signal) => findRecent(uri, signal)).data;
  if (!row) return item;
  const { kind, artist, album, song, genre, author, series, narrator, moods, channel } = row;
  const facts = { kind, artist, album, song, genre, author, series, narrator, moods, channel };
  return { ...item, ...facts, art: item.art || row.art, session: item.session || row.session };
}

/** The title of the thread that an item was played from; empty while it is unknown. */
export function useThreadTitle({ session = '', thread }: AboutItem): string {
  const onDevice = usePendingTitle(session, useKnownSession(session)?.title ?? '');
  const known = thread || onDevice;
  const all = useLoad(session && !known ? session : null, (signal) => fetchTargets(signal, true));
  return known || (all.data?.sessions.find((row) => row.session === session)?.title ?? '');
}
