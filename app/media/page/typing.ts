import { useEffect, useEffectEvent } from 'react';
import type { MediaPageModel } from './MediaPageModel';

/** The box in which the user is typing, by its label, and the cursor in it. */
export interface Typing {
  label: string | null;
  from: number | null;
  to: number | null;
}

const textBox = (element: unknown) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement ? element : undefined;

const labelOf = (box: Element) => box.getAttribute('aria-label');

export function typingNow(): Typing | undefined {
  const box = textBox(document.activeElement);
  return box && { label: labelOf(box), from: box.selectionStart, to: box.selectionEnd };
}

/** Puts the cursor back where it was when the box that was drawn anew has the focus again. */
export function useCursorKept(page: MediaPageModel): void {
  const follow = useEffectEvent(({ target }: FocusEvent) => {
    const typing = page.endTyping();
    const box = textBox(target);
    if (typing && box && labelOf(box) === typing.label) box.setSelectionRange(typing.from, typing.to);
  });
  useEffect(() => {
    const listener = (event: FocusEvent) => follow(event);
    document.addEventListener('focusin', listener);
    return () => document.removeEventListener('focusin', listener);
  }, []);
}
