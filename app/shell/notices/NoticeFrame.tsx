import { type ReactNode, useLayoutEffect, useState } from 'react';
import { useStore } from '~/lib/store';
import { noticesDrag, noticesEdge } from './noticesEdge';
import { followPlace } from './stackPlace';
import './notices.css';

/** Positions the notices over the page, clear of its bars, at the edge that the user has chosen. */
export function NoticeFrame({ shown, children }: { shown: boolean; children: ReactNode }) {
  const edge = useStore(noticesEdge);
  const drag = useStore(noticesDrag);
  const [place, setPlace] = useState<number>();
  useLayoutEffect(() => (shown ? followPlace(edge, setPlace) : undefined), [edge, shown]);

  const dragged = drag ? { translate: `0 ${drag}px`, transition: 'none' } : {};
  return (
    <div
      className={edge === 'bottom' ? 'notices at-bottom' : 'notices'}
      data-edge={edge}
      data-never-inert
      role="status"
      aria-live="polite"
      style={{ [edge]: place, ...dragged }}
    >
      {children}
    </div>
  );
}
