/*
 * Turns shows into media rows in the order given, with the title as the key that opens a show. It
 * holds no state: the caller brings the shows and decides what opening means. An empty array gives
 * an empty `MediaRows`, so any message about that is the caller's to show.
 */
import type { PodcastShow } from '~/core/api/media/podcasts';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { MediaArt } from '~/media/ui/MediaArt';
import { MediaRow, MediaRows } from '~/media/ui/rows/MediaRow';
import { showKey } from './podcastRules';

export function ShowRows({ shows, onOpen }: { shows: PodcastShow[]; onOpen: (show: PodcastShow) => void }) {
  const t = useTranslate();
  return (
    <MediaRows>
      {shows.map((show) => (
        <MediaRow
          key={showKey(show)}
          testId="podcast-show-row"
          art={<MediaArt src={show.art} kind="podcast" />}
          title={show.title}
          titleKey={{ onClick: () => onOpen(show) }}
          sub={dotted(show.author, show.genre, show.following && t('media.podcastFollowingMark'))}
        />
      ))}
    </MediaRows>
  );
}
