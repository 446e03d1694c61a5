import { ArrowLeft, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import './sheet.css';

export interface SheetHeadProps {
  title: ReactNode;
  hint?: ReactNode;
  /** For a sheet with views inside it: shows a back key before the title. */
  onBack?: () => void;
  onClose: () => void;
  backTestId?: string;
  closeTestId?: string;
  /** More icon keys, before the close key. */
  headKeys?: ReactNode;
}

/** A sheet's title and close key. It stays at the top while the sheet scrolls. */
export function SheetHead({ title, hint, onBack, onClose, backTestId, closeTestId, headKeys }: SheetHeadProps) {
  const t = useTranslate();
  return (
    <div className="ui-sheet-head">
      {onBack && (
        <Key look="icon" aria-label={t('common.back')} data-testid={backTestId} onClick={() => onBack()}>
          <ArrowLeft size="1.1em" aria-hidden />
        </Key>
      )}
      <div className="ui-sheet-title">
        <h2>{title}</h2>
        {hint && <p className="hint">{hint}</p>}
      </div>
      {headKeys}
      <Key look="icon" aria-label={t('common.close')} data-testid={closeTestId} onClick={() => onClose()}>
        <X size="1.1em" aria-hidden />
      </Key>
    </div>
  );
}
