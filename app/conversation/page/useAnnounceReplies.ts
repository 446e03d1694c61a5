import { useEffect, useEffectEvent, useRef } from 'react';
import type { Approval, ServerMessage } from '~/core/model/messageTypes';
import { spokenSession } from '~/core/speech/speechState';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { announce } from '~/lib/dom/announce';
import { sleep } from '~/lib/time';
import { readsHere } from '~/speech/output/readsHere';

/** By then, a device that reads the reply aloud has begun. */
const readingMs = 2_000;

/** Tells a screen reader of a reply, unless the user hears it anyway. */
async function announceUnlessHeard(t: Translate, session: string, message: ServerMessage): Promise<void> {
  await sleep(readingMs);
  if (spokenSession() === session && (await readsHere())) return;
  const { announcedWords } = await import('./announcedWords');
  const words = announcedWords(t, message);
  if (words) announce(words);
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
    if (last?.role === 'assistant' && live)
      reply.current = announceUnlessHeard(t, live.thread.session, last).catch(() => {});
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
