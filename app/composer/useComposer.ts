import { useState } from 'react';
import { createStore, type Store } from '~/lib/store';
import { type ComposerText, createComposerText } from './composerText';
import type { ComposerHandle } from './draft/ComposerDraftKeeper';
import { useComposerDraft } from './draft/useComposerDraft';

/** What the user is writing in one conversation, and how the page changes it. */
export interface Composer {
  text: ComposerText;
  files: Store<string[]>;
  handle: ComposerHandle;
}

/** Keeps a conversation's words and files as its draft, here and on the server. */
export function useComposer(session: string): Composer {
  const [text] = useState(createComposerText);
  const [files] = useState(() => createStore<string[]>([]));
  const handle = useComposerDraft(session, text, files);
  return { text, files, handle };
}
