/*
 * Shows the agent's questions with their options as a record in the conversation, without any
 * controls. The stored answer is read once for all questions, giving a test for chosen options and
 * the user's own words, which follow below the lists. While the answer is pending, a status line
 * stands on top.
 */
import type { QuestionContent } from '~/conversation/timeline/convertMessage';
import { optionNumber } from '~/core/thread/answers';
import { liftAudioClips } from '~/files/chips/liftAudioClips';
import { useTranslate } from '~/i18n/runtime';
import { readToolAnswer } from './readToolAnswer';
import './questions.css';

/** A question in the place where the agent asked it, with what the user chose. It is answered below the conversation. */
export function AskedPart({ questions, pending, answer }: QuestionContent) {
  const t = useTranslate();
  // An option is looked up by its question's place and its label, so equal labels in different
  // questions stay apart.
  const { isChosen, own } = readToolAnswer(answer, questions);
  return (
    <div className={pending ? 'ask-card asking' : 'ask-card answered'}>
      {pending && <p className="status">{t('thread.waitingOnAnswer')}</p>}
      {questions.map(({ question, options }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a record never changes its order
        <div key={at} className="asked">
          {questions.length > 1 && <p className="question-words">{liftAudioClips(question).words}</p>}
          <ul className="asked-options">
            {options.map((option, index) => {
              // An empty description also falls back to the detail. If no words are left once
              // audio clips are lifted out, the small line is omitted.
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
    </div>
  );
}
