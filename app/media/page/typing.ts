import { useEffect, useEffectEvent } from 'react';
import type { MediaPageModel } from './MediaPageModel';

/** The box in which the user is typing, and the cursor in it. One that is drawn anew has the same label. */
export interface Typing {
  box: Element;
  label: string | null;
  from: number | null;
  to: number | null;
}

const textBox = (element: unknown) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement ? element : undefined;

const labelOf = (box: Element) => box.getAttribute('aria-label');

export function typingNow(): Typing | undefined {
  const box = textBox(document.activeElement);
  return box && { box, label: labelOf(box), from: box.selectionStart, to: box.selectionEnd };
}

/** Puts the cursor back where it was when the box that was drawn anew has the focus again. */
export function useCursorKept(page: MediaPageModel): void {
  const follow = useEffectEvent(({ target }: FocusEvent) => {
    const typing = page.endTyping();
    const box = textBox(target);
    if (!typing || !box || box === typing.box) return;
    if (labelOf(box) === typing.label) box.setSelectionRange(typing.from, typing.to);
  });
  useEffect(() => {
    const listener = (event: FocusEvent) => follow(event);
    document.addEventListener('focusin', listener);
    return () => document.removeEventListener('focusin', listener);
  }, []);
}
