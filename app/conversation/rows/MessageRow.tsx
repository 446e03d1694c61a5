import { type ReactNode, useContext } from 'react';
import { ThreadActionsContext } from '~/conversation/actions/context';
import { quoteOf } from '~/core/model/sharedFiles';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { useTranslate } from '~/i18n/runtime';
import { Button } from '~/shell/ui/Button';
import { useMessage, useRowItem } from './Messages';
import { quotedWords } from './messageWords';
import { swipeReply } from './swipeReply';
import './rows.css';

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

/** Who wrote a message, where that isn't clear: one of several people, or somebody who sent it into an agent's thread. */
export function PeerNote() {
  const t = useTranslate();
  const { message, named } = useRowItem();
  const { peer, sender } = message ?? {};
  if (sender) return named ? <p className="peer-note by-sender">{sender.name}</p> : null;
  return peer ? <p className="peer-note">{t('thread.fromPeer', { name: peer.name })}</p> : null;
}

/** Quotes the message that this one replies to. A tap jumps there. */
export function ReplyQuote() {
  const t = useTranslate();
  const { message, quoted } = useRowItem();
  const replyTo = message?.reply_to;
  const goTo = useContext(ThreadActionsContext)?.goTo;
  if (!replyTo?.id) return null;
  const { id, name, text, mine } = replyTo;
  const author = mine || quoted?.role === 'user' ? t('thread.reply.you') : name || quoted?.sender?.name;
  const words = quoteOf(text ?? '') || (quoted && quotedWords(t, quoted)) || t('thread.reply.unknown');
  return (
    <Button
      className="reply-quote"
      data-testid="reply-quote"
      aria-label={[t('thread.reply.goTo'), author, words].filter(Boolean).join(' ')}
      disabled={!goTo}
      onClick={(event) => {
        event.stopPropagation();
        goTo?.(id);
      }}
    >
      {author && <strong>{author}</strong>} <span>{words}</span>
    </Button>
  );
}
