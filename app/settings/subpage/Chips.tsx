import type { ButtonHTMLAttributes, ReactNode } from 'react';

/** A titled group of chips that wrap. */
export const Chips = ({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) => (
  <fieldset className="subpage-chips" data-testid={testId}>
    <legend>{label}</legend>
    {children}
  </fieldset>
);

export const Chip = ({ on, ...rest }: { on: boolean } & ButtonHTMLAttributes<HTMLButtonElement>) => (
  <button type="button" className={on ? 'pill on' : 'pill'} aria-pressed={on} {...rest} />
);
