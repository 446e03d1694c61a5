import { errorText } from '~/core/model/apiError';
import { translate } from '~/i18n/runtime';
import type { ReadableStore } from '~/lib/store';
import { waitOn } from '~/lib/time';
import { isLoopCommand } from '~/speech/heard/spokenCommands';
import { type Step, Steps, tapMs } from '~/speech/steps';
import type { HandsFreeDeps, HandsFreeInputs } from './LoopContext';
import { LoopContext } from './LoopContext';
import {
  awaitsReply,
  betweenSteps,
  type HandsFreeNotice,
  type HandsFreeState,
  isUnsentNotice,
  notices,
  takesWords,
} from './state';
import { checkHeard, confirmByVoice } from './steps/checkHeard';
import { countDown, sendDraft } from './steps/countDown';
import { listenTurn } from './steps/listenTurn';
import type { Next } from './steps/next';
import { begin, waitForReply } from './steps/waitForReply';

const hears: Next['to'][] = ['listen', 'check', 'countdown'];
/** The steps in which spoken words are about to be sent. */
const beforeSend: Next['to'][] = ['check', 'confirm', 'countdown'];

/**
 * A conversation without a touch: listen, check, count down, send, wait until the reply has been read, and listen again.
 * One step runs at a time and returns the next; whatever changes course ends that step and starts another.
 */
export class HandsFreeLoop {
  readonly state: ReadableStore<HandsFreeState>;
  private readonly context: LoopContext;
  private readonly steps: Steps<Next>;
  private step?: Next['to'];
  /** When the user pressed the key that opened the microphone, in ms. */
  private pressedAt?: number;

  constructor(deps: HandsFreeDeps, inputs: HandsFreeInputs) {
    this.context = new LoopContext(deps, inputs);
    this.state = this.context.state;
    this.steps = new Steps(
      (next, step) => this.run(next, step),
      (next) => this.go(next),
      (error) => this.end('', errorText(error)),
    );
  }

  /** Takes the conversation's latest values. */
  setInputs(inputs: HandsFreeInputs): void {
    const { context } = this;
    const before = context.question?.key;
    const wasRead = context.inputs.speechBusy;
    context.setInputs(inputs);
    const asked = context.question?.key;
    const { phase, notice } = this.state.get();
    if (inputs.speechBusy && !wasRead) {
      const { pressedAt } = this;
      this.pressedAt = undefined;
      // The press has interrupted it, though the server tells of it only now.
      if (pressedAt !== undefined && inputs.speechHere && context.deps.wasReading(pressedAt)) {
        context.deps.stopReading().catch(() => {});
      }
      // The microphone would hear the reply to another message, which has come late.
      else if (phase === 'listening' && !context.isUserSpeaking) {
        this.go({ to: 'wait', turn: 'running' });
        return;
      }
    }
    if (asked === before || !takesWords(phase)) return;
    // Words under way were not said to the question that has come meanwhile, so they are taken first.
    const isBusy = phase === 'listening' ? context.isUserSpeaking : !isUnsentNotice(notice);
    if (!context.answering && isBusy) return;
    // What was said to a question that was answered elsewhere must not be sent. The user's own words stay in the box.
    context.box.end();
    context.answering = '';
    // Whoever has touched the screen may have answered there.
    if (isBusy && this.step !== 'hold') context.notify('answeredElsewhere');
    else if (isUnsentNotice(notice)) context.notify('');
    this.go({ to: 'wait', turn: 'running' });
  }

  start = (): void => {
    const { context } = this;
    if (this.state.get().on) return;
    // There is one microphone.
    context.inputs.dictation.close((words) => context.box.addLate(words));
    context.inputs.draft.makeRoom();
    context.deps.claimMic(this.stop);
    context.deps.prepareUnsent(context.inputs.server);
    context.notify('');
    context.show({ on: true });
    context.inputs.onChange?.(true);
    this.go({ to: 'begin' });
  };

  stop = (): void => this.go({ to: 'end', notice: 'endedTap' });

  /** A long press on the mic key. */
  toggle = (): void => (this.state.get().on ? this.stop() : this.start());

