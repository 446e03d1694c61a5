import type { ReactNode } from 'react';
import { focusComposer } from '~/composer/composerBox';
import { type ReplyTarget, useAnswerContext } from '~/conversation/AnswerContext';
import { useMessage } from '~/conversation/kit/Messages';
import './rows.css';
import { swipeReply } from './swipeReply';

interface MessageRowProps {
  className: string;
  /** Who wrote it: the look tells that only to those who see it. */
  by?: string;
  /** What a swipe over the row answers; nothing for a row that cannot be answered. */
  reply?: ReplyTarget;
  children: ReactNode;
}

/** The frame of a message, by which jumps and selections find it. */
export function MessageRow({ className, by, reply, children }: MessageRowProps) {
  const { id } = useMessage();
  const { setReplyingTo } = useAnswerContext();
  const answer = () => {
    setReplyingTo?.(reply ?? null);
    focusComposer();
  };
  return (
    <article
      className={`msg ${className}`}
      aria-label={by}
      data-mid={id}
      {...swipeReply(setReplyingTo && reply ? answer : undefined)}
    >
      {children}
    </article>
  );
}
