import { X } from 'lucide-react';
import { type PointerEventHandler, type ReactNode, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Key } from '~/shell/ui/Key';
import { type Anchors, type Axis, useTailAnchor } from './tail';
import { onNoRoom } from './tipRoom';
import { leave, nextOf, waiting } from './waitingTips';
import './tips.css';

/**
 * Closes the tip that shows once the page has no room for it; `part` is a part of it. As a ref it runs before the first
 * paint, so a tip that never had room is not seen.
 */
const closeWithoutRoom = (part: Element | null) =>
  part
    ? onNoRoom(part.closest('[role="note"], [role="status"]') ?? part, () => leave(nextOf(waiting.get())))
    : undefined;

/** The key inside a tip that dismisses it for good. */
export function TipNeverButton({ onClick }: { onClick: () => void }) {
  const t = useTranslate();
  return (
    <button type="button" className="tip-never" data-testid="tip-never" onClick={onClick}>
      {t('common.tipNever')}
    </button>
  );
}

interface TipProps {
  /** Its class, and its test id unless that is given. */
  name: string;
  testId?: string;
  role?: 'note' | 'status';
  closeLabel?: string;
  /** Finds what the tip's tail points at. */
  aim?: (tip: HTMLElement) => Anchors;
  /** The tail is on an upper or lower edge (`x`), or at a side (`y`). */
  axis?: Axis;
  /** Without these, the tip has no keys. */
  onClose?: () => void;
  onNever?: () => void;
  onPointerDown?: PointerEventHandler;
  children: ReactNode;
}

/** A tip with its tail and its keys. */
export function TipBubble({ name, testId = name, role = 'note', closeLabel, aim, axis, ...rest }: TipProps) {
  const t = useTranslate();
  const tip = useRef<HTMLDivElement>(null);
  useTailAnchor(tip, aim, axis);
  return (
    <div
      ref={tip}
      className={`tip ${name}`}
      role={role}
      data-testid={testId}
      data-no-seek=""
      onPointerDownCapture={preventWhileKeyboardUp}
      onPointerDown={rest.onPointerDown}
    >
      <div ref={rest.onNever && closeWithoutRoom} className="tip-words">
        <div>{rest.children}</div>
        {rest.onNever && <TipNeverButton onClick={rest.onNever} />}
      </div>
      {rest.onClose && (
        <Key look="icon" aria-label={closeLabel ?? t('common.close')} onClick={rest.onClose}>
          <X size="0.9em" aria-hidden />
        </Key>
      )}
    </div>
  );
}
