import { Button, type ButtonProps } from './Button';

type Look = 'plain' | 'primary' | 'quiet' | 'danger' | 'icon' | 'link';

const classes: Record<Look, string> = {
  plain: 'key',
  primary: 'key primary',
  quiet: 'key quiet',
  danger: 'key danger',
  icon: 'icon',
  link: 'link',
};

interface KeyProps extends ButtonProps {
  look?: Look;
  /** The key's own work is under way, and it waits for that. */
  busy?: boolean;
  /** The key is pressed in. */
  on?: boolean;
}

/** Everything that is pressed and is not a link to a place. */
export function Key({ look = 'plain', busy = false, on = false, className = '', waits = false, ...rest }: KeyProps) {
  const names = [classes[look], on && 'on', busy && 'busy', className].filter(Boolean).join(' ');
  return <Button className={names} aria-busy={busy || undefined} waits={waits || busy} {...rest} />;
}
