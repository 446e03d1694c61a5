import { X } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import { ChevronIcon } from './icons';
import { usePlayerPress } from './usePlayerPress';
import './equaliser.css';
import './playerKeys.css';

interface PlayerKeyProps extends ButtonProps {
  /** Its name, and its tooltip unless `title` is given. */
  label: string;
  /** It works at once, also just after a change: whoever pauses wants silence. */
  atOnce?: boolean;
}

/**
 * A player's round key. The class "main" fills it, "big" enlarges it. Pressing it leaves an open keyboard up, and means
 * what was heard as the press began.
 */
export function PlayerKey({ label, className, atOnce, onClick, onPointerDownCapture, ...rest }: PlayerKeyProps) {
  const press = usePlayerPress();
  return (
    <Button
      className={classNames('skey', className)}
      aria-label={label}
      title={label}
      onPointerDownCapture={(event) => {
        press.onPointerDownCapture();
        preventWhileKeyboardUp(event);
        onPointerDownCapture?.(event);
      }}
      onClick={(event) => (atOnce ? onClick?.(event) : press.run(() => onClick?.(event)))}
      {...rest}
    />
  );
}

/** The × of a player's popups. */
export function CloseKey({ className, testId, onClick }: { className?: string; testId?: string; onClick: () => void }) {
  const t = useTranslate();
  return (
    <PlayerKey
      className={classNames('muted', className)}
      atOnce
      label={t('common.close')}
      data-testid={testId}
      onClick={() => onClick()}
    >
      <X size="0.85em" aria-hidden />
    </PlayerKey>
  );
}

interface MoreKeyProps {
  label: string;
  expanded?: boolean;
  onClick: () => void;
}

/** Opens a bar's full controls. */
export function MoreKey({ label, expanded, onClick }: MoreKeyProps) {
  return (
    <PlayerKey className="more" atOnce label={label} aria-expanded={expanded} onClick={() => onClick()}>
      <ChevronIcon down={expanded} />
    </PlayerKey>
  );
}

/** Three bars that bounce while something plays. */
export function Equaliser({ on }: { on: boolean }) {
  return (
    <span className={classNames('eq', on && 'on')} aria-hidden>
      <i />
      <i />
      <i />
    </span>
  );
}
