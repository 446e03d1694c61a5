import { Button, type ButtonProps } from '~/shell/ui/Button';

/** A key in one of the strips above a list. */
export const Pill = ({ on, ...rest }: { on: boolean } & ButtonProps) => (
  <Button className={on ? 'pill on' : 'pill'} aria-pressed={on} {...rest} />
);
