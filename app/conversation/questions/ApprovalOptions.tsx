import { useState } from 'react';
import { useAnswerContext } from '~/conversation/AnswerContext';
import type { Approval } from '~/core/thread/messageTypes';
import { useTranslate } from '~/i18n/runtime';
import { Note } from '~/shell/ui/Note';
import { useAnswering } from './useAnswering';

function OpenOptions({ approval }: { approval: Approval }) {
  const t = useTranslate();
  const { answer } = useAnswerContext();
  const { busy, error, run } = useAnswering(approval.key);
  const [pressed, setPressed] = useState<number>();

  const choose = (number: number) => {
    setPressed(number);
    void run(() => answer(approval, number));
  };
  return (
    <div className="approval-options">
      {approval.partial && <p className="hint">{t('thread.optionsScrolledOff')}</p>}
      {approval.options.map(({ n, label, detail }) => {
        const sends = busy && pressed === n;
        return (
          <button
            key={n}
            type="button"
            className={sends ? 'answer-option on' : 'answer-option'}
            disabled={busy}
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
      {error && <Note failed>{error}</Note>}
    </div>
  );
}

/** What a request for permission offers, by the numbers that answer it. The next request is free at once. */
export const ApprovalOptions = ({ approval }: { approval: Approval }) => (
  <OpenOptions key={approval.key} approval={approval} />
);
