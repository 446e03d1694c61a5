import { Undo2 } from 'lucide-react';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import type { SpeechNow } from '~/core/api/speech/speech';
import type { Approval } from '~/core/model/messageTypes';
import { optionNumber, type QuestionAnswer } from '~/core/thread/answers';
import { useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { classNames } from '~/lib/dom/classNames';
import { observeWidth } from '~/lib/dom/layout';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button } from '~/shell/ui/Button';
import { GrantKeys } from '~/shell/ui/GrantKeys';

const mostSuggestions = 4;

/** A one-tap answer: an option of the agent's question, or a reply to send. */
export interface AnswerChip {
  label: string;
  option?: { asked: Approval; answer: Id | QuestionAnswer[] };
  /** "agent" when the agent itself suggested it. */
  fromChip?: 'agent';
}

/** The words that the options answer. */
export const questionWords = ({ question, questions }: Approval) => questions[0]?.question || question;

/** The options of a question that one tap can answer. A permission has none: its keys stand only below all of its words. */
function optionChips(asked: Approval): AnswerChip[] {
  const { kind, key, options, questions, multiSelect, partial, several } = asked;
  const [first, second] = questions;
  const isSimple = !(multiSelect || partial || several || second || first?.multiSelect);
  if (kind !== 'question' || !key || !isSimple || !questionWords(asked)) return [];
  if (!first) return options.map(({ n, label }) => ({ label, option: { asked, answer: n } }));
  return first.options.map((option, at) => {
    const answer = [{ question_index: 0, selected: [optionNumber(option, at)] }];
    return { label: option.label, option: { asked, answer } };
  });
}

/** The options of the open question; the suggested replies while there is none. */
export function answerChips(answers: SpeechNow['answers']): AnswerChip[] {
  if (answers?.approval) return optionChips(answers.approval);
  return (answers?.suggestions ?? [])
    .filter(({ text }) => text.trim())
    .slice(0, mostSuggestions)
    .map(({ text, source, agent }) => ({ label: text, fromChip: source === 'agent' && agent ? 'agent' : undefined }));
}

/** Equal for two sets of chips that offer the same answers to the same thing. */
export const chipSetKey = (session: string | undefined, chips: AnswerChip[]): string =>
  JSON.stringify([session, chips[0]?.option?.asked.key, chips.map(({ label }) => label)]);

const overflowTolerancePx = 0.5;

/** How many of a row's children reach beyond its end. */
function useOverflowCount(row: RefObject<HTMLElement | null>, enabled: boolean): number {
  const [count, setCount] = useState(0);
  useLayoutEffect(() => {
    const element = row.current;
    if (!enabled || !element) return;
    const measure = () => {
      const edge = element.getBoundingClientRect().right + overflowTolerancePx;
      setCount([...element.children].filter((chip) => chip.getBoundingClientRect().right > edge).length);
    };
    measure();
    return observeWidth(element, measure);
  }, [row, enabled]);
  return enabled ? count : 0;
}

interface MiniChipProps {
  label: string;
  option: boolean;
  /** Its place in the row, from 1. */
  n: number;
  hidden: boolean;
  go: () => void;
  /** Given while the row is folded. Words that were cut off there must be read before they are sent. */
  unfold?: () => void;
  hold?: () => void;
}

function MiniChip({ label, option, n, hidden, go, unfold, hold }: MiniChipProps) {
  return (
    <Button
      className={classNames('mini-chip', option && 'option')}
      data-testid="mini-chip"
      data-n={n}
      data-over={hidden ? '' : undefined}
      aria-hidden={hidden || undefined}
      tabIndex={hidden ? -1 : undefined}
      onMouseDownCapture={keepFocus}
      onClick={({ currentTarget: { scrollWidth, clientWidth } }) =>
        unfold && scrollWidth > clientWidth + 1 ? unfold() : go()
      }
      {...useLongPress(hold)}
    >
      {label}
    </Button>
  );
}

interface ChipRowProps {
  /** Identifies the set of chips. */
  of: string;
  chips: AnswerChip[];
  onPick: (chip: AnswerChip) => void;
  onHold: (chip: AnswerChip) => void;
  /** Given while other answers stand in for the first set. */
  onBack?: () => void;
}

/** One line of chips that opens to show the rest. Give it a new `key` for a new set, which folds it again. */
export function ChipRow({ of, chips, onPick, onHold, onBack }: ChipRowProps) {
  const t = useTranslate();
  const row = useRef<HTMLFieldSetElement>(null);
  const [open, setOpen] = useState(false);
  const over = useOverflowCount(row, !open);
  return (
    <GrantKeys of={`${of}${open}`} className="mini-chips" testId="mini-chips">
      {onBack && (
        <button
          type="button"
          className="mini-chip aside"
          data-testid="mini-chips-back"
          aria-label={t('composer.chipsBack')}
          onClick={onBack}
        >
          <Undo2 size="1.1em" aria-hidden />
        </button>
      )}
      <fieldset ref={row} className={`mini-chips-row ${open ? 'open' : 'folded'}`} aria-label={t('speech.answers')}>
        {chips.map((chip, index) => (
          <MiniChip
            // biome-ignore lint/suspicious/noArrayIndexKey: the set never changes within one row, and labels may repeat
            key={index}
            label={chip.label}
            option={chip.option !== undefined}
            n={index + 1}
            hidden={index >= chips.length - over}
            go={() => onPick(chip)}
            unfold={open ? undefined : () => setOpen(true)}
            hold={chip.option ? undefined : () => onHold(chip)}
          />
        ))}
      </fieldset>
      {over > 0 && (
        <button
          type="button"
          className="mini-chip aside"
          data-testid="mini-chips-more"
          aria-label={`${t('composer.chipsMore', { count: chips.length })}, +${over}`}
          onClick={() => setOpen(true)}
        >
          +{over}
        </button>
      )}
    </GrantKeys>
  );
}
