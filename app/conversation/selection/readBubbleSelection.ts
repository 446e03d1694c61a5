import { collapseSpaces } from '~/lib/text';

const maxLength = 300;

/** Words that the user has selected inside one message. */
export interface BubbleSelection {
  id: string;
  words: string;
  bubble: Element;
}

const elementOf = (node: Node | null) => (node instanceof Element ? node : node?.parentElement);

/** The page's text selection, if it lies within one message and not in a text box. */
export function readBubbleSelection(): BubbleSelection | null {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return null;
  const anchor = elementOf(selection.anchorNode);
  const bubble = anchor?.closest('[data-mid]');
  if (!bubble || bubble !== elementOf(selection.focusNode)?.closest('[data-mid]')) return null;
  if (anchor?.closest('textarea, input, [contenteditable="true"]')) return null;
  const id = bubble.getAttribute('data-mid');
  const words = collapseSpaces(selection.toString()).slice(0, maxLength).trim();
  return id && words ? { id, words, bubble } : null;
}
