import { type ReactNode, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import { SheetHead, type SheetHeadProps } from './SheetHead';
import { useInertBehind } from './useInertBehind';
import { useScrimClose } from './useScrimClose';

interface SheetProps extends Partial<SheetHeadProps> {
  /** What the sheet is called by a screen reader, and its title unless `title` is given. */
  label: string;
  className?: string;
  testId?: string;
  /** Each view inside the sheet draws a `SheetHead` of its own. */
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
  const wrap = useRef<HTMLDivElement>(null);
  const box = useRef<HTMLDivElement>(null);
  const scrim = useScrimClose(onClose);
  useInertBehind(wrap);
  useFocusInside(box);
  if (typeof document === 'undefined') return null;
  return createPortal(
    <div ref={wrap} className="sheet-wrap" {...scrim}>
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
