import { X } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import { ChevronIcon } from './icons';
import './equaliser.css';
import './playerKeys.css';

interface PlayerKeyProps extends ButtonProps {
  /** Its name, and its tooltip unless `title` is given. */
  label: string;
}

/** A player's round key. The class "main" fills it, "big" enlarges it. Pressing it leaves an open keyboard up. */
export function PlayerKey({ label, className, ...rest }: PlayerKeyProps) {
  return (
    <Button
      className={classNames('skey', className)}
      aria-label={label}
      title={label}
      onPointerDownCapture={preventWhileKeyboardUp}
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
    <PlayerKey className="more" label={label} aria-expanded={expanded} onClick={() => onClick()}>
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
