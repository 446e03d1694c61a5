import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import type { MediaDownload, NowPlaying } from '~/core/api/media/music';
import { formatAgo } from '~/i18n/formatAgo';
import { formatPlayTime } from '~/i18n/formatClock';
import type { Translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import type { LibraryKind } from '~/media/page/tabNames';
import { artistChannel, type ChannelRef, youtubeIdOf } from '~/media/player/mediaNames';
import { downloadPctText, findDownload } from '~/media/player/playback';
import type { GroupField } from './libraryLists';

/** A row of a library list: an item as the server sent it, or one song of a mix. */
export interface LibraryRow extends LibraryItem {
  /** For a song of a mix: the mix's title, and where the song lies in it, in seconds. */
  chapterOf?: string;
  start?: number;
  end?: number;
}

export const isMix = ({ mix, chapters }: LibraryItem) => mix && chapters.length > 0;

/** The name of the channel that published a mix; empty for other rows. */
export const mixChannel = (item: LibraryItem) => (isMix(item) && item.channel?.name) || '';

/** A row for each song of a mix. */
export const chapterRows = (mix: LibraryItem): LibraryRow[] =>
  mix.chapters.map(({ index, song, title, ...facts }, at) => ({
    ...mix,
    ...facts,
    id: `${mix.id}:${index ?? at}`,
    title: song || title,
    song: song || title,
    chapterOf: mix.title,
    chapters: [],
    mix: false,
  }));

export const rowTitle = (row: LibraryRow, kind: LibraryKind) =>
  (kind === 'music' && !mixChannel(row) && row.song) || row.title || row.uri;

/** Who made it. What the head of the row's group already says is left out. */
export function byLine(row: LibraryRow, kind: LibraryKind, groupedBy?: GroupField): string {
  if (kind === 'music') return mixChannel(row) || (groupedBy === 'artist' ? row.album : row.artist);
  return dotted(groupedBy !== 'author' && row.author, kind === 'book' && groupedBy !== 'series' && row.series);
}

/** Where a song lies in its mix; empty for other rows. */
export const chapterLine = (t: Translate, { chapterOf, start = 0 }: LibraryRow) =>
  chapterOf === undefined ? '' : t('media.chapterIn', { title: chapterOf, at: formatPlayTime(start * 1_000) });

/** The channel page that a music row's by-line leads to. */
export function channelTarget(row: LibraryRow, groupedBy?: GroupField): ChannelRef | undefined {
  const name = mixChannel(row) || (groupedBy !== 'artist' && row.artist);
  if (!name || /^(radio|album):/.test(row.uri)) return undefined;
  return artistChannel(name, row.channel?.name, youtubeIdOf(row.uri));
}

export type PlayerFile = Pick<NowPlaying, 'uri' | 'path'>;

/** Whether a row is what plays. Inside the player, a book or an episode is also known by its file. */
export function isPlayingRow(row: LibraryRow, kind: LibraryKind, nowUri?: string, player?: PlayerFile): boolean {
  if (row.chapterOf !== undefined || !row.uri) return false;
  if (kind === 'music') return (youtubeIdOf(row.uri) ?? row.uri) === (youtubeIdOf(nowUri) ?? nowUri);
  return player ? row.uri === player.uri || row.uri === player.path : row.uri === nowUri;
}

interface BadgeFacts {
  list: string;
  downloads: readonly MediaDownload[];
  /** In seconds. */
  now: number;
}

/** The short text at a row's end. */
export function rowBadge(t: Translate, row: LibraryRow, { list, downloads, now }: BadgeFacts): string {
  if (list === 'most' && row.plays) return t('media.plays', { n: row.plays });
  if (row.finished) return '✓';
  if (row.progress) return `${Math.round(row.progress * 100)}%`;
  if (list === 'all') return '';
  if (list === 'saved' && row.downloaded === false) {
    const download = findDownload(downloads, youtubeIdOf(row.uri), 'podcast');
    return download ? `⬇ ${downloadPctText(download.pct)}` : t('media.podLinkOnly');
  }
  if (list === 'albums' && row.tracks) return t('media.tracksN', { n: row.tracks });
  return row.at ? formatAgo(t, now - row.at) : '';
}
