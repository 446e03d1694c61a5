/*
 * Finds, orders and labels the downloads of the media player, without changing the lists it is
 * given.
 */
import type { MediaDownload } from '~/core/api/media/music';

/**
 * Both fields must match: an id listed for "music" isn't found for "book".
 */
export const findDownload = (downloads: readonly MediaDownload[], id: string | undefined, purpose: string) =>
  id ? downloads.find((download) => download.id === id && download.purpose === purpose) : undefined;

/** Whether playback waits for this download. */
export const holdsUpPlayback = ({ purpose }: MediaDownload) => purpose === 'music' || purpose === 'book';

/** The downloads that playback waits for come first. */
export const orderDownloads = (downloads: readonly MediaDownload[]) => [
  ...downloads.filter(holdsUpPlayback),
  ...downloads.filter((download) => !holdsUpPlayback(download)),
];

/**
 * Only an unknown share gives the ellipsis; 0 gives "0%", and 99.5 already "100%".
 */
export const downloadPctText = (pct: number | undefined) => (pct === undefined ? '…' : `${Math.round(pct)}%`);
