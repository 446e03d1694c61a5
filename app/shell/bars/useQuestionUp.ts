import { useEffect } from 'react';
import { onViewportResize } from '~/lib/viewport';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { changeBars, readBars } from './bars';
import { endPeek } from './peek/peek';

/** Gives an open question the room of the bars, as soon as the user is not writing. Answers how to end it. */
function raiseQuestion(): () => void {
  const waiting = new AbortController();
  let raised = false;
  const raise = () => {
    if (raised || waiting.signal.aborted || isKeyboardUp() || readBars().lockedOut) return;
    raised = true;
    waiting.abort();
    endPeek();
    changeBars({ questionUp: true });
  };
  waiting.signal.addEventListener('abort', onViewportResize(raise));
  document.addEventListener('focusout', () => setTimeout(raise), { signal: waiting.signal });
  raise();
  return () => {
    waiting.abort();
    if (raised) changeBars({ questionUp: false });
  };
}

/** Holds the bars hidden while a thread's question is open; another key is another question. */
export function useQuestionUp(active: boolean, key: string | undefined): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each question is raised for itself
  useEffect(() => (active ? raiseQuestion() : undefined), [active, key]);
}
