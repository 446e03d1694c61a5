import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import type { TextKey } from '~/i18n/runtime';

const linkPrefix = 'podcast-link:';

export const podcastLinkId = ({ link, id }: LibraryItem) =>
  [link, String(id)].find((text) => text.startsWith(linkPrefix));

/** A saved link of which the server could keep a copy. The link of a feed's episode is not downloaded from here. */
export const isUndownloadedLink = (item: LibraryItem) =>
  item.downloaded === false && podcastLinkId(item)?.startsWith(`${linkPrefix}ep-`) === false;

/** Explains the keys of the sheet that manages a saved link or an album. */
export function manageHint(item: LibraryItem, list: string, canDownload: boolean): TextKey {
  if (list === 'albums') return 'media.albumRemoveHint';
  if (item.downloaded) return 'media.linkClearHint';
  return canDownload ? 'media.linkDownloadHint' : 'media.linkRemoveHint';
}
