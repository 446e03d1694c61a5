import { type RefObject, useEffect, useRef, useState } from 'react';
import { useBoxFocus } from '~/composer/chrome/boxFocus';
import type { ComposerText } from '~/composer/composerText';
import { useBackClose } from '~/shell/overlay/backStack';
import { type Completion, findCompletion, type TextEdit } from './completion';

/** The composer that a completion list works on. */
export interface CompletionTarget {
  text: ComposerText;
  box: RefObject<HTMLTextAreaElement | null>;
}

/** While the user types, the box already holds the new text. A text that was set by code counts up to its end. */
function beforeCaret(text: string, box: HTMLTextAreaElement | null): string {
  const typed = box !== null && box === document.activeElement && box.value === text;
  return typed ? text.slice(0, box.selectionStart) : text;
}

/**
 * Watches a composer's text for a trigger. `open` is the word to complete, or null. It is closed while the user isn't
 * writing. Escape and Back close it until the trigger is typed anew. `apply` puts the completed text into the box.
 */
export function useCompletion({ text, box }: CompletionTarget, trigger: RegExp) {
  const [found, setFound] = useState<Completion | null>(null);
  const dismissedStart = useRef<number>(undefined);
  const open = useBoxFocus() ? found : null;

  useEffect(
    () =>
      text.subscribe(() => {
        const next = findCompletion(beforeCaret(text.get(), box.current), trigger);
        if (!next) dismissedStart.current = undefined;
        setFound(next?.start === dismissedStart.current ? null : next);
      }),
    [text, box, trigger],
  );

  useBackClose(open !== null, () => {
    dismissedStart.current = found?.start;
    setFound(null);
    // The list is about to disappear, and would take the focus with it.
    if (document.activeElement?.closest('.mention-list')) box.current?.focus();
  });

  const apply = (edit: TextEdit) => {
    text.set(edit.text);
    setFound(null);
    // The box has its new text only after the next render.
    requestAnimationFrame(() => {
      box.current?.focus();
      box.current?.setSelectionRange(edit.caret, edit.caret);
    });
  };
  return { open, apply };
}
