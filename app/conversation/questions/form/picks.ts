import { optionNumber, type Pick, type QuestionAnswer } from '~/core/thread/answers';
import type { AskedQuestion } from '~/core/thread/messageTypes';

const ascending = (numbers: Iterable<number>) => [...new Set(numbers)].sort((a, b) => a - b);

export const startPick = ({ multiSelect, options }: AskedQuestion): Pick => ({
  selected: multiSelect ? options.flatMap((option, at) => (option.checked ? optionNumber(option, at) : [])) : [],
  other: '',
});

export const isAnswered = ({ selected, other }: Pick): boolean => selected.length > 0 || other.trim() !== '';

/** Toggles an option of a multi-select question, or makes it the only answer of a single-choice one. */
export function tapOption({ multiSelect }: AskedQuestion, pick: Pick, number: number): Pick {
  if (!multiSelect) return { selected: [number], other: '' };
  const { selected } = pick;
  const without = selected.filter((one) => one !== number);
  return { ...pick, selected: without.length < selected.length ? without : ascending([...selected, number]) };
}

/** Sets the user's own words. In a single-choice question they replace the chosen option. */
export const writeOwn = ({ multiSelect }: AskedQuestion, { selected }: Pick, other: string): Pick => ({
  selected: multiSelect || !other.trim() ? selected : [],
  other,
});

/** Selects options by their spoken numbers; undefined when the question has no such answer. */
export function pickNumbers({ multiSelect, options }: AskedQuestion, numbers: number[]): Pick | undefined {
  const known = options.map(optionNumber);
  const fits = multiSelect ? numbers.length > 0 : numbers.length === 1;
  return fits && numbers.every((number) => known.includes(number))
    ? { selected: ascending(numbers), other: '' }
    : undefined;
}

/** One question with one answer: choosing it is all there is to do. */
export const isSingleChoice = (questions: AskedQuestion[]): boolean =>
  questions.length === 1 && !questions[0]?.multiSelect;

/** The answer to a question set as a server takes it. */
export const answersOf = (picks: Pick[]): QuestionAnswer[] =>
  picks.map(({ selected, other }, at) => ({
    question_index: at,
    selected,
    other_text: other.trim() || undefined,
  }));
