import { useId } from 'react';
import { optionNumber, type Pick } from '~/core/thread/answers';
import type { AskedQuestion } from '~/core/thread/messageTypes';
import { liftAudioClips } from '~/files/chips/liftAudioClips';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { AnswerOption } from './AnswerOption';
import { ClipPlayKeys } from './ClipPlayKeys';
import { OwnWords, type OwnWordsProps } from './OwnWords';

interface QuestionGroupProps extends Omit<OwnWordsProps, 'question' | 'words'> {
  question: AskedQuestion;
  pick: Pick;
  busy: boolean;
  /** An option is sent as soon as it is chosen. */
  sendsAtOnce: boolean;
  /** What is being read aloud: the question itself, or the option at this index. */
  reading?: 'question' | number;
  onTap: (option: number) => void;
}

/** One question with its options and the line for the user's own words. */
export function QuestionGroup({ question, pick, busy, sendsAtOnce, reading, onTap, ...own }: QuestionGroupProps) {
  const t = useTranslate();
  const title = useId();
  const { words, clips } = liftAudioClips(question.question);
  const several = Boolean(question.multiSelect);
  const options = question.options.map((option, at) => {
    const number = optionNumber(option, at);
    return (
      <AnswerOption
        key={number}
        option={option}
        several={several}
        on={pick.selected.includes(number)}
        reading={reading === at}
        onTap={() => onTap(number)}
      />
    );
  });
  return (
    <fieldset
      className={classNames('question', reading === 'question' && 'reading')}
      aria-disabled={busy || undefined}
      aria-labelledby={title}
    >
      {question.header && <p className="question-header">{question.header}</p>}
      <p id={title} className="question-words">
        {words}
      </p>
      <ClipPlayKeys clips={clips} />
      {several && <p className="hint">{t('thread.chooseAny')}</p>}
      {sendsAtOnce ? (
        <GrantKeys of={question.question} className="question-options">
          {options}
        </GrantKeys>
      ) : (
        <div className="question-options">{options}</div>
      )}
      {question.free_text !== false && <OwnWords {...own} question={words} words={pick.other} />}
    </fieldset>
  );
}
