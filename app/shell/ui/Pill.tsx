import { Button, type ButtonProps } from './Button';

/** A small key. With `on` it is a toggle, which stays pressed in. */
export const Pill = ({ on, ...rest }: { on?: boolean } & ButtonProps) => (
  <Button className={on ? 'pill on' : 'pill'} aria-pressed={on} {...rest} />
);
