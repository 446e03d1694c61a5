import type { AskedQuestion } from '~/core/model/messageTypes';
import { boxOf } from '~/core/sessions/drafts/box';
import { keepPicks, onPicksKept, optionNumber, type Pick, type QuestionAnswer, readPicks } from '~/core/thread/answers';
import { sameJson } from '~/lib/data/records';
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
  /** The question whose own words were typed last. */
  private typedAt?: number;
  /** What hands-free adds its words to, and what there is without those that are still being heard. */
  private continued?: { at: number; words: string; sure: string };
  /** What was last stored of the answers. */
  private kept?: Pick[];

  constructor(
    private readonly session: string,
    private readonly questions: AskedQuestion[],
  ) {
    this.kept = readPicks(session, questions);
    this.picks = createStore(this.kept ?? questions.map(startPick));
    this.lastSettled = questions.length - 1;
    // An earlier page has not sent them.
    if (this.isSettled()) this.reopenLast();
  }

  /**
   * Shows what another tab adds, or a form that has gone while its words were written down. Returns an unsubscribe
   * function.
   */
  follow(): () => void {
    return onPicksKept(() => this.catchUp());
  }

  private catchUp(): void {
    const kept = readPicks(this.session, this.questions);
    if (!kept || sameJson(kept, this.kept)) return;
    this.kept = kept;
    this.continued = undefined;
    this.picks.set(kept);
  }

  isComplete(): boolean {
    return this.picks.get().every(isAnswered);
  }

  /** Whether the user has dealt with all questions. Dictated words may go on until they are sent. */
  isSettled(): boolean {
    return this.picks.get().every(({ settled }) => settled);
  }

  /** The question to which spoken words belong: the first that the user has not dealt with, −1 when none is left. */
  nextPart(): number {
    return this.isSettled() ? (this.typedAt ?? -1) : this.picks.get().findIndex(({ settled }) => !settled);
  }

  /** The question into which the user dictates: the first that is empty, or else the one whose words can go on. */
  nextOwn(): number {
    const open = this.picks
      .get()
      .flatMap((pick, at) => (!pick.settled && this.questions[at]?.free_text !== false ? { at, pick } : []));
    return (open.find(({ pick }) => !isAnswered(pick)) ?? open[0])?.at ?? this.typedAt ?? -1;
  }

  /** Lets the question that was answered last be answered again, since its answer didn't arrive. */
  reopenLast(): void {
    this.set(this.lastSettled, { settled: false });
  }

  tap(at: number, option: number): void {
    this.choose(at, (question, pick) => tapOption(question, pick, option));
  }

  write(at: number, words: string): void {
    this.change(at, (question, pick) => writeOwn(question, pick, words));
    if (words.trim()) this.typedAt = at;
  }

  /** Appends dictated words to the user's own words. */
  add(at: number, words: string): void {
    this.catchUp();
    this.change(at, (question, pick) => writeOwn(question, pick, appendWords(pick.other, words)), false);
    this.keep();
  }

  /** Chooses options by their numbers; false when the question has no such answer. */
  pick(at: number, options: number[]): boolean {
    return this.choose(at, (question) => pickNumbers(question, options));
  }

  /** Takes the user's own words, after those that are there. While they are still being heard they only show. */
  own(at: number, words: string, final: boolean): boolean {
    if (this.questions[at]?.free_text === false) return false;
    const keeps = final && words.trim() !== '';
    const before = this.continued?.at === at ? this.continued.words : (this.picks.get()[at]?.other ?? '');
    // An answer that has failed may be given again once its words are no longer known as the last ones.
    const isNew = words.trim() !== '' && words.trim() !== before.trim();
    const all = isNew ? appendWords(before, words) : before;
    const isTaken = this.change(at, (question, pick) => writeOwn(question, pick, all), keeps);
    // The same words may be heard again, and longer.
    this.continued = { at, words: before, sure: final ? all : before };
    return isTaken && (keeps || !final);
  }

  /** Chooses options. Own words that give way to them go where those for a question that is over go. */
  private choose(at: number, next: (question: AskedQuestion, pick: Pick) => Pick | undefined): boolean {
    const words = this.continued?.at === at ? this.continued.sure : this.picks.get()[at]?.other;
    const isChosen = this.change(at, next);
    if (isChosen && words?.trim() && !this.picks.get()[at]?.other)
      boxOf(this.session).put({ text: words.trim() }, 'apart');
    return isChosen;
  }

  private change(at: number, next: (question: AskedQuestion, pick: Pick) => Pick | undefined, keeps = true): boolean {
    const question = this.questions[at];
    const before = this.picks.get()[at];
    const changed = question && before && next(question, before);
    if (!changed) return false;
    this.continued = undefined;
    this.typedAt = undefined;
    this.set(at, { ...changed, settled: keeps });
    if (keeps) {
      this.lastSettled = at;
      this.keep();
    }
    return true;
  }

  /** Outlives the page. */
  private keep(): void {
    this.kept = this.picks.get();
    keepPicks(this.session, this.questions, this.kept);
  }

  private set(at: number, change: Partial<Pick>): void {
    this.picks.set((picks) => picks.map((pick, index) => (index === at ? { ...pick, ...change } : pick)));
  }
}
