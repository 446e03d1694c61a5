import { useState } from 'react';
import { clearBoxFocus } from '~/composer/chrome/boxFocus';
import { takeComposerText } from '~/composer/composerText';
import type { Composer } from '~/composer/useComposer';
import type { ReplyTarget } from '~/conversation/AnswerContext';
import { ChipSends } from '~/conversation/suggestions/ChipSends';
import { joinSharedFiles } from '~/core/thread/sharedFiles';
import type { SendOptions } from './threadDeps';

/** Sends a message. Resolves to false when nothing was sent. */
export type OnSend = (text: string, options: SendOptions) => Promise<boolean>;

export type Sending = ReturnType<typeof useSending>;

/** The way from the composer or a chip to `onSend`, and what the next message answers. */
export function useSending(composer: Composer, onSend: OnSend, beforeSend: () => void) {
  const [replyingTo, setReplyingTo] = useState<ReplyTarget | null>(null);
  const [takenBack, setTakenBack] = useState(false);
  const [chips] = useState(() => new ChipSends());

  const send = async () => {
    const text = joinSharedFiles(takeComposerText(composer.text), composer.handle.takeFiles());
    if (!text) return;
    clearBoxFocus();
    beforeSend();
    const sent = await onSend(text, replyingTo ? { replyTo: replyingTo } : {});
    if (!sent) return composer.handle.keep(text);
    // The user may have chosen another message to answer meanwhile.
    setReplyingTo((current) => (current === replyingTo ? null : current));
    setTakenBack(false);
  };
  const sendChip = (text: string, fromChip?: string) => {
    beforeSend();
    return onSend(text, { fromChip });
  };
  return { send, sendChip, chips, replyingTo, setReplyingTo, takenBack, setTakenBack };
}
