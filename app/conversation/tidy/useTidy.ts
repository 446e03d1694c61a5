import { useEffect, useEffectEvent, useState } from 'react';
import { focusComposerSoon } from '~/composer/composerBox';
import type { Composer } from '~/composer/useComposer';
import type { SendOptions } from '~/conversation/actions/sendMessage';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { joinSharedFiles, splitSharedFiles } from '~/core/model/sharedFiles';
import { leftNews } from '~/core/notices/lateNews';
import { tellLate } from '~/core/notices/newsList';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey, unsentIn } from '~/core/sessions/drafts/drafts';
import { addSend, discardSend, findSend, markFailed, returnToBox } from '~/core/sessions/sends/sends';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { failureMs, onPageVisibility } from '~/lib/dom/visibility';
import { createStore, type ReadableStore, useStore } from '~/lib/store';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { useTidyIntents } from '~/speech/tidy/registers';
import { tidyText } from '~/speech/tidy/services';
import type { TidySettings } from '~/speech/tidy/tidyOffer';
import { useTidyOfferOn } from '~/speech/tidy/tidyOffer';
import { tidyContext } from './chatContext';
import { type HeldTidy, tidyActions } from './tidyActions';

interface TidyInput {
  composer: Composer;
  /** The other person's name; absent in a chat with an agent. */
  person?: string;
  timeline: ReadableStore<TimelineItem[]>;
  send: (text: string, how: SendOptions) => Promise<void>;
}

export type Tidy = ReturnType<typeof useTidy>;

/** Offers a tidied version of messages to people before they are sent. */
export function useTidy({ composer, person, timeline, send }: TidyInput) {
  const t = useTranslate();
  const { draftKey } = composer;
  const session = draftKey === newChatDraftKey ? undefined : draftKey;
  const on = useTidyOfferOn();
  const registers = useTidyIntents(Boolean(person), session);
  const [card] = useState(() => createStore<HeldTidy | null>(null));
  const [note, showNote] = useTimedState<TextKey>(failureMs);

  const intent = on ? registers.last : '';
  const settings: TidySettings = { on, person, intent, chat: () => tidyContext(timeline.get()) };
  const withFiles = (text: string, id: string) =>
    joinSharedFiles(text, splitSharedFiles(findSend(draftKey, id)?.text ?? '').files);
  const actions = tidyActions(card, {
    settings,
    session,
    tidyText,
    take: (text) => {
      const box = boxOf(draftKey);
      const outgoing = { ...box.message(), text: box.withFiles(text), waitsFor: [] };
      return addSend(draftKey, outgoing, { aside: true, fromBox: true });
    },
    // A failure shows in the thread, or has put the words back into the box.
    send: (text, id) =>
      void send(withFiles(text, id), { replyTo: findSend(draftKey, id)?.replyTo, replaces: id }).catch(() => {}),
    put(text, id) {
      const held = findSend(draftKey, id);
      // Of spoken words, their tidied version is all that is left.
      const unsent = held?.unsent && (unsentIn(text, held.unsent) ?? [text]);
      returnToBox(draftKey, { ...held, text: withFiles(text, id), unsent });
      discardSend(draftKey, id);
      // An answer may come while the user writes elsewhere.
      if (!isTextFieldFocused()) focusComposerSoon();
    },
    showNote,
  });
  /** Whoever has pressed Send and leaves has sent what they typed. Words that the card shows return to the box. */
  const leave = useEffectEvent(() => {
    const held = card.get();
    if (!held) return;
    if (!held.explicit && !held.tidy) return actions.sendMine();
    actions.dismiss();
    const unsent = leftNews(draftKey, { text: held.words }, t('thread.notSent'));
    markFailed(draftKey, held.id, { error: '' });
    if (!held.explicit) tellLate(unsent);
  });
  // A phone may end a hidden page without a word.
  useEffect(() => onPageVisibility((visible) => !visible && leave()), []);
  useEffect(() => () => leave(), []);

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
      const words = card.get() ? '' : composer.text.get().trim();
      if (words) void actions.tidyNow(words);
    },
  };
}
