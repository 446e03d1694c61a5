import { isNotWritten } from '~/core/native/speech/listen';
import { waitOn } from '~/lib/time';
import { pickAnswer, setOwnAnswer } from '~/speech/answers/spokenAnswers';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { choiceOf, type Offered } from '~/speech/heard/offered';
import { autoSendSeconds, type Step, startCountdown } from '~/speech/steps';
import { askToRepeat, endsLoop, explain, type Hearing, hearOnce } from './hearOnce';
import type { AnsweredPart, Draft, Next } from './next';

/** The count begins when the microphone is open, so that the user can be heard all through it, or else after this. */
const armWithinMs = 3_000;
const editCheckMs = 250;
const mostExtraHearings = 2;
const sendPollMs = 250;

function withdrawOwnAnswer({ own }: Draft): void {
  if (own) setOwnAnswer(own.key, own.part, '', false);
}

/** Words that choose no option of the question that they were said to show on its form as the user's own answer. */
export function draftOf(loop: LoopContext, words: string, offered: Offered): Draft {
  const draft = { words, offered, choice: choiceOf(words, offered, loop.deps.language()) };
  const { question } = offered;
  if (draft.choice || !question || question.key !== loop.question?.key) return draft;
  const { key, part } = question;
  return setOwnAnswer(key, part, words, false) ? { ...draft, own: { key, part } } : draft;
}

/** One count from three to zero, with the microphone open for more words and for commands. */
class CountdownRun {
  private stopCount = () => {};
  private armed = false;
  /** The user may have said "cancel", so the count alone sends nothing. */
  private isUnclear = false;
  private isHeldBack = false;
  private sendWhenHeard = false;

  constructor(
    private readonly loop: LoopContext,
    private readonly step: Step,
    private readonly draft: Draft,
    private readonly finish: (next: Next) => void,
  ) {}

  async run(): Promise<void> {
    const { loop, step, draft } = this;
    step.onEnd(() => this.stopCount());
    step.onEnd(loop.deps.clock.after(armWithinMs, () => this.arm()));
    step.onEnd(loop.deps.onPress(() => this.finish({ to: 'hold' })));
    this.watchForEdits();

    for (let extra = 0; extra <= mostExtraHearings; extra++) {
      const hearing = await hearOnce(loop, step, {
        at: 'countdown',
        chime: this.isHeldBack,
        onReady: () => this.arm(),
      });
      const { heard, words, error, speechHeard } = hearing;
      if (heard?.kind === 'command') {
        return this.finish(endsLoop(heard.command) ? { to: 'end', notice: 'endedStop' } : this.cancel());
      }
      if (this.continuesMessage(hearing)) {
        return this.finish({ to: 'countdown', words, offered: draft.offered, earlier: draft });
      }
      // Nobody could say "cancel" to a microphone that never opened, so nothing is sent by itself.
      if (error && !this.armed) return this.finish({ to: 'hold' });
      this.arm();
      this.isUnclear = !heard && error !== 'cancelled' && (speechHeard || isNotWritten(error));
      if (this.isUnclear) this.askAgain(error);
      else if (heard?.kind === 'echo' || heard?.kind === 'permission') explain(loop, heard.kind);
      if (!this.isUnclear && (!heard || this.sendWhenHeard)) break;
    }
    if (this.isUnclear || this.isHeldBack) this.finish({ to: 'hold' });
    else if (this.sendWhenHeard) this.send();
  }

  /** Words that choose an answer to a question which has come since are no part of it: that question is read first. */
  private continuesMessage({ heard, offered }: Hearing): boolean {
    if (heard?.kind !== 'choice') return heard?.kind === 'text';
    return offered.question?.key === this.draft.offered.question?.key;
  }

  private askAgain(error?: string): void {
    if (!error) {
      this.loop.notify('unclear');
      return;
    }
    this.isHeldBack = true;
    this.stopCount();
    this.loop.show({ sendIn: 0 });
    askToRepeat(this.loop);
  }

  private cancel(): Next {
    this.loop.box.takeBack();
    withdrawOwnAnswer(this.draft);
    this.loop.notify('cancelled');
    return { to: 'listen' };
  }

  private watchForEdits(): void {
    const check = () => (this.loop.box.edited() ? this.finish({ to: 'hold' }) : this.watchForEdits());
    this.step.onEnd(this.loop.deps.clock.after(editCheckMs, check));
  }

  private arm(): void {
    if (this.armed) return;
    this.armed = true;
    const { clock } = this.loop.deps;
    // The next step takes the line away.
    this.stopCount = startCountdown(
      clock,
      (sendIn) => this.loop.show({ sendIn }),
      () => this.onZero(),
    );
  }

  private onZero(): void {
    if (!this.loop.isUserSpeaking && !this.isUnclear) {
      this.send();
      return;
    }
    this.sendWhenHeard = true;
    // The words still go, as soon as the user is silent.
    this.loop.show({ sendIn: 1 });
  }

  private send(): void {
    this.finish({ to: 'send', draft: this.draft });
  }
}

/** Gives the user three seconds to add to the words in the box, take them back, or touch the screen. */
export async function countDown(
  loop: LoopContext,
  step: Step,
  { words, offered, earlier }: { words: string; offered: Offered; earlier?: Draft },
): Promise<Next> {
  if (earlier) loop.box.add(words);
  const draft = draftOf(loop, earlier ? `${earlier.words} ${words}` : words, offered);
  if (earlier && !draft.own) withdrawOwnAnswer(earlier);
  loop.box.isChoice = draft.choice !== null;
  if (loop.holdRequested) return { to: 'hold' };
  loop.show({ phase: 'countdown', sendIn: autoSendSeconds, picking: draft.choice?.names ?? '' });
  return new Promise((finish, fail) => void new CountdownRun(loop, step, draft, finish).run().catch(fail));
}

/** Gives the words to the open question's form. Returns the question that took them. */
function answerQuestion({ question }: LoopContext, { words, choice, own }: Draft): AnsweredPart | undefined {
  if (choice?.kind === 'options' && choice.key === question?.key) {
    return pickAnswer(choice.key, choice.part, choice.selected) ? choice : undefined;
  }
  return own && own.key === question?.key && setOwnAnswer(own.key, own.part, words.trim(), true) ? own : undefined;
}

/**
 * Sends the words as the answer or the quick reply that they stand for, and where that has gone, as a message. After a
 * message or a quick reply the loop stands still until the view reports it as sent.
 */
export async function sendDraft(loop: LoopContext, step: Step, draft: Draft): Promise<Next | undefined> {
  if (loop.box.edited()) return { to: 'hold' };
  loop.answering = '';
  loop.show({ phase: 'countdown' });
  const answered = answerQuestion(loop, draft);
  if (answered) {
    loop.box.takeBack();
    return { to: 'wait', turn: 'running', answered };
  }
  const { choice } = draft;
  if (choice?.kind === 'chip' && !loop.question && loop.chips.includes(choice.chip)) {
    loop.box.takeBack();
    loop.inputs.chips?.send(choice.chip);
    return undefined;
  }
  loop.box.send();
  while (!loop.box.isBlank) await step.until(waitOn(loop.deps.clock, sendPollMs));
  loop.box.end();
  return undefined;
}
