import type { ButtonHTMLAttributes, MouseEvent, Ref } from 'react';

type Look = 'plain' | 'primary' | 'quiet' | 'danger' | 'icon' | 'link';

const classes: Record<Look, string> = {
  plain: 'key',
  primary: 'key primary',
  quiet: 'key quiet',
  danger: 'key danger',
  icon: 'icon',
  link: 'link',
};

interface KeyProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  look?: Look;
  /** The key's own work is under way. If it is disabled for that, it still keeps the focus. */
  busy?: boolean;
  /** The key is pressed in. */
  on?: boolean;
  ref?: Ref<HTMLButtonElement>;
}

const ignore = (event: MouseEvent) => event.preventDefault();

/** Everything that is pressed and is not a link to a place. */
export function Key({
  look = 'plain',
  busy = false,
  on = false,
  className = '',
  disabled,
  onClick,
  ...rest
}: KeyProps) {
  const names = [classes[look], on && 'on', busy && 'busy', className].filter(Boolean).join(' ');
  const waits = busy && disabled;
  return (
    <button
      type="button"
      className={names}
      aria-busy={busy || undefined}
      disabled={disabled && !busy}
      aria-disabled={waits || undefined}
      onClick={waits ? ignore : onClick}
      {...rest}
    />
  );
}
