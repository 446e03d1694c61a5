import { type ReactNode, useLayoutEffect, useState } from 'react';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { noticesDrag, noticesEdge } from './noticesEdge';
import { followPlace } from './stackPlace';
import './notices.css';

interface NoticeFrameProps {
  shown: boolean;
  /** It also stays clear of the notices in the main stack. */
  givesWay?: boolean;
  children: ReactNode;
}

/** Positions the notices over the page, clear of its bars, at the edge that the user has chosen. */
export function NoticeFrame({ shown, givesWay, children }: NoticeFrameProps) {
  const edge = useStore(noticesEdge);
  const drag = useStore(noticesDrag);
  const [place, setPlace] = useState<number>();
  useLayoutEffect(() => (shown ? followPlace(edge, setPlace, givesWay) : undefined), [edge, shown, givesWay]);

  const dragged = drag ? { translate: `0 ${drag}px`, transition: 'none' } : {};
  return (
    <div
      className={classNames('notices', edge === 'bottom' && 'at-bottom', givesWay && 'gives-way')}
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
