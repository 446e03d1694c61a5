import { type ReactNode, useEffect, useRef, useState } from 'react';
import { classNames } from '~/lib/dom/classNames';
import { onViewportResize, viewportHeight } from '~/lib/dom/layout';
import { isInView } from '~/shell/dpad/targets';
import { isKeyboardUp } from '~/shell/gestures/keyboard';

const gapPx = 12;

/**
 * The end of the form: its key, and what came of it. Once there is something to pair with, they stay in sight, however long
 * the form is, unless that would leave no room for its fields.
 */
export function FormFoot({ sticks, children }: { sticks: boolean; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  /** The one that was used last, also while a key of the foot has the focus. */
  const field = useRef<Element>(undefined);
  const [hasRoom, setHasRoom] = useState(true);
  const isSticky = sticks && hasRoom;
  useEffect(() => {
    const foot = box.current;
    if (!foot) return;
    const form = foot.parentElement;
    const page = document.documentElement;
    const checkRoom = () => setHasRoom(foot.offsetHeight <= viewportHeight() / 2);
    const showField = () => {
      if (isSticky) field.current?.scrollIntoView({ block: 'nearest' });
    };
    /** Whoever has scrolled on stays there. */
    const uncoverField = () => {
      if (field.current && isInView(field.current)) showField();
    };
    const noteField = ({ target }: FocusEvent) => {
      if (target instanceof Element && !foot.contains(target)) field.current = target;
      uncoverField();
    };
    const sizes = new ResizeObserver(() => {
      checkRoom();
      // The browser, too, scrolls to what is typed into, and would leave it behind the foot.
      if (isSticky) page.style.scrollPaddingBottom = `${foot.offsetHeight + gapPx}px`;
      uncoverField();
    });
    sizes.observe(foot);
    const stopResize = onViewportResize(() => {
      checkRoom();
      // A browser's own bars change the size, too, while the user scrolls elsewhere.
      if (isKeyboardUp()) showField();
    });
    form?.addEventListener('focusin', noteField);
    return () => {
      sizes.disconnect();
      stopResize();
      form?.removeEventListener('focusin', noteField);
      page.style.scrollPaddingBottom = '';
    };
  }, [isSticky]);
  return (
    <div ref={box} className={classNames('pair-foot', sticks && 'ready', isSticky && 'sticks')}>
      {children}
    </div>
  );
}
