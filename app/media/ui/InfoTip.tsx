/*
 * Draws a note with a translated text and two ways to dismiss it. It keeps no state: both keys
 * only call the caller, and the note stays until the caller stops rendering it.
 */
import { X } from 'lucide-react';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { TipNeverButton } from '~/shell/tips/TipNeverButton';
import { Key } from '~/shell/ui/Key';
import './infoTip.css';

interface InfoTipProps {
  /**
   * A translation key, not finished words.
   */
  text: TextKey;
  testId?: string;
  onClose: () => void;
  onNever: () => void;
}

/** Tells that a row's picture opens its About sheet. */
export function InfoTip({ text, testId, onClose, onNever }: InfoTipProps) {
  const t = useTranslate();
  return (
    <div className="sheet-tip media-tip" role="note" data-testid={testId}>
      <p>
        {t(text)} <TipNeverButton onClick={onNever} />
      </p>
      <Key look="icon" aria-label={t('common.close')} onClick={onClose}>
        <X size="1em" aria-hidden />
      </Key>
    </div>
  );
}
