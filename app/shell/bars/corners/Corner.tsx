import type { ReactNode } from 'react';
import { useRail } from './rail';
import './corners.css';

/** Keys that float over the page in a corner of the window. */
export const Corner = ({ className, children }: { className: string; children: ReactNode }) => (
  <div className={`bars-corner ${className}`} data-rail={useRail()}>
    {children}
  </div>
);
