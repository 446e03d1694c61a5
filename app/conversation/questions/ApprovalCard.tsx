import { useState } from 'react';
import type { Approval } from '~/core/model/messageTypes';
import { usePageNow } from '~/core/net/pageServer';
import { formatAge } from '~/i18n/formatAge';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import type { Id } from '~/lib/data/fields';
import { classNames } from '~/lib/dom/classNames';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Note } from '~/shell/ui/Note';
import { useAnswerer, useAnswering } from './answerContext';
import { useReadingMatch } from './readingMatch';
import './questions.css';

/** The numbered options of a permission request. */
function ApprovalOptions({ approval }: { approval: Approval }) {
  const t = useTranslate();
  const { answer } = useAnswerer();
  const { busy, error, run } = useAnswering(approval.key);
  const [pressed, setPressed] = useState<Id>();
  const reading = useReadingMatch([{ question: approval.question ?? '', options: approval.options }]);

  const choose = (number: Id) => {
    setPressed(number);
    void run(() => answer(approval, number));
  };
  return (
    <>
      {approval.partial && <p className="hint">{t('thread.optionsScrolledOff')}</p>}
      <GrantKeys of={approval.key} className="approval-options" busy={busy}>
        {approval.options.map(({ n, label, detail }, at) => {
          const sends = busy && pressed === n;
          return (
            <button
              key={n}
              type="button"
              className={classNames('answer-option', sends && 'on', reading?.option === at && 'reading')}
              onClick={() => choose(n)}
            >
              <span className="answer-mark number">
                {sends ? <span className="spinner" role="img" aria-label={t('thread.answering')} /> : n}
              </span>
              <span>
                {label}
                {detail && <small>{detail}</small>}
              </span>
            </button>
          );
        })}
      </GrantKeys>
      {error && <Note failed>{error}</Note>}
    </>
  );
}

/** Most threads are opened without a question, so the form's code comes after the messages. */
export const LazyQuestionForm = lazyPart(async () => (await import('./form/QuestionForm')).QuestionForm);

/** How long a question has been waiting. Its time is in seconds. */
function AskedAge({ at }: { at?: number }) {
  const t = useTranslate();
  const now = usePageNow(30);
  if (!at) return null;
  return (
    <span className="asked-age" data-testid="asked-age">
      {t('thread.askedAge', { age: formatAge(t, now - at) })}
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
      {asks ? (
        <LazyQuestionForm approval={approval} />
      ) : (
        // Keyed, so that the next request starts with enabled keys.
        <ApprovalOptions key={approval.key} approval={approval} />
      )}
    </section>
  );
}
