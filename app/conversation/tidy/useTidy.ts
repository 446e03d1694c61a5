import { useEffect, useState } from 'react';
import { takeComposerText } from '~/composer/composerText';
import type { Composer } from '~/composer/useComposer';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import type { TextKey } from '~/i18n/runtime';
import { failureMs } from '~/lib/dom/visibility';
import { createStore, type ReadableStore, useStore } from '~/lib/store';
import { useTimedState } from '~/lib/useTimedState';
import { useTidyIntents } from '~/speech/tidy/registers';
import { tidyText } from '~/speech/tidy/services';
import { useTidyOfferOn } from '~/speech/tidy/switches';
import type { TidySettings } from '~/speech/tidy/tidyOffer';
import { tidyContext } from './chatContext';
import { type HeldTidy, tidyActions } from './tidyActions';

interface TidyInput {
  composer: Composer;
  /** The other person's name; absent in a chat with an agent. */
  person?: string;
  timeline: ReadableStore<TimelineItem[]>;
  /** Sends words as they are. Never rejects. */
  send: (text: string) => Promise<void>;
}

export type Tidy = ReturnType<typeof useTidy>;

/** Offers a tidied version of messages to people before they are sent. */
export function useTidy({ composer, person, timeline, send }: TidyInput) {
  const { draftKey, handle } = composer;
  const session = draftKey === newChatDraftKey ? undefined : draftKey;
  const on = useTidyOfferOn();
  const registers = useTidyIntents(Boolean(person), session);
  const [card] = useState(() => createStore<HeldTidy | null>(null));
  const [note, showNote] = useTimedState<TextKey>(failureMs);

  // Held words are in neither the box nor the draft, so leaving would lose them.
  useEffect(() => {
    if (!draftKey) return;
    const saveHeldWords = () => {
      const held = card.get();
      card.set(null);
      if (held) handle.putBack(held.words);
    };
    window.addEventListener('pagehide', saveHeldWords);
    return () => {
      window.removeEventListener('pagehide', saveHeldWords);
      saveHeldWords();
    };
  }, [card, handle, draftKey]);

  const intent = on ? registers.last : '';
  const settings: TidySettings = { on, person, intent, chat: () => tidyContext(timeline.get()) };
  const actions = tidyActions(card, { settings, session, tidyText, send, put: handle.put, showNote });
  return {
    settings,
    session,
    registers,
    /** Whether the tidy key is offered. */
    available: on && Boolean(person),
    held: useStore(card),
    note,
    actions,
    /** The tidy key's action. */
    tidyBox() {
      const words = card.get() ? '' : takeComposerText(composer.text);
      if (words) void actions.tidyNow(words);
    },
  };
}
