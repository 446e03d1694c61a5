import type { ReactNode } from 'react';

/** A titled group of chips that wrap. */
export const Chips = ({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) => (
  <fieldset className="subpage-chips" data-testid={testId}>
    <legend>{label}</legend>
    {children}
  </fieldset>
);
