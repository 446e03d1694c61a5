import { Fragment, type ReactNode } from 'react';
import { useNearRange } from '~/lib/dom/useNearRange';
import { MediaRows } from './MediaRow';
import './nearRows.css';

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
      <MediaRows ref={list} data-testid={testId}>
        {lines.slice(range.start, range.end).map((line) => (
          <Fragment key={keyOf(line)}>{children(line)}</Fragment>
        ))}
      </MediaRows>
      <div style={{ height: range.after }} />
    </div>
  );
}
