import { Play, Square } from 'lucide-react';
import { useEffect, useId } from 'react';
import { useAnswerer } from '~/conversation/questions/answerContext';
import { playingClip, stopClip, toggleClip, usePlayingClip } from '~/core/files/clips';
import type { AskedQuestion, QuestionOption } from '~/core/model/messageTypes';
import { baseName } from '~/core/model/sharedFiles';
import { serverOf } from '~/core/net/routing/threadServers';
import { optionNumber, type Pick } from '~/core/thread/answers';
import { liftAudioClips } from '~/files/chips/liftAudioClips';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Button } from '~/shell/ui/Button';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { OwnWords, type OwnWordsProps } from './OwnWords';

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
function AnswerOption({ option, several, on, reading, onTap }: AnswerOptionProps) {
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

/** Plays an audio clip of a question. The clip stops when its card goes. */
function ClipPlayKey({ path }: { path: string }) {
  const t = useTranslate();
  const { session } = useAnswerer();
  const plays = usePlayingClip() === path;
  useEffect(
    () => () => {
      if (playingClip() === path) stopClip();
    },
    [path],
  );
  const name = baseName(path);
  const word = t(plays ? 'thread.stopClip' : 'thread.playClip');
  const Icon = plays ? Square : Play;
  return (
    <Key
      className="clip-play"
      on={plays}
      data-testid="clip-play"
      aria-label={`${word} ${name}`}
      title={name}
      onClick={() => toggleClip(path, serverOf(session))}
    >
      <Icon size="1em" fill="currentcolor" aria-hidden="true" />
      {word}
    </Key>
  );
}

/** The audio clips of a question or of one of its options. */
const ClipPlayKeys = ({ clips }: { clips: string[] }) =>
  clips.length > 0 && (
    <div className="clip-keys">
      {clips.map((path) => (
        <ClipPlayKey key={path} path={path} />
      ))}
    </div>
  );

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
