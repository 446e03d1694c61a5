import { type RefObject, useEffect, useRef, useState } from 'react';
import type { ComposerText } from '~/composer/composerText';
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
 * Watches a composer's text for a trigger. `open` is the word to complete, or null; Escape closes it until the trigger
 * is typed anew. `apply` puts the completed text into the box.
 */
export function useCompletion({ text, box }: CompletionTarget, trigger: RegExp) {
  const [open, setOpen] = useState<Completion | null>(null);
  const dismissedStart = useRef<number>(undefined);

  useEffect(
    () =>
      text.subscribe(() => {
        const found = findCompletion(beforeCaret(text.get(), box.current), trigger);
        if (!found) dismissedStart.current = undefined;
        setOpen(found?.start === dismissedStart.current ? null : found);
      }),
    [text, box, trigger],
  );

  useEffect(() => {
    if (!open) return;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing) return;
      dismissedStart.current = open.start;
      setOpen(null);
      // The list is about to disappear, and would take the focus with it.
      if (document.activeElement?.closest('.mention-list')) box.current?.focus();
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, [open, box]);

  const apply = (edit: TextEdit) => {
    text.set(edit.text);
    setOpen(null);
    // The box has its new text only after the next render.
    requestAnimationFrame(() => {
      box.current?.focus();
      box.current?.setSelectionRange(edit.caret, edit.caret);
    });
  };
  return { open, apply };
}
