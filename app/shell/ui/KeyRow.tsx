import type { ReactNode } from 'react';
import { WaitingContext } from './Button';
import './keyRow.css';

/**
 * The keys that end a sheet or a form, the main one last. They share the width on a phone, and wrap when they must. A row
 * that comes last in a sheet stays in sight at its foot. Each key says itself whether it waits, whatever all around them does.
 */
export const KeyRow = ({ children }: { children: ReactNode }) => (
  <WaitingContext value={false}>
    <div className="key-row">{children}</div>
  </WaitingContext>
);
