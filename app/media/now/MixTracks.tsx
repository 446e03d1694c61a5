import type { MusicState } from '~/core/api/media/music';
import { formatPlayTime } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { chapterIndex } from '~/media/player/playback';
import { usePlayer, usePlayerBusy, usePosition } from '~/media/player/usePlayer';
import { MediaRow, MediaRows, TrackNumber } from '~/media/ui/MediaRow';

type Chapters = MusicState['chapters'];

function TrackList({ chapters, current }: { chapters: Chapters; current: number }) {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  return (
    <section data-testid="now-tracks">
      <h3 className="media-heading">{dotted(t('media.tracks'), String(chapters.length))}</h3>
      <MediaRows>
        {chapters.map(({ title, start_ms }, index) => (
          <MediaRow
            key={`${start_ms} ${title}`}
            art={<TrackNumber n={index + 1} />}
            title={title || '—'}
            titleKey={{
              'aria-label': t('media.trackLabel', { n: index + 1, title }),
              disabled: busy,
              onClick: () => player.act('seek', { to: Math.round(start_ms / 1_000) }),
            }}
            badge={formatPlayTime(start_ms)}
            on={index === current}
          />
        ))}
      </MediaRows>
    </section>
  );
}

/** The tracks of a mix. The list is rendered again only when another track becomes the current one. */
export function MixTracks({ chapters }: { chapters: Chapters }) {
  const current = chapterIndex(chapters, usePosition());
  return <TrackList chapters={chapters} current={current} />;
}
