import { X } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useSwipeAway } from '~/shell/gestures/useSwipeAway';
import { Key } from '~/shell/ui/Key';
import { moveNoticesEdge } from './NoticeFrame';

interface StackToastProps extends ComponentProps<'div'> {
  onDismiss: () => void;
  /** The last line of the stack has a key for those that there is no room for. */
  more?: ReactNode;
}

/** One line of the stack. A swipe dismisses it, and a drag takes the stack to the other edge. */
export function StackToast({ className, onDismiss, more, children, ...props }: StackToastProps) {
  const t = useTranslate();
  const swipe = useSwipeAway(onDismiss, moveNoticesEdge);
  const box = useFocusBack<HTMLDivElement>();
  return (
    <div
      ref={box}
      className={classNames('notice-toast', className)}
      // Whoever is writing goes on writing.
      onPointerDownCapture={keepFocus}
      {...props}
      {...swipe}
    >
      {children}
      {more}
      <Key look="icon" aria-label={t('common.dismiss')} title={t('common.dismiss')} onClick={onDismiss}>
        <X size="1em" aria-hidden />
      </Key>
    </div>
  );
}
