import { X } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { focusInSight, isFocusLost } from '~/shell/focus/trackFocus';
import { Key } from '~/shell/ui/Key';

interface OutcomeProps {
  failed?: boolean;
  testId?: string;
  /** It stays until the user closes it. */
  onClose?: () => void;
  children: ReactNode;
}

/** What came of a key that has gone. It takes the focus of that key, so that another press there does nothing. */
export function Outcome({ failed = false, testId, onClose, children }: OutcomeProps) {
  const t = useTranslate();
  const line = useRef<HTMLParagraphElement>(null);
  useLayoutEffect(() => {
    if (line.current && isFocusLost()) focusInSight(line.current);
  }, []);
  const outcome = (
    <p
      ref={line}
      tabIndex={-1}
      className={failed ? 'status failed' : 'status'}
      role={failed ? 'alert' : 'status'}
      data-testid={testId}
    >
      {children}
    </p>
  );
  if (!onClose) return outcome;
  return (
    <div className="closable-outcome">
      {outcome}
      <Key look="icon" aria-label={t('common.close')} onClick={onClose}>
        <X size="1em" aria-hidden />
      </Key>
    </div>
  );
}
