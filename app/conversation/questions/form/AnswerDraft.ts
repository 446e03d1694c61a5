import { keepPicks, type Pick, readPicks } from '~/core/thread/answers';
import type { AskedQuestion } from '~/core/thread/messageTypes';
import { createStore, type Store } from '~/lib/store';
import { appendWords } from '~/shell/controls/mic/appendWords';
import { isAnswered, pickNumbers, startPick, tapOption, writeOwn } from './picks';

/** The answers to a question set while they are made, by hand and by voice. Questions are counted from 0. */
export class AnswerDraft {
  readonly picks: Store<Pick[]>;
  /** The questions that the user has dealt with, whether or not they have an answer now. */
  private readonly settled = new Set<number>();
  private lastSettled = -1;

  constructor(
    private readonly session: string,
    private readonly questions: AskedQuestion[],
  ) {
    this.picks = createStore(readPicks(session, questions) ?? questions.map(startPick));
  }

  isComplete(): boolean {
    return this.picks.get().every(isAnswered);
  }

  /** The first question that the user has not dealt with, −1 when none is left. */
  nextPart(): number {
    return this.questions.findIndex((_, at) => !this.settled.has(at));
  }

  /** The first such question that takes the user's own words. */
  nextOwn(): number {
    return this.questions.findIndex((question, at) => question.free_text !== false && !this.settled.has(at));
  }

  /** Lets the question that was answered last be answered again, since its answer didn't arrive. */
  reopenLast(): void {
    this.settled.delete(this.lastSettled);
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
    const before = this.picks.get();
    const changed = question && before[at] && next(question, before[at]);
    if (!changed) return false;
    this.picks.set(before.map((pick, index) => (index === at ? changed : pick)));
    if (keeps) {
      this.settled.add(at);
      this.lastSettled = at;
      keepPicks(this.session, this.questions, this.picks.get());
    }
    return true;
  }
}
