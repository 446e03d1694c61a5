/*
 * Wraps SheetFrame in a modal dialog that is rendered into document.body. The same onClose serves
 * the scrim, the swipe and the close key, so the parent decides whether the sheet stays mounted.
 */
import { useRef } from 'react';
import { createPortal } from 'react-dom';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import { useSwipeDown } from '~/shell/gestures/useSwipeDown';
import { useInertBehind } from '~/shell/overlay/useInertBehind';
import { useScrimClose } from '~/shell/overlay/useScrimClose';
import { SheetCloseKey, SheetFrame, type SheetFrameProps } from './SheetFrame';
import './playerSheet.css';

/**
 * The omitted props are set by the sheet itself, so a caller cannot replace the dialog role or the
 * swipe handlers.
 */
interface PlayerSheetProps extends Omit<SheetFrameProps, 'rootProps' | 'grip' | 'close'> {
  label: string;
  onClose: () => void;
}

/** A full player as a modal sheet, which closes when it is pulled down. */
export function PlayerSheet({ label, onClose, className = '', ...frame }: PlayerSheetProps) {
  const wrap = useRef<HTMLDivElement>(null);
  // Focus handling works on the dialog section, while the inert handling takes the outer wrap,
  // scrim included.
  const box = useRef<HTMLElement>(null);
  const scrim = useScrimClose(onClose);
  const swipe = useSwipeDown(onClose);
  useInertBehind(wrap);
  useFocusInside(box);
  return createPortal(
    <div ref={wrap} className="sheet-wrap speech-sheet-wrap" {...scrim}>
      <SheetFrame
        {...frame}
        grip
        className={`speech-sheet ${className}`}
        close={<SheetCloseKey onClick={onClose} />}
        rootProps={{ ...swipe, ref: box, role: 'dialog', 'aria-modal': true, 'aria-label': label, tabIndex: -1 }}
      />
    </div>,
    document.body,
  );
}
