import type { QuestionContent } from '~/conversation/timeline/convertMessage';
import { optionNumber } from '~/core/thread/answers';
import { liftAudioClips } from '~/files/chips/liftAudioClips';
import { useTranslate } from '~/i18n/runtime';
import { ApprovalForm } from './ApprovalCard';
import { readToolAnswer } from './readToolAnswer';
import './questions.css';

/** What was asked, and what the user chose. */
function AskRecord({ questions, pending, answer }: QuestionContent) {
  const t = useTranslate();
  const { isChosen, own } = readToolAnswer(answer, questions);
  return (
    <>
      {pending && <p className="status">{t('thread.waitingOnAnswer')}</p>}
      {questions.map(({ question, options }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a record never changes its order
        <div key={at} className="asked">
          {questions.length > 1 && <p className="question-words">{liftAudioClips(question).words}</p>}
          <ul className="asked-options">
            {options.map((option, index) => {
              const { words } = liftAudioClips(option.description || option.detail || '');
              return (
                <li key={optionNumber(option, index)} className={isChosen(at, option.label) ? 'on' : undefined}>
                  {option.label}
                  {words && <small>{words}</small>}
                </li>
              );
            })}
          </ul>
        </div>
      ))}
      {own && <p>{t('thread.otherWords', { words: own })}</p>}
    </>
  );
}

/** The agent's question in the place where it was asked: to be answered, or as a record. */
export function AskedPart(asked: QuestionContent) {
  const { approval, pending } = asked;
  if (!approval) {
    return (
      <div className={pending ? 'ask-card asking' : 'ask-card answered'}>
        <AskRecord {...asked} />
      </div>
    );
  }
  return (
    <div className="question-card ask-card asking">
      <ApprovalForm approval={approval} />
    </div>
  );
}
