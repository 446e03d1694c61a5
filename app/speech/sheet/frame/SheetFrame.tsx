/*
 * Lays out a full player from slots that the caller fills, and adds chapter handling when the seek
 * data has usable chapters. The chapter spans are worked out on each render and drive the second
 * strip, the extra keys and the class names together. A chapter key seeks through the same onEnd
 * as a finished drag, then shows the target's title for a while on the chapter strip. The modal
 * sheet at the end puts this frame in a portal and supplies its dialog props and close key.
 */
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { classNames } from '~/lib/dom/classNames';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import { useSwipeDown } from '~/shell/gestures/useSwipeDown';
import { useScrimClose } from '~/shell/overlay/useScrimClose';
import { ChapterStepIcon, ChevronIcon } from '~/speech/player/kit/icons';
import { Equaliser, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { chapterSpans, currentChapter, previousChapter, withChapterKeys } from './chapters';
import { ChapterStrip, type FrameSeek, WholeStrip } from './SeekStrips';
import './sheetFrame.css';

/**
 * In milliseconds, so the title of a chapter jumped to is set to show for 2.5 seconds.
 */
const chapterFlashMs = 2_500;

/**
 * The title, seek data and transport are required; the optional slots simply leave their place
 * empty.
 */
export interface SheetFrameProps {
  className?: string;
  paused?: boolean;
  testId?: string;
  /** Spread on the root: a dialog's role, drag handlers. */
  rootProps?: ComponentProps<'section'>;
  grip?: boolean;
  close?: ReactNode;
  titleBack?: ReactNode;
  /** The line above the title. */
  kicker?: ReactNode;
  title: ReactNode;
  sub?: ReactNode;
  titleNext?: ReactNode;
  /** What stands above the seek strip. */
  lead?: ReactNode;
  seek: FrameSeek;
  transport: ReactNode;
  /** Further rows: below the keys, or beside them on a wide screen. */
  children?: ReactNode;
}

/** The frame of every full player: a head, a seek strip (two with chapters), the transport keys and further rows. */
export function SheetFrame(props: SheetFrameProps) {
  const { className, paused, testId, rootProps, kicker, seek, transport, children } = props;
  const t = useTranslate();
  const [jumpedTo, flash] = useTimedState<string>(chapterFlashMs);
  // Empty with fewer than two chapters or without a length. The frame then has one strip with the
  // title on it, and the transport stays as it was given.
  const chapters = chapterSpans(seek.chapters, seek.dur);
  const hasChapters = chapters.length > 0;

  // Builds either key. The target is undefined after the last chapter, which disables the "next"
  // key.
  const chapterKey = (next: boolean) => {
    const pos = seek.pos ?? 0;
    // With starts at 0, 60 and 100, "previous" at 62 goes to 0, since only 2 seconds have played,
    // but at 70 it goes back to 60. "Next" at 70 goes to 100.
    const target = chapters[next ? currentChapter(chapters, pos) + 1 : previousChapter(chapters, pos)];
    const jump = () => {
      if (!target) return;
      // No onMove comes first, so the handler must accept an end without a drag before it.
      seek.onEnd?.(target.start);
      flash(target.title);
    };
    // Serves as both the text key and the React key; the latter is needed because withChapterKeys
    // returns the keys in an array.
    const name = next ? 'media.nextChapter' : 'media.prevChapter';
    return (
      <PlayerKey key={name} className="chapter-step" label={t(name)} disabled={seek.disabled || !target} onClick={jump}>
        <ChapterStepIcon next={next} />
      </PlayerKey>
    );
  };

  // The root props are spread first, so a className or test id among them gives way to the frame's
  // own.
  return (
    <section {...rootProps} className={classNames('full-player', className, paused && 'paused')} data-testid={testId}>
      {props.grip && <div className="full-grip" aria-hidden />}
      <div className="full-head">
        {props.close}
        {props.titleBack}
        <div className="full-titles">
          {kicker && (
            <p className="full-kicker">
              <Equaliser on={!paused} /> {kicker}
            </p>
          )}
          <h2>{props.title}</h2>
          {props.sub && <div className="full-sub">{props.sub}</div>}
        </div>
        {props.titleNext}
      </div>
      <div className="full-main">
        {props.lead}
        <div className={classNames('full-progress', hasChapters && 'two-lines')}>
          <WholeStrip seek={seek} bare={hasChapters} />
          {hasChapters && <ChapterStrip seek={seek} chapters={chapters} jumpedTo={jumpedTo} />}
        </div>
        <div className={classNames('full-transport', hasChapters && 'with-chapters')}>
          {hasChapters ? withChapterKeys(transport, chapterKey(false), chapterKey(true)) : transport}
          {hasChapters && <span className="chapter-break" aria-hidden />}
        </div>
      </div>
      {children && <div className="full-rows">{children}</div>}
    </section>
  );
}

/**
 * The frame's root props, grip and close key are left out because the sheet fills them.
 */
interface PlayerSheetProps extends Omit<SheetFrameProps, 'rootProps' | 'grip' | 'close'> {
  label: string;
  onClose: () => void;
}

/** A full player as a modal sheet, which closes when it is pulled down. */
export function PlayerSheet({ label, onClose, className = '', ...frame }: PlayerSheetProps) {
  const t = useTranslate();
  // Handed over in rootProps, so it points at the frame's section, the element with the dialog
  // role, and not at the scrim around it.
  const box = useRef<HTMLElement>(null);
  const scrim = useScrimClose(onClose);
  const swipe = useSwipeDown(onClose);
  useFocusInside(box);
  const close = (
    <PlayerKey className="full-close muted" atOnce label={t('common.close')} onClick={() => onClose()}>
      <ChevronIcon down />
    </PlayerKey>
  );
  return createPortal(
    <div className="sheet-wrap speech-sheet-wrap" {...scrim}>
      <SheetFrame
        {...frame}
        grip
        className={`speech-sheet ${className}`}
        close={close}
        rootProps={{ ...swipe, ref: box, role: 'dialog', 'aria-modal': true, 'aria-label': label, tabIndex: -1 }}
      />
    </div>,
    document.body,
  );
}
