import { type ReactNode, useContext } from 'react';
import { useMessage } from '~/conversation/kit/Messages';
import { ThreadActionsContext } from '~/conversation/thread/actions/context';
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
  const actions = useContext(ThreadActionsContext);
  const startReply = actions?.canWrite && reply && (() => actions.replyTo(reply));
  return (
    <article className={`msg ${className}`} aria-label={by} data-mid={id} {...swipeReply(startReply || undefined)}>
      {children}
    </article>
  );
}
