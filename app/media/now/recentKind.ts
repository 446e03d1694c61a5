import type { NowPlaying } from '~/core/api/media/music';
import type { LibraryKind } from '~/media/page/tabNames';
import { isLinkUri, isYoutubeId } from '~/media/player/mediaNames';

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
