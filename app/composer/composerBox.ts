import { useEffect, useEffectEvent } from 'react';
import { boxOf } from '~/core/sessions/drafts/box';
import { createStore, useStore } from '~/lib/store';
import { pageSelector } from '~/shell/pageSelectors';

const { composerText, questionCard, talkDock } = pageSelector;

const find = (selector: string) => document.querySelector<HTMLTextAreaElement>(selector);

/** The active composer's text box: the talk dock's while that is open, otherwise the page's. */
export const findComposerBox = () => find(`${talkDock} ${composerText}`) ?? find(composerText);

/** Focuses the composer's text box, with the caret at the end, or so many characters before that. */
export function focusComposer(afterCaret = 0): void {
  const box = findComposerBox();
  if (!box) return;
  // A folded composer can't get the focus. `boxFocus` lets it fold again.
  document.documentElement.classList.add('composing');
  box.focus();
  const caret = box.value.length - afterCaret;
  box.setSelectionRange(caret, caret);
}

const retryMs = 50;

/** Focuses the composer once no question hides it. Gives up after a second and a half. */
export function focusComposerSoon(afterCaret = 0, tries = 30): void {
  // A dock that was just closed is gone by then.
  queueMicrotask(() => {
    const box = findComposerBox();
    if (box?.checkVisibility() && !document.querySelector(questionCard)) focusComposer(afterCaret);
    else if (tries > 0) setTimeout(() => focusComposerSoon(afterCaret, tries - 1), retryMs);
  });
}

/** The draft whose box opens as soon as it shows. */
const toOpen = createStore('');

/**
 * Call it when the draft gets words from elsewhere, and the user is led to them. They would not show in a folded box, nor
 * while an edit has it.
 */
export function openWhenShown(draftKey: string): void {
  boxOf(draftKey).show();
  toOpen.set(draftKey);
}

/** For the text box of a page. `uncover` takes away what hides it. */
export function useOpenWhenShown(draftKey: string | undefined, uncover: () => void): void {
  const isWanted = useStore(toOpen, (wanted) => wanted === draftKey);
  const open = useEffectEvent(() => {
    toOpen.set('');
    uncover();
    focusComposerSoon();
  });
  useEffect(() => {
    if (isWanted) open();
  }, [isWanted]);
}
