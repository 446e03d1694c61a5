import { useAnswerContext } from '~/conversation/AnswerContext';
import { useMessageCustom } from '~/conversation/parts/useMessageCustom';
import { quoteOf } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';

/** Quotes the message that this one replies to. A tap jumps there. */
export function ReplyQuote() {
  const t = useTranslate();
  const { replyTo } = useMessageCustom();
  const { goTo } = useAnswerContext();
  if (!replyTo?.id) return null;
  const { id, name, text, mine } = replyTo;
  const author = mine ? t('thread.reply.you') : name;
  const words = quoteOf(text ?? '') || t('thread.reply.unknown');
  return (
    <button
      type="button"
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
    </button>
  );
}
