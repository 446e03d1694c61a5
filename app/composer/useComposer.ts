import { useState } from 'react';
import { createStore, type Store } from '~/lib/store';
import { type ComposerText, createComposerText } from './composerText';
import type { ComposerHandle } from './draft/ComposerDraftKeeper';
import { useComposerDraft } from './draft/useComposerDraft';

/** The text and files of a conversation's composer, and the operations that change them. */
export interface Composer {
  /** The key of its stored draft: a session id, or `newChatDraftKey`. */
  draftKey: string;
  text: ComposerText;
  files: Store<string[]>;
  handle: ComposerHandle;
}

/** Creates a composer whose content is kept as the session's draft, on the device and on the server. */
export function useComposer(session: string): Composer {
  const [text] = useState(createComposerText);
  const [files] = useState(() => createStore<string[]>([]));
  const handle = useComposerDraft(session, text, files);
  return { draftKey: session, text, files, handle };
}
