/*
 * Renders the dictation key as a toggle button, or nothing when `useCanListen` says no. It holds
 * no state: the caller passes `listening`, announced as the pressed state, and changes it through
 * `onClick`.
 */
import { useTranslate } from '~/i18n/runtime';
import { keepFocus } from '~/shell/gestures/keyboard';
import { MicIcon } from './MicIcon';
import { useCanListen } from './useCanListen';
import './send.css';

interface MicKeyProps {
  className: string;
  testId: string;
  listening: boolean;
  disabled?: boolean;
  onClick?: () => void;
}

/** The key that dictates into a field. Shows only where the device can listen. */
export function MicKey({ className, testId, listening, disabled, onClick }: MicKeyProps) {
  const t = useTranslate();
  const label = t('composer.dictate');
  // Both hooks have run by the time this returns, so their order stays the same between renders
  // even if the answer changes.
  if (!useCanListen()) return null;
  return (
    <button
      type="button"
      className={className}
      data-testid={testId}
      aria-label={label}
      title={label}
      aria-pressed={listening}
      disabled={disabled}
      onMouseDown={keepFocus}
      onClick={onClick}
    >
      <MicIcon />
    </button>
  );
}
