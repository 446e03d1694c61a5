import { type RefObject, useEffect, useRef } from 'react';
import type { Id } from '~/lib/data/fields';
import { onViewportResize } from '~/lib/dom/layout';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { changeBars, readBars } from './bars';

/** Whoever clicks into a text box is about to write for this long. */
const clickLastsMs = 20_000;

/** Keeps the time of a click into a text box, until the user types there or presses something else. */
function followClicks(clickedAt: RefObject<number>): () => void {
  const listeners = new AbortController();
  const options = { signal: listeners.signal, capture: true };
  const note = ({ type, target }: Event) => {
    const isClick = type === 'pointerdown' && target instanceof HTMLTextAreaElement;
    clickedAt.current = isClick ? performance.now() : Number.NEGATIVE_INFINITY;
  };
  document.addEventListener('pointerdown', note, options);
  document.addEventListener('input', note, options);
  return () => listeners.abort();
}

/** Whether the user is typing or about to, so that hiding the composer would interrupt them. After a send they are not. */
function isWriting(isAboutTo: boolean): boolean {
  const field = document.activeElement;
  return isKeyboardUp() || (field instanceof HTMLTextAreaElement && (isAboutTo || field.value !== ''));
}

/** An element stays `:active` for a moment after a tap, and no event marks the end of that. */
const isPressing = () => document.documentElement.matches(':active');
const pollMs = 50;

/** Hides the bars for an open question as soon as the user is not typing. Returns a cleanup function. */
function raiseQuestion(clickedAt: RefObject<number>): () => void {
  const waiting = new AbortController();
  const { signal } = waiting;
  let raised = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const raise = () => {
    clearTimeout(timer);
    if (signal.aborted || readBars().lockedOut) return;
    const clickLeftMs = clickedAt.current + clickLastsMs - performance.now();
    if (isWriting(clickLeftMs > 0)) {
      if (clickLeftMs > 0) timer = setTimeout(raise, clickLeftMs);
      return;
    }
    if (isPressing()) {
      // The layout must not shift during a press.
      timer = setTimeout(raise, pollMs);
      return;
    }
    raised = true;
    waiting.abort();
    changeBars({ questionUp: true });
  };
  const onSent = ({ key }: KeyboardEvent) => key === 'Enter' && raise();
  signal.addEventListener('abort', onViewportResize(raise));
  document.addEventListener('focusout', () => setTimeout(raise), { signal });
  document.addEventListener('pointerup', () => setTimeout(raise), { signal });
  document.addEventListener('keyup', onSent, { signal });
  raise();
  return () => {
    waiting.abort();
    if (raised) changeBars({ questionUp: false });
  };
}

/** Keeps the bars hidden while a thread's question is open. `key` identifies the question. */
export function useQuestionUp(active: boolean, key: Id | undefined): void {
  const clickedAt = useRef(Number.NEGATIVE_INFINITY);
  useEffect(() => followClicks(clickedAt), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for each question
  useEffect(() => (active ? raiseQuestion(clickedAt) : undefined), [active, key]);
}
