import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import { useRowOverflow } from '~/conversation/suggestions/useRowOverflow';
import { useTranslate } from '~/i18n/runtime';
import { revealFocused, scrollMotion } from '~/lib/dom/layout';
import { useStore } from '~/lib/store';
import { keepFocus } from '~/shell/gestures/keyboard';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';

/** How much of the row's width an arrow scrolls. */
const arrowStep = 0.7;
/** A user who has scrolled this far needs no tip. */
const scrolledPx = 4;

interface ToolsScrollerProps {
  /** Where the tip shows. */
  tipSlot: HTMLElement | null;
  children: ReactNode;
}

/** The keys and chips under the text box. They scroll sideways, with arrows and a tip when they don't all fit. */
export function ToolsScroller({ tipSlot, children }: ToolsScrollerProps) {
  const t = useTranslate();
  const { options, voice } = useThreadRuntime();
  const row = useRef<HTMLDivElement>(null);
  const more = useRowOverflow(row);

  const [hidesPlan, setHidesPlan] = useState(false);
  // After each render, as another agent may have no plan mode.
  useEffect(() => {
    const hides = (more.left || more.right) && Boolean(row.current?.querySelector('.model-chip ~ .plan-chip'));
    if (hides !== hidesPlan) setHidesPlan(hides);
  });
  // The tip would cover the countdown.
  const isTalking = useStore(voice.controls, (controls) => controls?.busy);
  const [tipShown, closeTip, neverTip] = useTip('mivora.toolsTip', 3, hidesPlan && !options.toPerson && !isTalking);

  const arrow = (direction: 1 | -1, testId: string, label: string) => (
    <Key
      look="icon"
      className={testId}
      data-testid={testId}
      title={label}
      // Only a pointer needs the arrows: the focus scrolls to a key by itself.
      aria-hidden
      tabIndex={-1}
      onPointerDownCapture={keepFocus}
      onClick={() =>
        row.current?.scrollBy({ left: direction * arrowStep * row.current.clientWidth, behavior: scrollMotion() })
      }
    >
      {direction > 0 ? <ChevronRight size="1em" aria-hidden /> : <ChevronLeft size="1em" aria-hidden />}
    </Key>
  );
  return (
    <>
      <div className="composer-tools-wrap">
        <div
          ref={row}
          className={more.right ? 'composer-tools fade-right' : 'composer-tools'}
          onFocusCapture={revealFocused}
          onScroll={({ currentTarget }) => currentTarget.scrollLeft > scrolledPx && neverTip()}
        >
          {children}
        </div>
        {more.left && arrow(-1, 'tools-arrow-left', t('composer.toolsLeft'))}
        {more.right && arrow(1, 'tools-arrow', t('composer.toolsRight'))}
      </div>
      {tipShown &&
        tipSlot &&
        createPortal(
          <Tip
            name="tools-tip"
            closeLabel={t('composer.holdTipClose')}
            aim={() => row.current?.querySelector('.model-chip')}
            onClose={closeTip}
            onNever={neverTip}
          >
            {t('composer.planSlideTip')}
          </Tip>,
          tipSlot,
        )}
    </>
  );
}
