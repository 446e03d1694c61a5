import { ArrowLeft, X } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import { Key } from '~/shell/ui/Key';
import { useScrimClose } from './useScrimClose';
import './sheet.css';

interface SheetHeadProps {
  title: ReactNode;
  hint?: ReactNode;
  /** For a sheet with pages: shows a back key before the title. Escape and the phone's back key do the same. */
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

interface SheetProps extends Partial<SheetHeadProps> {
  /** What the sheet is called by a screen reader, and its title unless `title` is given. */
  label: string;
  className?: string;
  testId?: string;
  /** The content draws a `SheetHead` of its own. `onBack` is then only for Escape and the phone's back key. */
  headless?: boolean;
  onClose: () => void;
  children: ReactNode;
}

/** A modal dialog with a title and a close key, over a page that is inert meanwhile. It is open while it is mounted. */
export function Sheet({
  label,
  title = label,
  className = '',
  testId,
  headless,
  onClose,
  children,
  ...head
}: SheetProps) {
  const box = useRef<HTMLDivElement>(null);
  const scrim = useScrimClose(onClose, head.onBack);
  useFocusInside(box);
  if (typeof document === 'undefined') return null;
  return createPortal(
    <div className="sheet-wrap" {...scrim}>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the handler only keeps clicks from the sheet's owner */}
      <div
        ref={box}
        className={`rename-sheet ${className}`.trim()}
        role="dialog"
        aria-modal="true"
        aria-label={label}
        data-testid={testId}
        tabIndex={-1}
        onClick={(event) => event.stopPropagation()}
      >
        {!headless && <SheetHead {...head} title={title} onClose={onClose} />}
        {children}
      </div>
    </div>,
    document.body,
  );
}
