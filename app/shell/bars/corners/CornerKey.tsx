import { Lock } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useLongPress } from '~/shell/gestures/useLongPress';

interface CornerKeyProps extends ComponentProps<'button'> {
  /** Used as its class and test id. */
  name: string;
  label: string;
  /** A longer tooltip, where the label is not enough. */
  title?: string;
  /** Shows the lock badge; a long press toggles the lock. */
  locked?: boolean;
  onHold?: () => void;
}

/** A round floating key for entering or using full screen. */
export function CornerKey({ name, label, title = label, locked = false, onHold, children, ...rest }: CornerKeyProps) {
  const hold = useLongPress(onHold);
  const names = ['bars-back', name !== 'bars-back' && name, locked && 'locked'].filter(Boolean).join(' ');
  return (
    <button type="button" className={names} data-testid={name} aria-label={label} title={title} {...hold} {...rest}>
      {children}
      {locked && (
        <span className="lock-badge">
          <Lock size="0.75em" strokeWidth={2.6} aria-hidden="true" />
        </span>
      )}
    </button>
  );
}
