import { useLayoutEffect, useState } from 'react';
import { createStore, type Store } from '~/lib/store';
import { findComposerBox } from './composerBox';
import { type ComposerText, createComposerText } from './composerText';
import { type Caret, type ComposerHandle, composerHandle, keepComposerDraft } from './draft/keepComposerDraft';

const caret: Caret = {
  get: () => findComposerBox()?.selectionStart,
  place(at) {
    // The box has its new text only after the next render.
    requestAnimationFrame(() => {
      const box = findComposerBox();
      box?.focus();
      box?.setSelectionRange(at, at);
    });
  },
};

/** The text and files of a conversation's composer, and the operations that change them. */
export interface Composer {
  /** The key of its stored draft: a session id, or `newChatDraftKey`. */
  draftKey: string;
  text: ComposerText;
  files: Store<string[]>;
  handle: ComposerHandle;
}

/**
 * Creates a composer whose content is kept as the session's draft, on the device and on the server. Without a session it
 * keeps nothing.
 */
export function useComposer(session: string): Composer {
  const [text] = useState(createComposerText);
  const [files] = useState(() => createStore<string[]>([]));
  useLayoutEffect(() => (session ? keepComposerDraft(session, text, files) : undefined), [session, text, files]);
  return { draftKey: session, text, files, handle: composerHandle(session, caret) };
}
