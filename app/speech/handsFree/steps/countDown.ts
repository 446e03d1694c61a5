import { pickAnswer, setOwnAnswer } from '~/speech/answers/spokenAnswers';
import { autoSendSeconds, Countdown } from '~/speech/dictation/controller/Countdown';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { choiceOf, type Offered } from '~/speech/heard/offered';
import type { Step } from '~/speech/steps/Step';
import { type Hearing, hearOnce } from './hearOnce';
import type { Draft, Next } from './next';

/** The count begins when the microphone is open, so that the user can be heard all through it, or else after this. */
const armWithinMs = 3_000;
const editCheckMs = 250;
const mostExtraHearings = 2;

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
  private readonly count: Countdown;
  private armed = false;
  private userSpeaking = false;
  private sendWhenHeard = false;

  constructor(
    private readonly loop: LoopContext,
    private readonly step: Step,
    private readonly draft: Draft,
    private readonly finish: (next: Next) => void,
  ) {
    this.count = new Countdown(
      loop.deps.clock,
      (sendIn) => loop.show({ sendIn }),
      () => this.onZero(),
    );
  }

  async run(): Promise<void> {
    const { loop, step } = this;
    step.onEnd(() => this.count.stop());
    step.onEnd(loop.deps.clock.after(armWithinMs, () => this.arm()));
    step.onEnd(loop.deps.onPress(() => this.finish({ to: 'hold' })));
    this.watchForEdits();

    for (let extra = 0; extra <= mostExtraHearings; extra++) {
      const hearing = await this.hear();
      const { heard, words, error } = hearing;
      if (heard?.kind === 'command') return this.finish(this.obey(heard.command));
      if (heard?.kind === 'choice' || heard?.kind === 'text') {
        return this.finish({ to: 'countdown', words, offered: this.draft.offered, earlier: this.draft });
      }
      // Nobody could say "cancel" to a microphone that never opened, so nothing is sent by itself.
      if (error && !this.armed) return this.finish({ to: 'hold' });
      this.arm();
      if (heard) this.userSpeaking = false;
      const isDone = heard ? this.sendWhenHeard : !hearing.speechHeard || error === 'cancelled';
      if (isDone) break;
    }
    this.userSpeaking = false;
    if (this.sendWhenHeard) this.send();
  }

  private async hear(): Promise<Hearing> {
    const hearing = await hearOnce(this.loop, this.step, {
      at: 'countdown',
      chime: false,
      offered: this.draft.offered,
      onReady: () => this.arm(),
      onSpeech: () => {
        this.userSpeaking = true;
      },
    });
    if (hearing.heard?.kind === 'echo') {
      this.loop.notify('echo');
      this.loop.deps.listener.playCue('end');
    }
    return hearing;
  }

  private obey(command: string): Next {
    if (command !== 'cancel') return { to: 'end', notice: 'endedStop' };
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
    this.count.start();
  }

  private onZero(): void {
    if (!this.userSpeaking) {
      this.send();
      return;
    }
    this.sendWhenHeard = true;
    // The words still go, as soon as the user is silent.
    this.loop.show({ sendIn: 1 });
  }

  private send(): void {
    this.finish(this.loop.box.edited() ? { to: 'hold' } : { to: 'send', draft: this.draft });
  }
}

/** Puts words in the box and gives the user three seconds to add to them, take them back, or touch the screen. */
export async function countDown(
  loop: LoopContext,
  step: Step,
  { words, offered, earlier }: { words: string; offered: Offered; earlier?: Draft },
): Promise<Next> {
  loop.box.put(words);
  const draft = draftOf(loop, earlier ? `${earlier.words} ${words}` : words, offered);
  if (earlier && !draft.own) withdrawOwnAnswer(earlier);
  if (loop.holdRequested) return { to: 'hold' };
  loop.show({ phase: 'countdown', sendIn: autoSendSeconds, picking: draft.choice?.names ?? '' });
  return new Promise((finish, fail) => void new CountdownRun(loop, step, draft, finish).run().catch(fail));
}

/** Gives the words to the open question's form. False when the form does not take them. */
function answerQuestion({ box, question }: LoopContext, { words, choice, own }: Draft): boolean {
  const isChosen =
    choice?.kind === 'options' && choice.key === question?.key && pickAnswer(choice.key, choice.part, choice.selected);
  const isOwn = own !== undefined && own.key === question?.key && setOwnAnswer(own.key, own.part, words.trim(), true);
  if (isChosen || isOwn) box.takeBack();
  return isChosen || isOwn;
}

/**
 * Sends the words as the answer or the quick reply that they stand for, and where that has gone, as a message. After a
 * message or a quick reply the loop stands still until the view reports it as sent.
 */
export function sendDraft(loop: LoopContext, draft?: Draft): Next | undefined {
  loop.answering = '';
  loop.show({ phase: 'countdown' });
  const answered = loop.question?.key;
  if (draft && answerQuestion(loop, draft)) return { to: 'wait', turn: 'running', answered };
  const choice = draft?.choice;
  if (choice?.kind === 'chip' && !loop.question && loop.chips.includes(choice.chip)) {
    loop.box.takeBack();
    loop.inputs.chips?.send(choice.chip);
  } else loop.box.sendNow();
  return undefined;
}
