import { Lock } from 'lucide-react';
import type { ButtonHTMLAttributes } from 'react';
import { useLongPress } from '~/shell/gestures/useLongPress';

interface CornerKeyProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** Its name for the styles and for tests. */
  name: string;
  label: string;
  /** What it does in a sentence, where the label does not say it all. */
  title?: string;
  /** Holding the key has locked what it stands for. */
  locked?: boolean;
  onHold?: () => void;
}

/** One of the round keys that stay on the page in full screen, or lead there. */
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
