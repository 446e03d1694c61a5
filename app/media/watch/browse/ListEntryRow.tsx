/*
 * Draws one list of titles as a media row with a list icon for its art; pressing the name calls
 * onOpen, and the caller decides what opening means.
 */
import { ListVideo } from 'lucide-react';
import type { WatchListEntry } from '~/core/api/watch/watch';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { MediaArt } from '~/media/ui/MediaArt';
import { MediaRow } from '~/media/ui/rows/MediaRow';

/** Somebody's list of titles. */
export function ListEntryRow({ list, onOpen }: { list: WatchListEntry; onOpen: () => void }) {
  const t = useTranslate();
  const { name, item_count: n, user, likes } = list;
  // The count is tested against undefined, so a list with 0 titles still says so.
  return (
    <MediaRow
      testId="watch-list-row"
      art={
        <MediaArt src={undefined} className="watch-poster">
          <ListVideo strokeWidth={1.5} />
        </MediaArt>
      }
      title={name}
      titleKey={{ onClick: () => onOpen() }}
      sub={dotted(n !== undefined && t('media.watchListCount', { n }), user, likes && `♥ ${likes}`)}
    />
  );
}
