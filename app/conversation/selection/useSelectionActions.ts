/*
 * Connects the phone's text-selection menu to one conversation. An effect registers a handler for
 * the viewport element, and the registry calls it with an action and the selected words. A reply
 * goes to the composer's state, while other actions become a quote that travels to the share page
 * in the navigation state. The boolean result matters: on true the registry clears the selection,
 * on false it tries the next handler.
 */
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { focusComposer } from '~/composer/composerBox';
import type { ViewOptions } from '~/conversation/kit/runtime';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import type { SharedItem } from '~/core/native/files/shareIn';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { threadLink } from '~/core/sessions/rows/knownSessions';
import { addressPart } from '~/lib/text';
import type { BubbleSelection } from './readBubbleSelection';
import { registerSelectionHandler } from './selectionHandlers';

interface SelectionInput {
  viewport: RefObject<HTMLElement | null>;
  items: TimelineItem[];
  options: ViewOptions;
  setReplyingTo: (target: ReplyTarget) => void;
}

/** Lets the phone's text-selection menu reply to, or share, the words selected in a message. */
export function useSelectionActions({ viewport, items, options, setReplyingTo }: SelectionInput): void {
  const navigate = useNavigate();

  // An effect event sees the latest items and options, so the registration below need not be
  // renewed when they change.
  const handle = useEffectEvent((action: string, { id, words }: BubbleSelection) => {
    if (action === 'reply') {
      const item = items.filter((one) => one.kind === 'message').find(({ message }) => message.id === id);
      if (!item || options.readOnly) return false;
      setReplyingTo({ id, text: words, name: item.message.sender?.name, part: true });
      // Not yet: clearing the selection, which follows, would take the caret out of the box again.
      requestAnimationFrame(focusComposer);
      return true;
    }
    const { shareFrom } = options;
    if (!shareFrom) return false;
    // The link arrives later, so true is returned before the page changes. The words were read
    // beforehand and outlive the cleared selection.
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
      return navigate('/share', { state: { share: { ...quote, at: Date.now() } } });
    });
    return true;
  });

  useEffect(() => {
    if (viewport.current)
      return registerSelectionHandler(viewport.current, (action, selection) => handle(action, selection));
  }, [viewport]);
}
