import { useEffect } from 'react';
import { onViewportResize } from '~/lib/viewport';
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

/** Whether the user is in the middle of something that would be lost with the composer, or under the pointer. */
function isBusy(): boolean {
  const field = document.activeElement;
  const writes = isKeyboardUp() || (field instanceof HTMLTextAreaElement && field.value !== '');
  return writes || document.querySelector(':active') !== null;
}

/** Gives an open question the room of the bars, as soon as the user is not writing. Answers how to end it. */
function raiseQuestion(): () => void {
  const waiting = new AbortController();
  let raised = false;
  const raise = () => {
    if (waiting.signal.aborted || isBusy() || readBars().lockedOut) return;
    raised = true;
    waiting.abort();
    endPeek();
    setQuestionUp(true);
  };
  waiting.signal.addEventListener('abort', onViewportResize(raise));
  for (const turn of ['focusout', 'pointerup', 'pointercancel']) {
    document.addEventListener(turn, () => setTimeout(raise), { signal: waiting.signal });
  }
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
