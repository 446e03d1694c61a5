import type { QuestionOption } from '~/core/thread/messageTypes';
import { liftAudioClips } from '~/files/chips/liftAudioClips';
import { ClipPlayKeys } from './ClipPlayKeys';

interface AnswerOptionProps {
  option: QuestionOption;
  /** Several options may hold together. */
  several: boolean;
  on: boolean;
  onTap: () => void;
}

/** One answer that a question offers. Its sounds stand beside the key: they can be heard without choosing it. */
export function AnswerOption({ option, several, on, onTap }: AnswerOptionProps) {
  const { words, clips } = liftAudioClips(option.description || option.detail || '');
  const choice = { role: several ? 'checkbox' : 'radio', 'aria-checked': on };
  return (
    <div className="answer-row">
      <button type="button" {...choice} className={on ? 'answer-option on' : 'answer-option'} onClick={onTap}>
        <span className={several ? 'answer-mark square' : 'answer-mark'} aria-hidden="true">
          {on && '✓'}
        </span>
        <span>
          {option.label}
          {words && <small>{words}</small>}
        </span>
      </button>
      <ClipPlayKeys clips={clips} />
    </div>
  );
}
