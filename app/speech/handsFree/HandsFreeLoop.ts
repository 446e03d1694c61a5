import { errorText } from '~/core/net/apiError';
import type { ReadableStore } from '~/lib/store';
import type { HandsFreeDeps, HandsFreeInputs } from './deps';
import { LoopContext } from './LoopContext';
import { awaitsReply, betweenSteps, type HandsFreeNotice, type HandsFreeState, takesWords } from './state';
import { checkHeard } from './steps/checkHeard';
import { confirmByVoice } from './steps/confirmByVoice';
import { countDown, sendDraft } from './steps/countDown';
import { listenTurn } from './steps/listenTurn';
import { type Next, Step } from './steps/Step';
import { begin, waitForReply } from './steps/waitForReply';

/**
 * A conversation without a touch: listen, check, count down, send, wait until the reply has been read, and listen again.
 * One step runs at a time and returns the next; whatever changes course ends that step and starts another.
 */
export class HandsFreeLoop {
  readonly state: ReadableStore<HandsFreeState>;
  private readonly context: LoopContext;
  private step = new Step();
  private interrupting = false;

  constructor(deps: HandsFreeDeps, inputs: HandsFreeInputs) {
    this.context = new LoopContext(deps, inputs);
    this.state = this.context.state;
  }

  /** Takes the conversation's latest values. */
  setInputs(inputs: HandsFreeInputs): void {
    const { context } = this;
    context.setInputs(inputs);
    const { phase } = this.state.get();
    if (!context.answering || context.answering === context.question?.key || !takesWords(phase)) return;
    // The question was answered elsewhere, so what was said to it must not be sent.
    context.answering = '';
    if (phase === 'countdown' && !context.box.edited()) context.box.take();
    this.go({ to: 'wait', turn: 'running' });
    context.box.preview('');
  }

  start = (): void => {
    if (this.state.get().on) return;
    this.context.notify('');
    this.context.show({ on: true, error: '' });
    this.context.inputs.onChange?.(true);
    this.go({ to: 'begin' });
  };

  stop = (): void => this.go({ to: 'end', notice: 'endedTap' });

  /** A long press on the mic key. */
  toggle = (): void => (this.state.get().on ? this.stop() : this.start());

  /** A tap on the mic key while the loop is on. */
  tap = (): void => {
    const { phase } = this.state.get();
    if (phase === 'speaking') this.interrupt();
    else if (phase === 'waiting' || phase === 'idle') this.listenNow();
    else this.stop();
  };

  /** The user wants to edit the words: they stay in the box, and are not sent by themselves. */
  hold = (): void => {
    const { phase } = this.state.get();
    if (phase === 'countdown') this.go({ to: 'hold' });
    else if (phase === 'listening') this.context.holdRequested = true;
  };

  /** Silences the reply and listens. Where there is no reply to silence, it ends the loop. */
  interrupt = (): void => {
    if (this.interrupting) return;
    const { onInterrupt } = this.context.inputs;
    if (onInterrupt && awaitsReply(this.state.get().phase)) this.go({ to: 'interrupt', silence: onInterrupt });
    else this.stop();
  };

  /** Listens without waiting for the reply. */
  listenNow = (): void => {
    const { phase } = this.state.get();
    if (phase !== 'waiting' && phase !== 'idle') return;
    this.context.notify('');
    this.go({ to: 'listen', afterSpeech: true });
  };

  /** The view has sent a message, whoever asked it to. */
  sent = (): void => {
    this.context.answering = '';
    this.context.holdRequested = false;
    this.go({ to: 'wait', turn: 'unknown' });
  };

  /** Turns the loop off without a sound or a notice, because its conversation goes away. */
  close(): void {
    if (this.state.get().on) this.turnOff();
  }

  private go(next: Next): void {
    if (!this.state.get().on) return;
    if (next.to === 'end') {
      this.end(next.notice, next.error);
      return;
    }
    this.step.end();
    const step = new Step();
    this.step = step;
    this.interrupting = next.to === 'interrupt';
    this.context.show(betweenSteps);
    this.run(next, step).then(
      (after) => after && !step.over && this.go(after),
      (error) => !step.over && this.end('', errorText(error)),
    );
  }

  private async run(next: Exclude<Next, { to: 'end' }>, step: Step): Promise<Next | undefined> {
    const { context } = this;
    switch (next.to) {
      case 'begin':
        return begin(context, step);
      case 'listen':
        return listenTurn(context, step, next);
      case 'check':
        return checkHeard(context, step, next);
      case 'confirm':
        return confirmByVoice(context, step, next);
      case 'countdown':
        return countDown(context, step, next.words, next.earlier);
      case 'hold':
        context.holdRequested = false;
        context.show({ phase: 'countdown' });
        return undefined;
      case 'send':
        return sendDraft(context, next.draft);
      case 'wait':
        return waitForReply(context, step, next.turn);
      case 'interrupt':
        context.notify('');
        try {
          await next.silence();
          return { to: 'listen', afterSpeech: true };
        } catch {
          return { to: 'end', notice: 'interruptFailed' };
        }
    }
  }

  private end(notice: HandsFreeNotice | '', error = ''): void {
    this.turnOff();
    this.context.notify(notice);
    this.context.show({ error });
    this.context.deps.listener.playCue('end');
  }

  private turnOff(): void {
    const { context } = this;
    context.show({ ...betweenSteps, on: false, phase: 'off' });
    this.step.end();
    this.interrupting = false;
    context.answering = '';
    context.holdRequested = false;
    context.box.preview('');
    context.inputs.onChange?.(false);
  }
}
