/*
 * Draws the seek lines of a full player, one for the whole length and one for the current chapter.
 * Both report through the same FrameSeek callbacks in whole positions, so the chapter strip
 * converts its own positions before passing them on. It also remembers which chapter a drag began
 * in until the drag ends or is cancelled.
 */
import { type ReactNode, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { SeekLine } from '~/shell/gestures/seek/SeekLine';
import type { PlayerSeek } from '~/speech/player/kit/MiniPlayerBar';
import { type Chapter, type ChapterSpan, currentChapter, formatSheetTime, wholePosition } from './chapters';

/**
 * Used as the step of the chapter's line, whose position and length are in seconds.
 */
const chapterKeyStep = 10;

/** The seek strip of a full player. */
export interface FrameSeek extends PlayerSeek {
  disabled?: boolean;
  title?: ReactNode;
  titleClassName?: string;
  time?: string;
  timeTestId?: string;
  className?: string;
  chapters?: Chapter[];
}

/** The whole length, with a title and the time above the line. `bare` leaves the title to a chapter strip below. */
export function WholeStrip({ seek, bare }: { seek: FrameSeek; bare: boolean }) {
  const t = useTranslate();
  // Takes out what the head shows and the chapter list, so that only the seek line's own props are
  // spread onto it.
  const { title, titleClassName, time, timeTestId, className, chapters: _chapters, ...line } = seek;
  const head = (
    <div className="strip-head">
      {!bare && (
        <span className={classNames('strip-title', titleClassName)} data-testid="strip-title">
          {title}
        </span>
      )}
      <span className="sheet-time" data-testid={timeTestId}>
        {time}
      </span>
    </div>
  );
  return (
    <SeekLine
      {...line}
      tap
      fill={!bare}
      head={head}
      label={bare ? t('media.seekWhole') : seek.label}
      className={classNames('sheet-seek', bare && 'strip-whole', className)}
    />
  );
}

interface ChapterStripProps {
  seek: FrameSeek;
  chapters: ChapterSpan[];
  /** The title of the chapter that was just jumped to. */
  jumpedTo: string | undefined;
}

/** The current chapter alone. A drag stays in the chapter it began in. */
export function ChapterStrip({ seek, chapters, jumpedTo }: ChapterStripProps) {
  const t = useTranslate();
  const [dragged, setDragged] = useState<number>();
  // The chapter of a running drag wins over the one at the current position. If the list has
  // shrunk and that index is gone, the position decides again.
  const index = dragged !== undefined && chapters[dragged] ? dragged : currentChapter(chapters, seek.pos ?? 0);
  const chapter = chapters[index];
  if (!chapter) return null;

  // Clamped because a chapter counts as current half a second early: at 59.7 with a start of 60,
  // the difference of -0.3 becomes 0.
  const within = Math.max(0, Math.min((seek.pos ?? 0) - chapter.start, chapter.length));
  const elapsed = formatSheetTime(within);
  const left = formatSheetTime(chapter.length - within);
  const head = (
    <div className="strip-head">
      <span className={classNames('strip-title', jumpedTo && 'under-jumped')} data-testid="strip-title">
        {chapter.title || seek.title}
      </span>
      {jumpedTo && (
        <span className="strip-title chapter-jumped" role="status" data-testid="chapter-jumped">
          {jumpedTo}
        </span>
      )}
      <span className="sheet-time" data-testid="chapter-time">
        {elapsed} −{left}
      </span>
    </div>
  );
  return (
    <SeekLine
      tap
      fill
      head={head}
      className="sheet-seek strip-chapter"
      pos={within}
      dur={chapter.length}
      disabled={seek.disabled}
      step={chapterKeyStep}
      label={t('media.seekChapter')}
      valueText={`${chapter.title}, ${t('media.chapterTimeText', { elapsed, left })}`}
      onMove={(pos) => {
        // Pins the chapter before the position is passed on. At 40 in a chapter that starts at 60
        // and lasts 40, wholePosition gives 99, not 100, so the drag does not spill into the next
        // one.
        setDragged(index);
        seek.onMove?.(wholePosition(chapter, pos));
      }}
      onEnd={(pos) => {
        setDragged(undefined);
        seek.onEnd?.(wholePosition(chapter, pos));
      }}
      onCancel={() => {
        setDragged(undefined);
        seek.onCancel?.();
      }}
    />
  );
}
