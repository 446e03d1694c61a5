import { useId } from 'react';
import type { AskedQuestion } from '~/core/thread/messageTypes';
import { liftAudioClips } from '~/files/chips/liftAudioClips';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { AnswerOption } from './AnswerOption';
import { ClipPlayKeys } from './ClipPlayKeys';
import { OwnWords, type OwnWordsProps } from './OwnWords';
import { optionNumber, type Pick } from './picks';

interface QuestionGroupProps extends Omit<OwnWordsProps, 'question' | 'words'> {
  question: AskedQuestion;
  pick: Pick;
  busy: boolean;
  /** What is being read aloud: the question itself, or the option at this index. */
  reading?: 'question' | number;
  onTap: (option: number) => void;
}

/** One question with its options and the line for the user's own words. */
export function QuestionGroup({ question, pick, busy, reading, onTap, ...own }: QuestionGroupProps) {
  const t = useTranslate();
  const title = useId();
  const { words, clips } = liftAudioClips(question.question);
  const several = Boolean(question.multiSelect);
  return (
    <fieldset
      className={classNames('question', reading === 'question' && 'reading')}
      disabled={busy}
      aria-labelledby={title}
    >
      {question.header && <p className="question-header">{question.header}</p>}
      <p id={title} className="question-words">
        {words}
      </p>
      <ClipPlayKeys clips={clips} />
      {several && <p className="hint">{t('thread.chooseAny')}</p>}
      <div className="question-options">
        {question.options.map((option, at) => {
          const number = optionNumber(option, at);
          const on = pick.selected.includes(number);
          return (
            <AnswerOption
              key={number}
              option={option}
              several={several}
              on={on}
              reading={reading === at}
              onTap={() => onTap(number)}
            />
          );
        })}
      </div>
      {question.free_text !== false && <OwnWords {...own} question={words} words={pick.other} />}
    </fieldset>
  );
}
