import { keepPicks, optionNumber, type Pick, type QuestionAnswer, readPicks } from '~/core/thread/answers';
import type { AskedQuestion } from '~/core/thread/messageTypes';
import { createStore, type Store } from '~/lib/store';
import { appendWords } from '~/shell/controls/mic/appendWords';

const ascending = (numbers: Iterable<number>) => [...new Set(numbers)].sort((a, b) => a - b);

const startPick = ({ multiSelect, options }: AskedQuestion): Pick => ({
  selected: multiSelect ? options.flatMap((option, at) => (option.checked ? optionNumber(option, at) : [])) : [],
  other: '',
});

export const isAnswered = ({ selected, other }: Pick): boolean => selected.length > 0 || other.trim() !== '';

/** Toggles an option of a multi-select question, or makes it the only answer of a single-choice one. */
function tapOption({ multiSelect }: AskedQuestion, pick: Pick, number: number): Pick {
  if (!multiSelect) return { selected: [number], other: '' };
  const { selected } = pick;
  const without = selected.filter((one) => one !== number);
  return { ...pick, selected: without.length < selected.length ? without : ascending([...selected, number]) };
}

/** Sets the user's own words. In a single-choice question they replace the chosen option. */
const writeOwn = ({ multiSelect }: AskedQuestion, { selected }: Pick, other: string): Pick => ({
  selected: multiSelect || !other.trim() ? selected : [],
  other,
});

/** Selects options by their spoken numbers; undefined when the question has no such answer. */
function pickNumbers({ multiSelect, options }: AskedQuestion, numbers: number[]): Pick | undefined {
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

/** The answers to a question set while they are made, by hand and by voice. Questions are counted from 0. */
export class AnswerDraft {
  readonly picks: Store<Pick[]>;
  private lastSettled: number;

  constructor(
    private readonly session: string,
    private readonly questions: AskedQuestion[],
  ) {
    this.picks = createStore(readPicks(session, questions) ?? questions.map(startPick));
    this.lastSettled = questions.length - 1;
    // An earlier page has not sent them.
    if (this.nextPart() < 0) this.reopenLast();
  }

  isComplete(): boolean {
    return this.picks.get().every(isAnswered);
  }

  /** The first question that the user has not dealt with, −1 when none is left. */
  nextPart(): number {
    return this.picks.get().findIndex(({ settled }) => !settled);
  }

  /** The first such question that takes the user's own words. */
  nextOwn(): number {
    return this.picks.get().findIndex(({ settled }, at) => !settled && this.questions[at]?.free_text !== false);
  }

  /** Lets the question that was answered last be answered again, since its answer didn't arrive. */
  reopenLast(): void {
    this.set(this.lastSettled, { settled: false });
  }

  tap(at: number, option: number): void {
    this.change(at, (question, pick) => tapOption(question, pick, option));
  }

  write(at: number, words: string): void {
    this.change(at, (question, pick) => writeOwn(question, pick, words));
  }

  /** Appends dictated words to the user's own words. */
  add(at: number, words: string): void {
    this.change(at, (question, pick) => writeOwn(question, pick, appendWords(pick.other, words)));
  }

  /** Chooses options by their numbers; false when the question has no such answer. */
  pick(at: number, options: number[]): boolean {
    return this.change(at, (question) => pickNumbers(question, options));
  }

  /** Takes the user's own words. While they are still being heard they only show. */
  own(at: number, words: string, final: boolean): boolean {
    if (this.questions[at]?.free_text === false) return false;
    const keeps = final && words.trim() !== '';
    return this.change(at, (question, pick) => writeOwn(question, pick, words), keeps) && (keeps || !final);
  }

  private change(at: number, next: (question: AskedQuestion, pick: Pick) => Pick | undefined, keeps = true): boolean {
    const question = this.questions[at];
    const before = this.picks.get()[at];
    const changed = question && before && next(question, before);
    if (!changed) return false;
    this.set(at, { ...changed, settled: keeps || before.settled });
    if (keeps) {
      this.lastSettled = at;
      keepPicks(this.session, this.questions, this.picks.get());
    }
    return true;
  }

  private set(at: number, change: Partial<Pick>): void {
    this.picks.set((picks) => picks.map((pick, index) => (index === at ? { ...pick, ...change } : pick)));
  }
}
