import { useState } from 'react';
import { useFilesReady } from '~/composer/attach/incoming';
import { clearBoxFocus } from '~/composer/box/boxFocus';
import type { Composer } from '~/composer/useComposer';
import type { ViewOptions } from '~/conversation/kit/runtime';
import type { SendOptions } from '~/conversation/thread/actions/sendMessage';
import { useTidy } from '~/conversation/tidy/useTidy';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { draftStore, type ReplyTarget, readDraft } from '~/core/sessions/drafts/drafts';
import { boxTarget, setBoxTarget } from '~/core/thread/sends';
import { joinSharedFiles } from '~/core/thread/sharedFiles';
import { createStore, type ReadableStore, useStore } from '~/lib/store';
import { useHoldTip } from './holdTip';
import { isNewChatPhrase, useNewChat } from './newChat';

/**
 * Sends a message. With `fromBox` it takes over the words before the box is emptied, so that none is lost. Resolves to
 * whether they were accepted.
 */
export type OnSend = (text: string, options: SendOptions) => Promise<boolean>;

const secondTapMs = 600;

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
  const { draftKey } = composer;
  const { newChatTo, sendEmpty, disabled, toPerson } = options;
  const newChat = useNewChat(composer, newChatTo);
  const holdTip = useHoldTip();
  const { isWaiting, filesReady } = useFilesReady(draftKey);

  const post = (text: string, how: SendOptions) => {
    beforeSend();
    return onSend(text, how);
  };
  const hasFiles = () => composer.files.get().length > 0;
  const asksForNewChat = (text: string) => Boolean(newChatTo) && !hasFiles() && isNewChatPhrase(text);

  const postTyped = async (message: string, how: SendOptions) => {
    if (newChatTo) holdTip.countSend();
    await post(message, how);
  };
  const sendTyped = async (text: string) => {
    if (asksForNewChat(text)) {
      composer.text.set('');
      return newChat.openByPhrase();
    }
    const message = joinSharedFiles(text, composer.files.get());
    if (!message && !sendEmpty) return;
    await postTyped(message, { replyTo: boxTarget(readDraft(draftKey)) ?? undefined, fromBox: true });
  };
  const tidy = useTidy({ composer, person: toPerson, timeline, send: postTyped, filesReady });

  /** What stood in the box after the last send. */
  const [surfaced] = useState(() => createStore({ text: '', at: Number.NEGATIVE_INFINITY }));
  const isSecondTap = () => {
    const { text, at } = surfaced.get();
    return performance.now() - at < secondTapMs && composer.text.get() === text;
  };

  const send = async () => {
    // Sending an edit uncovers the draft, which the second tap of a double tap must not send.
    if (disabled || isSecondTap() || !(await filesReady())) return;
    const text = composer.text.get().trim();
    clearBoxFocus();
    // Their answers are not waited for: each message is stored and shown at once.
    tidy.actions.sendMine();
    const isHeld = !hasFiles() && !asksForNewChat(text) && tidy.actions.hold(text);
    const sending = isHeld ? undefined : sendTyped(text);
    surfaced.set({ text: composer.text.get(), at: performance.now() });
    await sending;
  };

  return {
    /** Sends what is in the composer. */
    send,
    sendChip: async (text: string, fromChip?: string) => !disabled && post(text, { fromChip }),
    replyingTo: useStore(draftStore(draftKey), boxTarget),
    setReplyingTo: (target: ReplyTarget | null) => setBoxTarget(draftKey, target),
    tidy,
    holdTip,
    openNewChat: async () => (await filesReady()) && newChat.open(),
    /** A send waits for files that are on their way into the box. */
    isWaiting,
  };
}
