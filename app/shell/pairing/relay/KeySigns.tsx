import type { ReactNode } from 'react';
import { keySigns } from './relayCode';
import './keySigns.css';

/** What both screens show of a new device's key, so that the user can see whether it is the same one. */
export const KeySigns = ({ pub, children }: { pub: string; children: ReactNode }) => (
  <p className="key-signs">
    {children} <strong>{keySigns(pub)}</strong>
  </p>
);
