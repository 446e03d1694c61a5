import { useEffect } from 'react';
import { onViewportResize } from '~/lib/dom/layout';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { changeBars, readBars } from './bars';
import { keepInPlace } from './keepInPlace';
import { moments } from './moments';
import { endPeek } from './peek/peek';
import { openThread } from './scrollers';

/** Takes the room of the bars or gives it back. Whoever reads further up keeps their place. */
function setQuestionUp(questionUp: boolean): void {
  moments.barsChange = performance.now();
  const change = () => changeBars({ questionUp });
  const view = document.querySelector(`${openThread} .viewport`);
  if (view) keepInPlace(view, change);
  else change();
}

/** Whether the user is in the middle of something that would be lost with the composer. */
function isWriting(): boolean {
  const field = document.activeElement;
  return isKeyboardUp() || (field instanceof HTMLTextAreaElement && field.value !== '');
}

/** What a finger taps counts as pressed for a moment longer, and no event tells when that is over. */
const isPressing = () => document.documentElement.matches(':active');
const askAgainMs = 50;

/** Gives an open question the room of the bars, as soon as the user is not writing. Answers how to end it. */
function raiseQuestion(): () => void {
  const waiting = new AbortController();
  const { signal } = waiting;
  let raised = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const raise = () => {
    clearTimeout(timer);
    if (signal.aborted || isWriting() || readBars().lockedOut) return;
    if (isPressing()) {
      // Nothing may move away under the pointer.
      timer = setTimeout(raise, askAgainMs);
      return;
    }
    raised = true;
    waiting.abort();
    endPeek();
    setQuestionUp(true);
  };
  const onSent = ({ key }: KeyboardEvent) => key === 'Enter' && raise();
  signal.addEventListener('abort', onViewportResize(raise));
  document.addEventListener('focusout', () => setTimeout(raise), { signal });
  document.addEventListener('pointerup', () => setTimeout(raise), { signal });
  document.addEventListener('keyup', onSent, { signal });
  raise();
  return () => {
    waiting.abort();
    if (raised) setQuestionUp(false);
  };
}

/** Holds the bars hidden while a thread's question is open; another key is another question. */
export function useQuestionUp(active: boolean, key: string | undefined): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each question is raised for itself
  useEffect(() => (active ? raiseQuestion() : undefined), [active, key]);
}
