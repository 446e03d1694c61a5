import type { Approval } from '~/core/thread/messageTypes';
import { formatAge } from '~/i18n/formatAge';
import { useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { ApprovalOptions } from './ApprovalOptions';
import { LazyQuestionForm } from './lazyQuestionForm';
import './questions.css';

/** How long a question has been waiting. Its time is in seconds. */
function AskedAge({ at }: { at?: number }) {
  const t = useTranslate();
  const now = useTicker(Boolean(at), 30_000);
  if (!at) return null;
  return (
    <span className="asked-age" data-testid="asked-age">
      {t('thread.askedAge', { age: formatAge(t, now / 1000 - at) })}
    </span>
  );
}

/** What the agent needs from the user now: answers to its questions, or a permission. */
export function ApprovalCard({ approval }: { approval: Approval }) {
  const t = useTranslate();
  const asks = approval.kind === 'question';
  const title = approval.question || t(asks ? 'thread.askingYou' : 'thread.waitingOnQuestion');
  return (
    <section
      className={asks ? 'question-card ask-card' : 'question-card ask-card permission'}
      aria-label={title}
      // It replaces the text box, so it must be able to take over the focus.
      tabIndex={-1}
    >
      <AskedAge at={approval.asked_at} />
      {(!asks || approval.questions.length === 0) && <h2>{title}</h2>}
      {asks ? <LazyQuestionForm approval={approval} /> : <ApprovalOptions approval={approval} />}
    </section>
  );
}
