import { setSelectionInBubble } from '~/core/native/handOff';
import { type BubbleSelection, readBubbleSelection } from './readBubbleSelection';

declare global {
  interface Window {
    /** Called by the phone shell for an entry of its text-selection menu. Returns whether the page handled it. */
    __mivoraSelection?: (action: string) => boolean;
  }
}

interface SelectionHandler {
  root: Element;
  handle: (action: string, selection: BubbleSelection) => boolean;
}

/** Newest first. */
let handlers: SelectionHandler[] = [];
let reported = false;

function report(inBubble: boolean): void {
  if (inBubble === reported) return;
  reported = inBubble;
  setSelectionInBubble(inBubble);
}

const onSelectionChange = () => report(readBubbleSelection() !== null);

function runAction(action: string): boolean {
  const selection = readBubbleSelection();
  if (!selection) return false;
  const handled = handlers.some(({ root, handle }) => root.contains(selection.bubble) && handle(action, selection));
  if (handled) getSelection()?.removeAllRanges();
  return handled;
}

/** Offers a handler the phone shell's actions on text selected inside `root`. Returns a function that removes it. */
export function registerSelectionHandler(root: Element, handle: SelectionHandler['handle']): () => void {
  const handler = { root, handle };
  handlers = [handler, ...handlers];
  document.addEventListener('selectionchange', onSelectionChange);
  window.__mivoraSelection = runAction;
  return () => {
    handlers = handlers.filter((other) => other !== handler);
    if (handlers.length) return;
    document.removeEventListener('selectionchange', onSelectionChange);
    delete window.__mivoraSelection;
    report(false);
  };
}
