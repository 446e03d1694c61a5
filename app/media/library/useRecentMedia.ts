import { useState } from 'react';
import { fetchRecentMedia, type LibraryItem } from '~/core/api/media/mediaLibrary';
import type { NowPlaying } from '~/core/api/media/music';
import { changesByList } from '~/core/net/routing/changesByList';
import { serviceServer } from '~/core/net/routing/serviceServers';
import { useLoad } from '~/lib/async/useLoad';
import type { LibraryKind } from '~/media/page/tabNames';
import { isLinkUri, isYoutubeId } from '~/media/player/mediaNames';
import { noteKeysMoved } from '~/shell/gestures/movedKeys';

/** What the user has changed in the lists of the library. */
export const libraryChanges = changesByList<LibraryItem[]>();

/**
 * Loads one list of the library, and again whenever `reloadKey` changes; without a kind, nothing. Every list that has
 * loaded is kept, so that it shows at once when it is chosen again.
 */
export function useRecentMedia(
  kind: LibraryKind | undefined,
  list: string,
  reloadKey: string,
  onLists?: (answered: string, offered: string[]) => void,
) {
  const [kept, setKept] = useState<Record<string, LibraryItem[]>>({});
  const { error, loading, reload } = useLoad(kind ? [kind, list, reloadKey] : null, async (signal) => {
    const request = fetchRecentMedia(signal, kind, list);
    await libraryChanges.read(`${kind} ${list}`, serviceServer('/music'), async () => (await request).items);
    const answer = await request;
    if (signal.aborted) return;
    const name = `${kind} ${answer.list}`;
    noteKeysMoved();
    setKept((lists) => ({ ...lists, [name]: answer.items }));
    onLists?.(answer.list, answer.lists);
  });
  return { items: kept[`${kind} ${list}`], error, loading, reload };
}

type Playing = Pick<NowPlaying, 'uri' | 'path' | 'media_id'>;
type Rows = { uri: string }[] | undefined;

export const isSurelyMusic = ({ media_id, uri }: Playing) => isYoutubeId(media_id) || isLinkUri(uri);

/** Guesses the kind of what plays from the recent books and podcasts; undefined while a list is still needed. */
export function guessKind(now: Playing, books: Rows, podcasts: Rows): LibraryKind | undefined {
  if (isSurelyMusic(now)) return 'music';
  const holdsIt = (rows: Rows) => rows?.some(({ uri }) => uri !== '' && (uri === now.uri || uri === now.path));
  if (holdsIt(books)) return 'book';
  if (holdsIt(podcasts)) return 'podcast';
  return books && podcasts ? 'music' : undefined;
}
