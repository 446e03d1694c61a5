/*
 * Lists the chapters of what is playing as numbered rows, marks the current one and seeks to a
 * row's start when it is chosen. The outer component turns the position into an index, and the
 * inner one draws the rows from that index.
 */
import type { MusicState } from '~/core/api/media/music';
import { formatPlayTime } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { chapterIndex } from '~/media/player/playback';
import { usePlayer, usePlayerBusy, usePosition } from '~/media/player/usePlayer';
import { MediaRow, TrackNumber } from '~/media/ui/rows/MediaRow';
import { RowSection } from '~/media/ui/rows/RowSection';

type Chapters = MusicState['chapters'];

/**
 * The index counts from 0 while the shown number counts from 1, so current = 2 marks the row
 * numbered 3. An index outside the list marks no row.
 */
function TrackList({ chapters, current }: { chapters: Chapters; current: number }) {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  return (
    <RowSection heading={t('media.tracks')} count={chapters.length} testId="now-tracks">
      {chapters.map(({ title, start_ms }, index) => (
        <MediaRow
          key={`${start_ms} ${title}`}
          art={<TrackNumber n={index + 1} />}
          title={title || '—'}
          titleKey={{
            'aria-label': t('media.trackLabel', { n: index + 1, title }),
            waits: busy,
            // The command takes whole seconds: a start of 61400 ms seeks to 61, and 61500 ms to
            // 62.
            onClick: () => player.act('seek', { to: Math.round(start_ms / 1_000) }),
          }}
          badge={formatPlayTime(start_ms)}
          on={index === current}
        />
      ))}
    </RowSection>
  );
}

/** The tracks of a mix. The list is rendered again only when another track becomes the current one. */
export function MixTracks({ chapters }: { chapters: Chapters }) {
  const current = chapterIndex(chapters, usePosition());
  return <TrackList chapters={chapters} current={current} />;
}
