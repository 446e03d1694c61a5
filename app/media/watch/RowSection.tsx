/*
 * Groups rows under a heading with an optional count, and leaves out the whole section when its
 * list is empty.
 */
import { Children, type ReactNode } from 'react';
import { MediaRows } from '~/media/ui/MediaRow';

interface RowSectionProps {
  heading: string;
  count?: number;
  testId?: string;
  children: ReactNode;
}

/** Rows under a heading; nothing without rows. */
export function RowSection({ heading, count, testId, children }: RowSectionProps) {
  // An empty array counts as 0, but a null or false child counts as one and would keep the
  // heading.
  if (Children.count(children) === 0) return null;
  return (
    <section className="watch-section" data-testid={testId}>
      <h3 className="media-heading">
        {heading} {count && <span className="watch-count">{count}</span>}
      </h3>
      <MediaRows>{children}</MediaRows>
    </section>
  );
}
