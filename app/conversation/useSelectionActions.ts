import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { focusComposer } from '~/composer/composerBox';
import { uncoverBox, type ViewOptions } from '~/conversation/context/threadRuntime';
import type { SharedItem } from '~/core/native/files/shareIn';
import { waitingShares } from '~/core/native/files/shareIn';
import { setSelectionInBubble } from '~/core/native/handOff';
import { openPath } from '~/core/servers/serverBase';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { threadLink } from '~/core/sessions/rows/knownSessions';
import { addressPart, collapseSpaces, cut } from '~/lib/text';
import type { TimelineItem } from './timeline/timeline';

const maxLength = 300;

/** Words that the user has selected inside one message. */
interface BubbleSelection {
  id: string;
  words: string;
  bubble: Element;
}

const elementOf = (node: Node | null) => (node instanceof Element ? node : node?.parentElement);

/** The page's text selection, if it lies within one message and not in a text box. */
function readBubbleSelection(): BubbleSelection | null {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return null;
  const anchor = elementOf(selection.anchorNode);
  const bubble = anchor?.closest('[data-mid]');
  if (!bubble || bubble !== elementOf(selection.focusNode)?.closest('[data-mid]')) return null;
  if (anchor?.closest('textarea, input, [contenteditable="true"]')) return null;
  const id = bubble.getAttribute('data-mid');
  const words = cut(collapseSpaces(selection.toString()), maxLength).trim();
  return id && words ? { id, words, bubble } : null;
}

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
function registerSelectionHandler(root: Element, handle: SelectionHandler['handle']): () => void {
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

interface SelectionInput {
  viewport: RefObject<HTMLElement | null>;
  items: TimelineItem[];
  options: ViewOptions;
  setReplyingTo: (target: ReplyTarget) => void;
}

/** Lets the phone's text-selection menu reply to, or share, the words selected in a message. */
export function useSelectionActions({ viewport, items, options, setReplyingTo }: SelectionInput): void {
  const navigate = useNavigate();

  const handle = useEffectEvent((action: string, { id, words }: BubbleSelection) => {
    if (action === 'reply') {
      const item = items.filter((one) => one.kind === 'message').find(({ message }) => message.id === id);
      if (!item || options.readOnly) return false;
      uncoverBox(options);
      setReplyingTo({ id, text: words, name: item.message.sender?.name, part: true });
      // Not yet: clearing the selection, which follows, would take the caret out of the box again.
      requestAnimationFrame(() => focusComposer());
      return true;
    }
    const { shareFrom } = options;
    if (!shareFrom) return false;
    void threadLink(shareFrom.session).then((thread) => {
      const link = `${thread}#${addressPart(id)}`;
      const quote: SharedItem = {
        text: words,
        subject: '',
        files: [],
        failed: 0,
        quote: true,
        from: shareFrom.title,
        link,
      };
      waitingShares.set((all) => [...all, quote]);
      return navigate('/share', { state: { from: openPath() } });
    });
    return true;
  });

  useEffect(() => {
    if (viewport.current)
      return registerSelectionHandler(viewport.current, (action, selection) => handle(action, selection));
  }, [viewport]);
}
