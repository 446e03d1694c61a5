import { createRef, type RefObject, useLayoutEffect, useState } from 'react';
import { createStore, type Store } from '~/lib/store';
import { type ComposerText, createComposerText, placeInText } from './composerText';
import { type Caret, type ComposerHandle, composerHandle, keepComposerDraft } from './draft/keepComposerDraft';

type TextBox = RefObject<HTMLTextAreaElement | null>;

/** Puts the caret into the text that a box has just been given. */
export function placeCaret(box: TextBox, text: ComposerText, at: number): void {
  const given = text.get();
  // The box has its new text only after the next render.
  requestAnimationFrame(() => {
    box.current?.focus();
    // Whoever has typed on meanwhile goes on there.
    if (text.get() === given) box.current?.setSelectionRange(at, at);
  });
}

/** The caret of one text box. What comes once that has closed moves no other one. */
const caretOf = (box: TextBox, text: ComposerText): Caret => ({
  get: () => (box.current ? placeInText(text, box.current.selectionStart) : undefined),
  place: (at) => placeCaret(box, text, at),
});

/** The text and files of a conversation's composer, and the operations that change them. */
export interface Composer {
  /** The key of its stored draft: a session id, or `newChatDraftKey`. */
  draftKey: string;
  text: ComposerText;
  files: Store<string[]>;
  /** The element that shows the text, while there is one. */
  box: TextBox;
  handle: ComposerHandle;
}

/**
 * Creates a composer whose content is kept as the session's draft, on the device and on the server. Without a session it
 * keeps nothing.
 */
export function useComposer(session: string): Composer {
  const [text] = useState(createComposerText);
  const [files] = useState(() => createStore<string[]>([]));
  const [box] = useState<TextBox>(createRef);
  useLayoutEffect(() => (session ? keepComposerDraft(session, text, files) : undefined), [session, text, files]);
  return { draftKey: session, text, files, box, handle: composerHandle(session, caretOf(box, text)) };
}
