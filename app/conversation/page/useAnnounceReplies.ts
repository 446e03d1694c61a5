import { useEffect, useEffectEvent, useRef } from 'react';
import { textToCopy } from '~/conversation/text/markedText';
import { messageText } from '~/core/model/messages';
import type { Approval, ServerMessage } from '~/core/model/messageTypes';
import { spokenSession } from '~/core/speech/speechState';
import { toSpeakableText } from '~/core/thread/spoken/speakable';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { translate, useTranslate } from '~/i18n/runtime';
import { announce } from '~/lib/dom/announce';
import { clip } from '~/lib/text';
import { sleep } from '~/lib/time';
import { readsHere } from '~/speech/output/readsHere';

/** Longer replies are cut; the whole text is in the conversation. */
const maxLength = 600;

function wordsOf(message: ServerMessage): string {
  const words = clip(textToCopy(toSpeakableText(messageText(message))).trim(), maxLength);
  const name = message.sender?.name;
  return name && words ? translate('common.labelled', { label: name, value: words }) : words;
}

/** By then, a device that reads the reply aloud has begun. */
const readingMs = 2_000;

/** Tells a screen reader of a reply, unless the user hears it anyway. */
async function announceUnlessHeard(session: string, words: string): Promise<void> {
  await sleep(readingMs);
  if (spokenSession() !== session || !(await readsHere())) announce(words);
}

const questionOf = ({ question, questions }: Approval) => question || questions.map((one) => one.question).join(' ');

/**
 * Tells a screen reader what comes in while the thread is open: each reply once, when it is finished, and what the
 * agent asks. A sealed thread has none.
 */
export function useAnnounceReplies(live: ThreadLive | null, approval: Approval | null): void {
  const t = useTranslate();
  const last = live?.messages.at(-1);
  const at = last?.at ?? 0;
  const isCurrent = live?.loaded && !live.stale;
  const isRunning = live?.isRunning;
  /** The time of the newest message that needs no announcing, which includes those present on opening. */
  const known = useRef<number>(null);
  /** The reply that is told next. A question that follows from it comes after that. */
  const reply = useRef(Promise.resolve());

  const announceReply = useEffectEvent(() => {
    const words = last?.role === 'assistant' && wordsOf(last);
    if (words && live) reply.current = announceUnlessHeard(live.thread.session, words);
  });
  useEffect(() => {
    if (!isCurrent) return;
    known.current ??= isRunning ? 0 : at;
    if (isRunning || at <= known.current) return;
    known.current = at;
    announceReply();
  }, [isCurrent, isRunning, at]);

  const announceQuestion = useEffectEvent(async () => {
    await reply.current;
    if (approval) announce(t('common.labelled', { label: t('notice.needsYou'), value: questionOf(approval) }));
  });
  const question = approval?.key;
  useEffect(() => {
    if (question !== undefined) void announceQuestion();
  }, [question]);
}
