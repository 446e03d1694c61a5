import { fetchRecentMedia, type LibraryItem } from '~/core/api/media/mediaLibrary';
import { useFeature } from '~/core/net/features/featureHooks';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import { sessionsOfAnyAge } from '~/core/sessions/sessions';
import { useLoad } from '~/lib/async/useLoad';
import { useSettled } from '~/lib/clock';
import type { LibraryKind } from '~/media/page/tabNames';
import { useMediaDownloads, useMusic } from '~/media/player/MusicPlayer';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { noteKeysMoved } from '~/shell/gestures/movedKeys';
import { sortRows } from './model/groups';
import type { LibraryModel, LibraryView } from './model/LibraryModel';
import type { LibrarySort } from './model/libraryLists';
import { rowsMatching } from './model/searchRows';
import { libraryChanges, useRecentMedia } from './useRecentMedia';

const settleMs = 300;

/** Changes when the list may have: something else plays, the user changed it, or a podcast download began or ended. */
function useReloadKey({ kind }: LibraryModel, reloads: number): string {
  const nowUri = useMusic(({ now }) => now?.uri) ?? '';
  const downloads = useMediaDownloads().filter(({ purpose }) => kind === 'podcast' && purpose === 'podcast');
  return [nowUri, reloads, ...downloads.map(({ id }) => id).sort()].join();
}

/** The server's own search of a list, which reaches further than the rows that it sends unasked. */
function useServerSearch({ kind }: LibraryModel, list: string, text: string, reloadKey: string) {
  const canSearch = useFeature('music_search', useServiceServer('/music'));
  const settled = useSettled(text, settleMs);
  const { data, ...load } = useLoad(
    canSearch && settled ? [list, settled, reloadKey] : null,
    async (signal) => {
      const { items } = await fetchRecentMedia(signal, kind, list, settled).finally(noteKeysMoved);
      return { list, text: settled, items };
    },
    { keepPrevious: true },
  );
  const items = data?.list === list && data.text === text ? data.items : undefined;
  return { ...load, items, isOpen: canSearch && text !== '' && !items };
}

/** A hook of its own, so that the sorted rows are kept while only the query changes. */
function useSorted(items: LibraryItem[] | undefined, sort: LibrarySort, kind: LibraryKind) {
  'use memo';
  return items && sortRows(items, sort, kind);
}

/** Brings the titles of the threads that played these rows, where this device doesn't know them yet. */
function useThreadTitles(items: LibraryItem[] = []): void {
  const sessions = [...new Set(items.flatMap(({ session }) => session || []))];
  useLoad(sessions.length ? sessions : null, async () => {
    if (!sessions.every(sessionTitle)) await sessionsOfAnyAge();
  });
}

/** The list's rows, searched and sorted; undefined until it has loaded. */
export function useShownRows(model: LibraryModel, { list, query, sort, reloads }: LibraryView) {
  const text = query.trim();
  const reloadKey = useReloadKey(model, reloads);
  const { items, ...recent } = useRecentMedia(model.kind, list, reloadKey, (answered, offered) =>
    model.takeAnswer(list, answered, offered),
  );
  useThreadTitles(items);
  const found = useServerSearch(model, list, text, reloadKey);
  const changed = libraryChanges.useOver(`${model.kind} ${list}`, useServiceServer('/music'), found.items ?? items);
  const sorted = useSorted(changed, sort, model.kind);
  const rows = sorted && !found.items ? rowsMatching(sorted, text) : sorted;
  // The server may still find some, so the list must not say that there are none.
  if (found.isOpen && rows?.length === 0) return { ...recent, ...found, rows: undefined };
  return { ...recent, rows };
}
