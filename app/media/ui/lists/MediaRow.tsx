import { ChevronDown, ChevronRight } from 'lucide-react';
import { Children, type ComponentProps, Fragment, type ReactNode } from 'react';
import { classNames } from '~/lib/dom/classNames';
import { useNearRange } from '~/lib/dom/useNearRange';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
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

interface MediaRowsProps extends ComponentProps<'ul'> {
  /** Names all rows in their order, where only some are rendered. */
  order?: string;
}

/** The list around `MediaRow`s and `GroupHead`s. A late answer puts no other row under a finger that is on its way. */
export const MediaRows = ({ className, order, children, ...rest }: MediaRowsProps) => (
  <ul className={classNames('media-rows', className)} {...rest}>
    <SortedKeys order={order}>{children}</SortedKeys>
  </ul>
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
        <div className="media-row-names">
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
      </div>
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

interface RowSectionProps {
  heading: string;
  count?: number;
  /** Shown when there are no rows. */
  empty?: string;
  testId?: string;
  children: ReactNode;
}

/** Rows under a heading. Without rows it shows `empty`, or else nothing. */
export function RowSection({ heading, count, empty, testId, children }: RowSectionProps) {
  const hasRows = Children.count(children) > 0;
  if (!hasRows && !empty) return null;
  return (
    <section className="media-section" data-testid={testId}>
      <h3 className="media-heading">
        {heading} {count !== undefined && <span className="media-section-count">{count}</span>}
      </h3>
      {hasRows ? <MediaRows>{children}</MediaRows> : <p className="hint">{empty}</p>}
    </section>
  );
}

/** Kept while the page lives, so that a list comes back at the very place where it was left. */
const heights = new Map<string, number>();

interface NearRowsProps<Line> {
  lines: Line[];
  /** Unique among the lines. */
  keyOf: (line: Line) => string;
  /** Renders one `MediaRow` or `GroupHead`. */
  children: (line: Line) => ReactNode;
  testId?: string;
}

/** `MediaRows` for a list of any length in the scrolling page: only the lines near the view are rendered. */
export function NearRows<Line>({ lines, keyOf, children, testId }: NearRowsProps<Line>) {
  const { box, list, range } = useNearRange({ lines, keyOf, heights, estimate: 60 });
  return (
    <div ref={box} className="near-rows">
      <div style={{ height: range.before }} />
      <MediaRows ref={list} order={lines.map(keyOf).join(' ')} data-testid={testId}>
        {lines.slice(range.start, range.end).map((line) => (
          <Fragment key={keyOf(line)}>{children(line)}</Fragment>
        ))}
      </MediaRows>
      <div style={{ height: range.after }} />
    </div>
  );
}
