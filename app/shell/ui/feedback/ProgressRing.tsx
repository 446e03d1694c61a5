import type { CSSProperties, ReactNode } from 'react';
import './progressRing.css';

/** How far a work has come, drawn round what it belongs to. */
export function ProgressRing({ percent = Number.NaN, children }: { percent?: number; children?: ReactNode }) {
  const turn = Number.isFinite(percent) ? Math.max(4, Math.min(100, percent)) * 3.6 : 0;
  return (
    <span className="progress-ring" data-testid="progress-ring" style={{ '--deg': `${turn}deg` } as CSSProperties}>
      <span className="progress-ring-in">{children}</span>
    </span>
  );
}
