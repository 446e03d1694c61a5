import { useState } from 'react';
import { clearBoxFocus } from '~/composer/chrome/boxFocus';
import { takeComposerText } from '~/composer/composerText';
import type { Composer } from '~/composer/useComposer';
import type { ReplyTarget } from '~/conversation/AnswerContext';
import type { ViewOptions } from '~/conversation/kit/runtime';
import { useTidy } from '~/conversation/tidy/useTidy';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { loadPendingSends } from '~/core/thread/sends';
import { joinSharedFiles } from '~/core/thread/sharedFiles';
import { createStore, type ReadableStore, useStore } from '~/lib/store';
import { useHoldTip } from './holdTip';
import { isNewChatPhrase, useNewChat } from './newChat';
import type { SendOptions } from './threadDeps';

/** Sends a message. Resolves to false when nothing was sent. */
export type OnSend = (text: string, options: SendOptions) => Promise<boolean>;

/** Sends the composer's message so that no word is lost: unless it is sent or pending, it goes back into the box. */
async function deliver({ draftKey, handle }: Composer, message: string, post: () => Promise<boolean>) {
  const earlier = new Set(loadPendingSends(draftKey).map(({ id }) => id));
  let sent = false;
  try {
    sent = await post();
    return sent;
  } finally {
    if (!sent) {
      const isPending = loadPendingSends(draftKey).some(({ id, text }) => text === message && !earlier.has(id));
      if (isPending) handle.keep(message);
      else handle.putBack(message);
    }
  }
}

interface SendingInput {
  composer: Composer;
  options: ViewOptions;
  timeline: ReadableStore<TimelineItem[]>;
  onSend: OnSend;
  beforeSend: () => void;
}

export type Sending = ReturnType<typeof useSending>;

/** The path from the composer or a chip to `onSend`, and the message that the next one replies to. */
export function useSending({ composer, options, timeline, onSend, beforeSend }: SendingInput) {
  const { newChatTo, sendEmpty, disabled, toPerson } = options;
  // A store, because held words are sent by a callback from an earlier render.
  const [replyTarget] = useState(() => createStore<ReplyTarget | null>(null));
  const [sentCount] = useState(() => createStore(0));
  const [takenBack, setTakenBack] = useState(false);
  const newChat = useNewChat(composer, newChatTo);
  const holdTip = useHoldTip();

  const post = async (text: string, how: SendOptions) => {
    beforeSend();
    const sent = await onSend(text, how);
    if (sent) sentCount.set((count) => count + 1);
    return sent;
  };
  const hasFiles = () => composer.files.get().length > 0;
  const asksForNewChat = (text: string) => Boolean(newChatTo) && !hasFiles() && isNewChatPhrase(text);

  const sendTyped = async (text: string) => {
    if (asksForNewChat(text)) return newChat.openByPhrase();
    const message = joinSharedFiles(text, composer.handle.takeFiles());
    if (!message && !sendEmpty) return;
    if (newChatTo) holdTip.countSend();
    const replyTo = replyTarget.get();
    if (!(await deliver(composer, message, () => post(message, replyTo ? { replyTo } : {})))) return;
    // The user may have chosen another message to reply to meanwhile.
    replyTarget.set((current) => (current === replyTo ? null : current));
    setTakenBack(false);
  };
  // A failure has put the words back into the box, and the card has nobody else to report it to.
  const tidy = useTidy({ composer, person: toPerson, timeline, send: (text) => sendTyped(text).catch(() => {}) });

  const send = async () => {
    if (disabled) return;
    const text = takeComposerText(composer.text);
    clearBoxFocus();
    if (tidy.held) await tidy.actions.sendMine();
    const isHeld = !hasFiles() && !asksForNewChat(text) && tidy.actions.hold(text);
    if (!isHeld) await sendTyped(text);
  };

  return {
    /** Sends what is in the composer. */
    send,
    sendChip: async (text: string, fromChip?: string) => !disabled && post(text, { fromChip }),
    /** Calls a listener after every successful send. Returns an unsubscribe function. */
    onSent: sentCount.subscribe,
    replyingTo: useStore(replyTarget),
    setReplyingTo: replyTarget.set,
    takenBack,
    setTakenBack,
    tidy,
    holdTip,
    openNewChat: newChat.open,
  };
}
