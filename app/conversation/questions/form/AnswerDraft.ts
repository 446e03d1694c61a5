import { keepPicks, type Pick, readPicks } from '~/core/thread/answers';
import type { AskedQuestion } from '~/core/thread/messageTypes';
import { createStore, type Store } from '~/lib/store';
import { appendWords } from '~/shell/controls/mic/appendWords';
import { isAnswered, pickNumbers, startPick, tapOption, writeOwn } from './picks';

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
