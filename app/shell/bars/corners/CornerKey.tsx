import { Lock } from 'lucide-react';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button, type ButtonProps } from '~/shell/ui/Button';

interface CornerKeyProps extends ButtonProps {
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
    <Button className={names} data-testid={name} aria-label={label} title={title} {...hold} {...rest}>
      {children}
      {locked && (
        <span className="lock-badge">
          <Lock size="0.75em" strokeWidth={2.6} aria-hidden="true" />
        </span>
      )}
    </Button>
  );
}
