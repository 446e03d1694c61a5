import type { ReactNode } from 'react';
import { Button, type ButtonProps } from '~/shell/ui/Button';

/** A titled group of chips that wrap. */
export const Chips = ({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) => (
  <fieldset className="subpage-chips" data-testid={testId}>
    <legend>{label}</legend>
    {children}
  </fieldset>
);

export const Chip = ({ on, ...rest }: { on: boolean } & ButtonProps) => (
  <Button className={on ? 'pill on' : 'pill'} aria-pressed={on} {...rest} />
);
