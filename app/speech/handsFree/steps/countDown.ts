import { nextQuestionPart, pickAnswer, setOwnAnswer } from '~/speech/answers/spokenAnswers';
import { autoSendSeconds, Countdown } from '~/speech/dictation/controller/Countdown';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { pickFromWords } from './answerPick';
import { type Hearing, hearOnce } from './hearOnce';
import type { Draft, Next, Step } from './Step';

/** The count begins when the microphone is open, so that the user can be heard all through it, or else after this. */
const armWithinMs = 3_000;
const editCheckMs = 250;
const mostExtraHearings = 2;

function withdrawOwnAnswer({ own }: Draft): void {
  if (own) setOwnAnswer(own.key, own.part, '', false);
}

/** Words that pick no option of an open question show on its form as the user's own answer. */
function draftOf(loop: LoopContext, words: string): Draft {
  const pick = pickFromWords(loop, words);
  if (pick || !loop.question) return { words, pick };
  const { key } = loop.question;
  const part = nextQuestionPart(key);
  return part >= 0 && setOwnAnswer(key, part, words, false) ? { words, pick, own: { key, part } } : { words, pick };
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
      if (hearing.words) return this.finish(this.afterWords(hearing));
      // Nobody could say "cancel" to a microphone that never opened, so nothing is sent by itself.
      if (hearing.error && !this.armed) return this.finish({ to: 'hold' });
      this.arm();
      if (!hearing.speechHeard || hearing.error === 'cancelled') break;
    }
    this.userSpeaking = false;
    if (this.sendWhenHeard) this.send();
  }

  private async hear(): Promise<Hearing> {
    const hearing = await hearOnce(this.loop, this.step, {
      at: 'countdown',
      chime: false,
      onReady: () => this.arm(),
      onSpeech: () => {
        this.userSpeaking = true;
      },
    });
    if (hearing.echo) {
      this.loop.notify('echo');
      this.loop.deps.listener.playCue('end');
    }
    return hearing;
  }

  private afterWords({ words, command }: Hearing): Next {
    if (!command) return { to: 'countdown', words, earlier: this.draft };
    if (command === 'stop') return { to: 'end', notice: 'endedStop' };
    this.loop.box.take();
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
    if (this.userSpeaking) this.sendWhenHeard = true;
    else this.send();
  }

  private send(): void {
    this.finish(this.loop.box.edited() ? { to: 'hold' } : { to: 'send', draft: this.draft });
  }
}

/** Puts words in the box and gives the user three seconds to add to them, take them back, or touch the screen. */
export async function countDown(loop: LoopContext, step: Step, words: string, earlier?: Draft): Promise<Next> {
  loop.box.put(words);
  const draft = draftOf(loop, earlier ? `${earlier.words} ${words}` : words);
  if (earlier && !draft.own) withdrawOwnAnswer(earlier);
  if (loop.holdRequested) return { to: 'hold' };
  loop.show({ phase: 'countdown', sendIn: autoSendSeconds, picking: draft.pick?.names ?? '' });
  return new Promise((finish, fail) => void new CountdownRun(loop, step, draft, finish).run().catch(fail));
}

/** Gives the box's words to the open question's form. False when the form does not take them. */
function answerQuestion({ box, question }: LoopContext, { pick, own }: Draft): boolean {
  if (pick?.kind === 'options' && pick.key === question?.key && pickAnswer(pick.key, pick.part, pick.selected)) {
    box.take();
    return true;
  }
  if (!own || own.key !== question?.key) return false;
  const text = box.take();
  if (text.trim() && setOwnAnswer(own.key, own.part, text.trim(), true)) return true;
  box.put(text);
  return false;
}

/**
 * Sends the box as the answer or the quick reply that it stands for, and where that has gone, as a message. After a
 * message or a quick reply the loop stands still until the view reports it as sent.
 */
export function sendDraft(loop: LoopContext, draft?: Draft): Next | undefined {
  loop.answering = '';
  loop.show({ phase: 'countdown' });
  if (draft && answerQuestion(loop, draft)) return { to: 'wait', turn: 'running' };
  const pick = draft?.pick;
  if (pick?.kind === 'chip' && !loop.question && loop.chips.includes(pick.chip)) {
    loop.box.take();
    loop.inputs.chips?.send(pick.chip);
  } else loop.box.sendNow();
  return undefined;
}