  /** A tap on the mic key while the loop is on. */
  tap = (): void => {
    const { phase } = this.state.get();
    // The reply is heard before the server says that the agent is done.
    if (phase === 'speaking' || (phase === 'waiting' && this.context.inputs.speechHere)) this.interrupt();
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
    if (this.step === 'interrupt') return;
    const { inputs, deps } = this.context;
    const { onInterrupt, isRunning, speechThinking } = inputs;
    if (!onInterrupt || !awaitsReply(this.state.get().phase)) {
      this.stop();
      return;
    }
    // What the agent does while a reply is read may be for a newer message.
    const silence = isRunning && !speechThinking ? deps.stopReading : onInterrupt;
    this.go({ to: 'interrupt', silence });
  };

  /** Listens without waiting for the reply. */
  listenNow = (): void => {
    const { phase } = this.state.get();
    if (phase !== 'waiting' && phase !== 'idle') return;
    this.context.notify('');
    this.go({ to: 'listen', afterSpeech: true });
    this.pressedAt = this.context.deps.clock.now();
  };

  /** Somebody speaks, or spoken words are about to leave. What becomes of other messages meanwhile ends nothing. */
  private get isTakingMessage(): boolean {
    const { isUserSpeaking, inputs } = this.context;
    return isUserSpeaking || (beforeSend.some((step) => step === this.step) && inputs.draft.hasUnsent());
  }

  /** The view has sent a message, whoever asked it to. */
  sent = (): void => {
    const { context } = this;
    if (this.isTakingMessage) return;
    const { on, notice } = this.state.get();
    if (on && isUnsentNotice(notice)) void context.say(translate('threads.showSent'));
    context.answering = '';
    context.holdRequested = false;
    context.notify('');
    this.go({ to: 'wait', turn: 'unknown' });
    context.box.end();
  };

  /** A message could not be sent, or may not have been. The loop stands still until it is sent again or given up. */
  sendFailed = (notice: 'notSent' | 'maybeSent' = 'notSent'): void => {
    if (!this.state.get().on) return;
    if (this.isTakingMessage) {
      void this.context.say(translate(notices[notice].text));
      return;
    }
    this.go({ to: 'hold' });
    this.context.box.end();
    this.context.notify(notice);
    this.context.deps.listener.playCue('end');
  };

  /** The user has given up a message that could not be sent. */
  sendGivenUp = (): void => {
    if (!isUnsentNotice(this.state.get().notice)) return;
    this.context.notify('');
    this.go({ to: 'listen' });
  };

  /** Turns the loop off without a sound or a notice, because its conversation goes away. */
  close(): void {
    if (this.state.get().on) this.turnOff();
  }

  /** What was said since the last phrase stays in the box, unless it was a command. */
  private closeMic(): void {
    this.pressedAt = undefined;
    const { deps, inputs } = this.context;
    const { draft } = inputs;
    void deps.listener.close().then((words) => words && !isLoopCommand(words) && draft.add(words));
  }

  private go(next: Next): void {
    if (!this.state.get().on) return;
    if (next.to === 'end') {
      this.end(next.notice, next.error);
      return;
    }
    this.step = next.to;
    if (next.to !== 'hold') this.context.show(betweenSteps);
    this.steps.go(next);
  }

  private async run(next: Next, step: Step): Promise<Next | undefined> {
    const { context } = this;
    // From the first word to the sending it stays open.
    if (!hears.includes(next.to)) this.closeMic();
    context.show({ micListening: context.deps.listener.isOpen() });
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
        return countDown(context, step, next);
      case 'hold':
        context.holdRequested = false;
        context.show({ phase: 'countdown' });
        // The press may be on a key below the lines, which has to stay in its place until its click.
        await step.until(waitOn(context.deps.clock, tapMs));
        context.show({ ...betweenSteps, isAnswer: context.state.get().isAnswer, held: true });
        return undefined;
      case 'send':
        return sendDraft(context, step, next.draft);
      case 'wait':
        return waitForReply(context, step, next);
      case 'interrupt':
        context.notify('');
        try {
          await next.silence();
          return { to: 'listen', afterSpeech: true };
        } catch {
          return { to: 'end', notice: 'interruptFailed' };
        }
      case 'end':
        return undefined;
    }
  }

  private end(notice: HandsFreeNotice | '', error = ''): void {
    if (error || notice === 'endedStop') this.context.sayUnsent();
    this.turnOff();
    this.context.notify(notice, error);
    this.context.deps.listener.playCue('end');
  }

  private turnOff(): void {
    const { context } = this;
    this.steps.end();
    this.closeMic();
    context.show({ ...betweenSteps, on: false, phase: 'off' });
    this.step = undefined;
    context.answering = '';
    context.holdRequested = false;
    context.box.end();
    context.inputs.onChange?.(false);
  }
}
