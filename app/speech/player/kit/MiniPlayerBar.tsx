import { type HTMLAttributes, type ReactNode, useRef } from 'react';
import { classNames } from '~/lib/dom/classNames';
import { SeekLine } from '~/shell/gestures/seek/SeekLine';
import './miniPlayer.css';

/** A player's position in seconds, and what a drag on its line does. Without `onEnd` the line only shows it. */
export interface PlayerSeek {
  pos?: number | null;
  dur?: number | null;
  marks?: number[];
  snap?: boolean;
  loadMarks?: () => Promise<number[]>;
  label: string;
  valueText?: string;
  onMove?: (pos: number) => void;
  onEnd?: (pos: number) => void;
  onCancel?: () => void;
}

interface MiniPlayerBarProps {
  className?: string;
  label: string;
  testId?: string;
  titled?: boolean;
  /** A sideways drag on the title seeks too. */
  titleSeek?: boolean;
  paused?: boolean;
  /** Spread on the bar, for swipe handlers. */
  barProps?: HTMLAttributes<HTMLElement>;
  seek?: PlayerSeek | null;
  /** The text left of the seek line, such as the time left. */
  end?: ReactNode;
  endTitle?: string;
  endTestId?: string;
  title: ReactNode;
  /** Keys before and after the title. */
  titleBack?: ReactNode;
  titleNext?: ReactNode;
  /** The first place of the key row, opposite the more key. */
  lead?: ReactNode;
  /** The more key. */
  full?: ReactNode;
  children: ReactNode;
}

/** The frame of every docked player: a seek line, a title line and a row of keys. */
export function MiniPlayerBar(props: MiniPlayerBarProps) {
  const { className, label, testId, titled, titleSeek, paused, barProps, seek, end } = props;
  const bar = useRef<HTMLElement>(null);
  const titleArea = useRef<HTMLDivElement>(null);
  const titleSeeks = Boolean(titled && titleSeek && seek?.onEnd);

  return (
    <section
      {...barProps}
      ref={bar}
      className={classNames('speech-bar mini-player', className, titled && 'titled', paused && 'paused')}
      aria-label={label}
      data-testid={testId}
    >
      {(seek || end) && (
        <div className="mini-seek">
          {end && (
            <span className="seek-left" title={props.endTitle} data-testid={props.endTestId}>
              {end}
            </span>
          )}
          {seek && (
            <SeekLine
              {...seek}
              className="speech-progress"
              surface={bar}
              grab={titleSeeks ? titleArea : undefined}
              fill={titleSeeks}
              disabled={!seek.onEnd}
            />
          )}
        </div>
      )}
      <div className="mini-title">
        {props.titleBack}
        <div ref={titleArea} className="speech-text">
          {props.title}
        </div>
        {props.titleNext}
      </div>
      <div className="mini-keys">
        {props.lead}
        {props.children}
        {props.full && <div className="more-stack">{props.full}</div>}
      </div>
    </section>
  );
}
