/*
 * Draws one practice as a row: a tap on the title plays or watches it, a hold is reported to the
 * parent, and a practice with a video gets keys to keep and watch it. The row has no data of its
 * own and acts through the shared `actions` and the callbacks. Practices of the video site are
 * laid out differently: their picture opens About and can carry initials, and their time stands
 * beside the teacher instead of in the badge.
 */
import { Clapperboard } from 'lucide-react';
import type { PracticeItem } from '~/core/api/media/practice';
import { youtubeThumbUrl } from '~/files/video/videoLinks';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { MediaRow } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { catalogDate } from '~/media/ui/times';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Key } from '~/shell/ui/Key';
import { firstInitials, isVideoSiteItem } from './practiceItems';
import type { PracticeActions } from './usePracticeActions';
import type { Keeping } from './video/KeepKey';
import { KeepKey } from './video/KeepKey';

const holdMs = 550;

interface PracticeRowProps {
  item: PracticeItem;
  /** It stands for a feed without episodes. */
  placeholder: boolean;
  /**
   * Finished text, made by the parent because it depends on the filter of the list.
   */
  time: string;
  actions: PracticeActions;
  keeping: Keeping;
  onAbout: (item: PracticeItem) => void;
  onHold: (item: PracticeItem) => void;
}

export function PracticeRow({ item, placeholder, time, actions, keeping, onAbout, onHold }: PracticeRowProps) {
  const t = useTranslate();
  const hold = useLongPress(() => onHold(item), { ms: holdMs, onMenu: true });
  const { title, teacher, youtube_id, video } = item;
  const onSite = isVideoSiteItem(item);
  const published = catalogDate(item.published, { day: 'numeric', month: 'short' });
  // A site practice reads teacher and time. Any other reads show and publishing date, which leaves
  // its time for the badge.
  const sub = onSite ? dotted(teacher, time) : dotted(item.show, published);
  const watchLabel = t('media.practiceWatch', { title });
  const tap = () => {
    // `aria-disabled` only announces the state and blocks no click, so a row without episodes has
    // to refuse the tap here.
    if (placeholder) return;
    // Only a `video` of 'file' is watched on a tap. With any other value the tap plays, and
    // watching is left to the separate key.
    void (video === 'file' ? actions.watch(item) : actions.play(item));
  };

  // False for practices from elsewhere, which puts nothing over their picture. A site practice
  // without a teacher takes its initials from the title.
  const initials = onSite && firstInitials(teacher || title);
  // A `youtube_id` wins over the practice's own `art` for the picture. In the title key `hold` is
  // spread first, so the label and tap that follow take precedence over any props of the same
  // name.
  return (
    <MediaRow
      testId="practice-row"
      on={actions.isPending(item)}
      art={
        <MediaArt
          src={youtube_id ? youtubeThumbUrl(youtube_id, 'medium') : item.art}
          kind={item.source === 'podcast' ? 'podcast' : 'practice'}
          shape="wide"
        >
          {initials && <span className="initials" data-initials={initials} />}
        </MediaArt>
      }
      artKey={onSite ? { label: t('media.aboutRow', { title }), onClick: () => onAbout(item) } : undefined}
      title={title}
      // Not `disabled`: the key must still take a hold, and log a tap that it ignores.
      titleKey={{
        ...hold,
        'aria-label': t('media.practicePlay', { title }),
        'aria-disabled': placeholder || actions.busy,
        onClick: tap,
      }}
      sub={placeholder ? t('media.practiceNoEpisodes') : sub}
      badge={!onSite && time}
    >
      {video && (
        <>
          <KeepKey item={item} keeping={keeping} />
          <Key
            look="icon"
            aria-label={watchLabel}
            title={watchLabel}
            waits={actions.busy}
            data-testid="practice-watch"
            onClick={() => actions.watch(item)}
          >
            <Clapperboard size="1em" aria-hidden />
          </Key>
        </>
      )}
    </MediaRow>
  );
}
