import type { ButtonHTMLAttributes } from 'react';

/** A key in one of the strips above a list. */
export const Pill = ({ on, ...rest }: { on: boolean } & ButtonHTMLAttributes<HTMLButtonElement>) => (
  <button type="button" className={on ? 'pill on' : 'pill'} aria-pressed={on} {...rest} />
);
