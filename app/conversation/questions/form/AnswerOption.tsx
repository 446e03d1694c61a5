import type { QuestionOption } from '~/core/thread/messageTypes';
import { liftAudioClips } from '~/files/chips/liftAudioClips';
import { classNames } from '~/lib/dom/classNames';
import { Button } from '~/shell/ui/Button';
import { ClipPlayKeys } from './ClipPlayKeys';

interface AnswerOptionProps {
  option: QuestionOption;
  /** Several options can be chosen. */
  several: boolean;
  on: boolean;
  /** It is being read aloud. */
  reading: boolean;
  onTap: () => void;
}

/** One answer that a question offers. Its clips are outside the key, so that playing one does not choose it. */
export function AnswerOption({ option, several, on, reading, onTap }: AnswerOptionProps) {
  const { words, clips } = liftAudioClips(option.description || option.detail || '');
  const choice = { role: several ? 'checkbox' : 'radio', 'aria-checked': on };
  return (
    <div className="answer-row">
      <Button {...choice} className={classNames('answer-option', on && 'on', reading && 'reading')} onClick={onTap}>
        <span className={several ? 'answer-mark square' : 'answer-mark'} aria-hidden="true">
          {on && '✓'}
        </span>
        <span>
          {option.label}
          {words && <small>{words}</small>}
        </span>
      </Button>
      <ClipPlayKeys clips={clips} />
    </div>
  );
}
