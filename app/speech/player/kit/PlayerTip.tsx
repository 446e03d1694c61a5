/*
 * Draws a dismissible note beside a player's keys, and the × that closes it. The note keeps no
 * state: the × reports to `onClose` and the other button to `onNever`, and the caller decides
 * whether the note is still rendered.
 */
import { X } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { TipNeverButton } from '~/shell/tips/TipNeverButton';
import { PlayerKey } from './PlayerKey';
import './playerTip.css';

/** The × of a player's popups and tips. */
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

interface PlayerTipProps {
  className: string;
  testId: string;
  onClose: () => void;
  onNever: () => void;
  /**
   * Taken as an ordinary prop and put on the outer element, so a caller can reach the note's DOM
   * node.
   */
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** A note that explains a player's key the first few times. */
export function PlayerTip({ className, testId, onClose, onNever, ref, children }: PlayerTipProps) {
  return (
    <div ref={ref} className={`player-tip ${className}`} role="note" data-testid={testId} data-no-seek="">
      <div className="player-tip-text">{children}</div>
      <CloseKey onClick={onClose} />
      <TipNeverButton onClick={onNever} />
    </div>
  );
}
