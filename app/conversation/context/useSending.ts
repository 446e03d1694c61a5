import { useState } from 'react';
import * as v from 'valibot';
import { showStatus } from '~/composer/attach/attachTarget';
import { clearBoxFocus } from '~/composer/box/boxFocus';
import type { Composer } from '~/composer/useComposer';
import type { SendOptions } from '~/conversation/actions/sendMessage';
import type { ViewOptions } from '~/conversation/context/threadRuntime';
import { useTidy } from '~/conversation/tidy/useTidy';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { trimLines } from '~/core/model/sharedFiles';
import { boxOf, useBoxTarget } from '~/core/sessions/drafts/box';
import { flag, number } from '~/lib/data/fields';
import { createStore, type ReadableStore, storedStore } from '~/lib/store';
import { useTipsOn } from '~/shell/tips/tips';
import { useCountedTip } from '~/shell/tips/useTip';
import { isNewChatPhrase, useNewChat } from './newChat';

const shownMs = 8_000;
const showsOnSends = [3, 10, 25];

const record = storedStore('mivora.holdTip', v.object({ sends: number, done: flag }), { sends: 0, done: false });

/** The tip that the send key can be held for a new chat. */
function useHoldTip() {
  /** The number of the last send that shows it. */
  const [due, setDue] = useState(0);
  const on = useTipsOn();
  const [shown, hide] = useCountedTip({
    when: due > 0,
    occasion: due,
    shownMs,
    hasShowingsLeft: () => !record.get().done,
    count() {},
  });
  return {
    shown,
    countSend() {
      if (!on) return;
      record.set((now) => ({ ...now, sends: now.sends + 1 }));
      const { sends } = record.get();
      if (showsOnSends.includes(sends)) setDue(sends);
    },
    hide,
    never() {
      record.set((now) => ({ ...now, done: true }));
      hide();
    },
  };
}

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
  const box = boxOf(draftKey);
  const { newChatTo, sendEmpty, disabled, toPerson } = options;
  const newChat = useNewChat(composer, newChatTo);
  const holdTip = useHoldTip();

  const post = (text: string, how: SendOptions) => {
    beforeSend();
    return onSend(text, how);
  };
  const hasFiles = () => box.withFiles('') !== '';
  /** Only a new message to an agent can mean that. */
  const asksForNewChat = (text: string) =>
    Boolean(newChatTo) && !toPerson && !box.target() && !hasFiles() && isNewChatPhrase(text);

  const postTyped = async (message: string, how: SendOptions) => {
    if (newChatTo) holdTip.countSend();
    await post(message, how);
  };
  const sendTyped = async (text: string) => {
    if (asksForNewChat(text)) {
      composer.text.set('');
      return newChat.openByPhrase();
    }
    const message = box.withFiles(text);
    if (!message && !sendEmpty) return;
    await postTyped(message, { replyTo: box.target() ?? undefined, fromBox: true });
  };
  const tidy = useTidy({ composer, person: toPerson, timeline, send: postTyped });

  /** What stood in the box after the last send. */
  const [surfaced] = useState(() => createStore({ text: '', at: Number.NEGATIVE_INFINITY }));
  const isSecondTap = () => {
    const { text, at } = surfaced.get();
    return performance.now() - at < secondTapMs && composer.text.get() === text;
  };

  const send = async () => {
    if (disabled || isSecondTap()) return;
    showStatus(draftKey, null);
    const typed = composer.text.get();
    const text = trimLines(typed).trimEnd();
    clearBoxFocus();
    // Their answers are not waited for: each message is stored and shown at once.
    tidy.actions.sendMine();
    const isHeld = !hasFiles() && !asksForNewChat(text) && tidy.actions.hold(text);
    const sending = isHeld ? undefined : sendTyped(text);
    if (composer.text.get() !== typed) surfaced.set({ text: composer.text.get(), at: performance.now() });
    await sending;
  };

  return {
    /** Sends what is in the composer. */
    send,
    sendChip: async (text: string, fromChip?: string) => !disabled && post(text, { fromChip }),
    replyingTo: useBoxTarget(draftKey),
    setReplyingTo: box.setTarget,
    tidy,
    holdTip,
    openNewChat: newChat.open,
  };
}
