/*
 * Turns the current row's `reply_to` into a button that hands the quoted message's id to the
 * thread's `goTo`, or renders nothing if the reply names no id.
 */
import { useContext } from 'react';
import { ThreadActionsContext } from '~/conversation/thread/actions/context';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { quoteOf } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { Button } from '~/shell/ui/Button';

/** Quotes the message that this one replies to. A tap jumps there. */
export function ReplyQuote() {
  const t = useTranslate();
  const replyTo = useRowItem().message?.reply_to;
  const goTo = useContext(ThreadActionsContext)?.goTo;
  if (!replyTo?.id) return null;
  const { id, name, text, mine } = replyTo;
  const author = mine ? t('thread.reply.you') : name;
  // Missing text counts as empty, and when `quoteOf` leaves nothing of it the fixed phrase stands
  // in, so the button has words to show.
  const words = quoteOf(text ?? '') || t('thread.reply.unknown');
  return (
    <Button
      className="reply-quote"
      data-testid="reply-quote"
      aria-label={[t('thread.reply.goTo'), author, words].filter(Boolean).join(' ')}
      disabled={!goTo}
      onClick={(event) => {
        // Keeps the tap from reaching click handlers of the elements around the quote.
        event.stopPropagation();
        goTo?.(id);
      }}
    >
      {author && <strong>{author}</strong>} <span>{words}</span>
    </Button>
  );
}
