import type { Ref } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { keepFocus } from '~/shell/gestures/keyboard';
import type { useLongPress } from '~/shell/gestures/useLongPress';
import { Button } from '~/shell/ui/Button';
import { MicIcon } from './MicIcon';
import '~/shell/controls/send.css';

interface MicKeyProps {
  ref?: Ref<HTMLButtonElement>;
  className: string;
  testId: string;
  listening: boolean;
  waits?: boolean;
  onClick?: () => void;
  /** The handlers of a hold that starts hands-free. */
  hold?: ReturnType<typeof useLongPress>;
}

/** The key that dictates into a field. Render it only where the device can listen. */
export function MicKey({ ref, className, testId, listening, waits, onClick, hold }: MicKeyProps) {
  const t = useTranslate();
  const label = t('composer.dictate');
  return (
    <Button
      {...hold}
      ref={ref}
      className={className}
      data-testid={testId}
      data-sure
      aria-label={label}
      title={hold ? t('composer.dictateHold') : label}
      aria-pressed={listening}
      waits={waits}
      onMouseDownCapture={keepFocus}
      onClick={onClick}
    >
      <MicIcon />
    </Button>
  );
}
