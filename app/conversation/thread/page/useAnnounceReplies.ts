import { useEffect, useEffectEvent, useRef } from 'react';
import { plainText } from '~/conversation/text/markedText';
import { messageText } from '~/core/thread/messages';
import type { Approval, ServerMessage } from '~/core/thread/messageTypes';
import { toSpeakableText } from '~/core/thread/speakable';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { useTranslate } from '~/i18n/runtime';
import { announce } from '~/lib/dom/announce';
import { clip } from '~/lib/text';

/** Who wants all of a long reply reads it in the conversation. */
const mostLetters = 600;

function wordsOf(message: ServerMessage): string {
  const words = clip(plainText(toSpeakableText(messageText(message))).trim(), mostLetters);
  const name = message.sender?.name;
  return name && words ? `${name}: ${words}` : words;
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
  /** When the newest message was written that the user knows of; what was there at first counts as known. */
  const known = useRef<number>(null);

  const tellReply = useEffectEvent(() => {
    const words = last?.role === 'assistant' && wordsOf(last);
    if (words) announce(words);
  });
  useEffect(() => {
    if (!isCurrent) return;
    known.current ??= isRunning ? 0 : at;
    if (isRunning || at <= known.current) return;
    known.current = at;
    tellReply();
  }, [isCurrent, isRunning, at]);

  const tellQuestion = useEffectEvent(() => {
    if (approval) announce(`${t('notice.needsYou')}: ${questionOf(approval)}`);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key is another question
  useEffect(() => tellQuestion(), [approval?.key]);
}
