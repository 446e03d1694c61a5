import { Children, type ReactNode } from 'react';
import { MediaRows } from './MediaRow';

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
