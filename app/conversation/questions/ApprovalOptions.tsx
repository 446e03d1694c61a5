/*
 * Shows a permission request's options as numbered buttons and sends the chosen number as the
 * answer. A press is remembered locally, while the busy state and the error come from the
 * answering hook under the request's key. The outer component exists to key the inner one by
 * request, which drops the remembered press when another request takes its place.
 */
import { useState } from 'react';
import type { Approval } from '~/core/thread/messageTypes';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Note } from '~/shell/ui/Note';
import { useAnswerer } from './answerContext';
import { useAnswering } from './useAnswering';
import { useReadingMatch } from './useReadingMatch';

function OpenOptions({ approval }: { approval: Approval }) {
  const t = useTranslate();
  const { answer } = useAnswerer();
  const { busy, error, run } = useAnswering(approval.key);
  const [pressed, setPressed] = useState<number>();

  // The hook takes a list of questions, and this request is its only entry, so comparing the
  // option alone is enough below.
  const reading = useReadingMatch([{ question: approval.question ?? '', options: approval.options }]);

  const choose = (number: number) => {
    // Set before sending, so that the spinner appears on the right button as soon as busy turns
    // true.
    setPressed(number);
    void run(() => answer(approval, number));
  };
  return (
    <>
      {approval.partial && <p className="hint">{t('thread.optionsScrolledOff')}</p>}
      <GrantKeys of={approval.key} className="approval-options" busy={busy}>
        {approval.options.map(({ n, label, detail }, at) => {
          // Both conditions are needed, as pressed keeps its value after sending ends. With 2
          // pressed, option 2 shows the spinner only while busy, then its number again.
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

/** The numbered options of a permission request. Keyed, so that the next request starts with enabled keys. */
export const ApprovalOptions = ({ approval }: { approval: Approval }) => (
  <OpenOptions key={approval.key} approval={approval} />
);
