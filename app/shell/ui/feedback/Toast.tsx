import { X } from 'lucide-react';
import { type ReactNode, useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { onViewportResize } from '~/lib/dom/layout';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useTabToUndo } from '~/shell/focus/useTabToUndo';
import { pageSelector } from '~/shell/pageSelectors';
import { Key } from '~/shell/ui/Key';
import './feedback.css';

interface ToastProps {
  failed?: boolean;
  /** Floats near the bottom edge, above sheets, instead of standing in the page. */
  floating?: boolean;
  onUndo?: () => void;
  onDismiss?: () => void;
  className?: string;
  testId?: string;
  undoTestId?: string;
  children: ReactNode;
}

const gapPx = 8;

/** Keeps a toast above what is really at the bottom of the page, such as the player or a row of suggestions. */
function standAboveBars(toast: HTMLElement | null) {
  if (!toast) return;
  const bars = [...document.querySelectorAll(`${pageSelector.bottomBars}, ${pageSelector.pauseKey}`)];
  const place = () => {
    const tops = bars.map((bar) => bar.getBoundingClientRect()).flatMap(({ height, top }) => (height ? top : []));
    const highest = Math.min(...tops.filter((top) => top > innerHeight / 3));
    toast.style.bottom = Number.isFinite(highest) ? `${innerHeight - highest + gapPx}px` : '';
  };
  const sizes = new ResizeObserver(place);
  for (const bar of bars) sizes.observe(bar);
  const unsubscribe = onViewportResize(place);
  place();
  return () => {
    sizes.disconnect();
    unsubscribe();
  };
}

/** A line about what just happened, with an optional Undo. It shows while mounted; `useTimedState` can time it. */
export function Toast(props: ToastProps) {
  const { failed, floating, onUndo, onDismiss, className, testId, undoTestId, children } = props;
  const t = useTranslate();
  const box = useFocusBack<HTMLDivElement>();
  useTabToUndo(box, onUndo);
  useLayoutEffect(() => (floating ? standAboveBars(box.current) : undefined), [floating, box]);
  const toast = (
    <div
      ref={box}
      className={['ui-toast', failed && 'failed', floating && 'floating', className].filter(Boolean).join(' ')}
      role={failed ? 'alert' : 'status'}
      data-testid={testId}
      data-never-inert={floating || undefined}
    >
      <span>{children}</span>
      {onUndo && (
        <Key look="quiet" data-testid={undoTestId} onClick={() => onUndo()}>
          {t('home.undo')}
        </Key>
      )}
      {onDismiss && (
        <Key look="icon" aria-label={t('common.dismiss')} title={t('common.dismiss')} onClick={() => onDismiss()}>
          <X size="1em" aria-hidden />
        </Key>
      )}
    </div>
  );
  return floating ? createPortal(toast, document.body) : toast;
}
