import { ChevronDown, ChevronRight } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '~/lib/dom/classNames';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import './mediaRow.css';

interface MediaRowProps {
  /** A `MediaArt`, or a track number. */
  art?: ReactNode;
  /** Makes the picture a key of its own. */
  artKey?: { label: string; onClick: () => void };
  title: ReactNode;
  /** Makes the title a key that covers the row: its label, click, hold handlers and so on. */
  titleKey?: ButtonProps;
  /** The line under the title. Keys and links in it stay pressable. */
  sub?: ReactNode;
  /** A short text at the row's end, such as an age or a length. */
  badge?: ReactNode;
  /** This row plays now. */
  on?: boolean;
  className?: string;
  testId?: string;
  /** Keys at the row's end. */
  children?: ReactNode;
}

/** The list around `MediaRow`s and `GroupHead`s. */
export const MediaRows = ({ className, ...rest }: ComponentProps<'ul'>) => (
  <ul className={classNames('media-rows', className)} {...rest} />
);

/** A row of every media list: a picture, a title with a line under it, and keys. */
export function MediaRow(props: MediaRowProps) {
  const { art, artKey, title, titleKey, sub, badge, on, className, testId, children } = props;
  return (
    <li className={classNames('media-row', on && 'on', className)} aria-current={on || undefined} data-testid={testId}>
      {artKey ? (
        <button type="button" className="media-row-art" aria-label={artKey.label} onClick={() => artKey.onClick()}>
          {art}
        </button>
      ) : (
        art
      )}
      <div className="media-row-text">
        {titleKey ? (
          <Button {...titleKey} className="media-row-title">
            <span>{title}</span>
          </Button>
        ) : (
          <span className="media-row-title">
            <span>{title}</span>
          </span>
        )}
        {sub && <div className="media-row-sub">{sub}</div>}
      </div>
      {badge && <span className="media-row-badge">{badge}</span>}
      {children && <div className="media-row-keys">{children}</div>}
    </li>
  );
}

interface GroupHeadProps {
  name: string;
  count: number;
  open: boolean;
  onToggle: () => void;
  /** Keys at the head's end. */
  children?: ReactNode;
}

/** The head of a group of rows, which folds it. */
export function GroupHead({ name, count, open, onToggle, children }: GroupHeadProps) {
  const Caret = open ? ChevronDown : ChevronRight;
  return (
    <li className="media-group-head">
      <button type="button" className="media-group-fold" aria-expanded={open} onClick={() => onToggle()}>
        <Caret size="1.1em" aria-hidden />
        <span className="media-group-name">{name}</span> <span className="media-group-count">{count}</span>
      </button>
      {children}
    </li>
  );
}

/** Stands in a row in place of a picture. */
export const TrackNumber = ({ n }: { n: number }) => <span className="media-track-number">{n}</span>;
