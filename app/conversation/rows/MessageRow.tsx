import type { ReactNode } from 'react';
import { focusComposer } from '~/composer/composerBox';
import { useAnswerContext } from '~/conversation/AnswerContext';
import { useMessage } from '~/conversation/kit/Messages';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import './rows.css';
import { swipeReply } from './swipeReply';

interface MessageRowProps {
  className: string;
  /** Who wrote it, for screen readers. */
  by?: string;
  /** The reply target that a swipe sets; absent for a row that cannot be replied to. */
  reply?: ReplyTarget;
  children: ReactNode;
}

/** The root element of a message. Jumps and selections find it by its `data-mid`. */
export function MessageRow({ className, by, reply, children }: MessageRowProps) {
  const { id } = useMessage();
  const { setReplyingTo } = useAnswerContext();
  const startReply = () => {
    setReplyingTo?.(reply ?? null);
    focusComposer();
  };
  return (
    <article
      className={`msg ${className}`}
      aria-label={by}
      data-mid={id}
      {...swipeReply(setReplyingTo && reply ? startReply : undefined)}
    >
      {children}
    </article>
  );
}
