import { useEffect, useLayoutEffect, useState } from 'react';
import { findComposerBox } from '~/composer/composerBox';
import type { ComposerText } from '~/composer/composerText';
import { adoptDraft, followDraft, pullDraft, pushDraft, readDraft, writeDraft } from '~/core/sessions/drafts/drafts';
import { addToDraft, isDraftOpen, registerDraftTarget } from '~/core/share/draftTargets';
import { onPageVisibility } from '~/lib/dom/visibility';
import type { Store } from '~/lib/store';
import { joinParagraphs } from '~/lib/text';
import { type ComposerHandle, createComposerDraftKeeper, type DraftDeps } from './ComposerDraftKeeper';

const deps: DraftDeps = {
  read: readDraft,
  write: writeDraft,
  push: pushDraft,
  pull: pullDraft,
  adopt: adoptDraft,
  follow: followDraft,
  isOpen: isDraftOpen,
  add: addToDraft,
  caret: () => findComposerBox()?.selectionStart,
  placeCaret(at) {
    // The box has its new text only after the next render.
    requestAnimationFrame(() => {
      const box = findComposerBox();
      box?.focus();
      box?.setSelectionRange(at, at);
    });
  },
};

/**
 * Keeps a composer's content as the session's draft, and returns the handle through which other code changes it. The two
 * stores must stay the same while the caller is mounted; the session may change.
 */
export function useComposerDraft(session: string, composer: ComposerText, files: Store<string[]>): ComposerHandle {
  const [keeper] = useState(() => createComposerDraftKeeper(composer, files, deps));
  useLayoutEffect(() => keeper.open(session), [keeper, session]);
  useLayoutEffect(() => {
    const add = (words: string) => composer.set(joinParagraphs(composer.get(), words));
    return registerDraftTarget(session, { add, attach: keeper.attach });
  }, [composer, keeper, session]);
  useEffect(() => {
    const unsubscribe = onPageVisibility((visible) => visible || keeper.flush());
    window.addEventListener('pagehide', keeper.flush);
    return () => {
      unsubscribe();
      window.removeEventListener('pagehide', keeper.flush);
    };
  }, [keeper]);
  return keeper;
}
