import type { ComponentProps } from 'react';
import { Key } from './Key';

/** A key that reads "…" and ignores presses while its own work runs. It keeps its name for screen readers. */
export const BusyKey = ({ busy, children, ...rest }: ComponentProps<typeof Key> & { children: string }) => (
  <Key busy={busy} aria-label={busy ? children : undefined} {...rest}>
    {busy ? '…' : children}
  </Key>
);
