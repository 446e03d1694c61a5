import { type ReactNode, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useFocusInside } from './useFocusInside';
import { useScrimClose } from './useScrimClose';

interface SheetProps {
  /** What the sheet is called by a screen reader. */
  label: string;
  className?: string;
  testId?: string;
  onClose: () => void;
  children: ReactNode;
}

/** A dialog over the page. It is open for as long as it is mounted. */
export function Sheet({ label, className = '', testId, onClose, children }: SheetProps) {
  const box = useRef<HTMLDivElement>(null);
  const scrim = useScrimClose(onClose);
  const onKeyDown = useFocusInside(box);
  if (typeof document === 'undefined') return null;
  return createPortal(
    <div className="sheet-wrap" {...scrim}>
      <div
        ref={box}
        className={`rename-sheet ${className}`.trim()}
        role="dialog"
        aria-modal="true"
        aria-label={label}
        data-testid={testId}
        tabIndex={-1}
        onClick={(event) => event.stopPropagation()}
        onKeyDown={onKeyDown}
      >
        {children}
      </div>
    </div>,
    document.body,
  );
}
