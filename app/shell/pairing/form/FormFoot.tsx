import { type ReactNode, useEffect, useRef, useState } from 'react';
import { classNames } from '~/lib/dom/classNames';
import { onViewportResize, viewportHeight } from '~/lib/dom/layout';

const gapPx = 12;

/** Scrolls a field out from under the foot. */
function uncover(field: Element, foot: HTMLElement): void {
  const [{ top, bottom }, over] = [field.getBoundingClientRect(), foot.getBoundingClientRect()];
  if (top < over.bottom && bottom + gapPx > over.top) window.scrollBy(0, bottom + gapPx - over.top);
}

/**
 * The end of the form: its key, and what came of it. Once there is something to pair with, they stay in sight, however long
 * the form is, unless that would leave no room for its fields.
 */
export function FormFoot({ sticks, children }: { sticks: boolean; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  const [hasRoom, setHasRoom] = useState(true);
  useEffect(() => {
    const foot = box.current;
    if (!foot) return;
    /** The one that was used last, also while a key of the foot has the focus. */
    let field: Element | undefined;
    const makeRoom = () => {
      setHasRoom(foot.offsetHeight <= viewportHeight() / 2);
      if (field) uncover(field, foot);
    };
    const noteField = ({ target }: FocusEvent) => {
      if (target instanceof Element && !foot.contains(target)) field = target;
      makeRoom();
    };
    const sizes = new ResizeObserver(makeRoom);
    sizes.observe(foot);
    const stopResize = onViewportResize(makeRoom);
    const form = foot.parentElement;
    form?.addEventListener('focusin', noteField);
    return () => {
      sizes.disconnect();
      stopResize();
      form?.removeEventListener('focusin', noteField);
    };
  }, []);
  return (
    <div ref={box} className={classNames('pair-foot', sticks && 'ready', sticks && hasRoom && 'sticks')}>
      {children}
    </div>
  );
}
