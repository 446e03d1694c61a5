import type { Id } from '~/lib/data/fields';
import { nextQuestionPart } from '~/speech/answers/spokenAnswers';
import {
  type LoopContext,
  type SpeechLook,
  settleMs,
  speechPollMs,
  speechWaitMs,
} from '~/speech/handsFree/LoopContext';
import type { Step } from '~/speech/steps';
import type { AnsweredPart, Next, TurnAtStart } from './next';

/** A turn that was never seen running counts as done after this: its answer came at once. */
const unseenTurnMs = 6_000;

/** How long speech may take to begin. The phone's engine fetches the reply's sound first. */
const speechStartMs = ({ onPhone }: SpeechLook) => (onPhone ? 15_000 : 8_000);

/** What a wait sees of the conversation. */
interface Scene {
  now: number;
  /** Empty when no question is open. */
  questionKey: Id;
  newestReply: string;
  isRunning: boolean;
  working: boolean;
  speechBusy: boolean;
  speechThinking: boolean;
  speechOff: boolean;
}

/** The speech that belongs to a reply or a question. */
class Reading {
  heard = false;
  private quietSince?: number;

  note(speaking: boolean, now: number): void {
    this.heard ||= speaking;
    this.quietSince = speaking ? undefined : (this.quietSince ?? now);
  }

  /** Whether it was heard and is over; or, never heard, whether it is not coming for a text that is there `since`. */
  isOver(since: number, scene: Scene, look: SpeechLook): boolean {
    if (this.heard) return this.hasSettled(scene, look);
    return scene.speechOff || scene.now - since > speechStartMs(look);
  }

  hasSettled({ now }: Scene, look: SpeechLook): boolean {
    return this.quietSince !== undefined && now - this.quietSince >= settleMs(look);
  }
}

/** Decides, from one look after another, when the agent's reply or question has been read and the user may speak. */
class ReplyWait {
  phase: 'idle' | 'waiting' | 'speaking';
  /** Whether the last look counted as speech. */
  speaking = false;
  private sawRunning: boolean;
  private doneAt?: number;
  private heardThinking = false;
  private idleWasQuiet = false;
  private busySilentSince?: number;
  private readonly reply = new Reading();
  private newestReply: string;
  private question?: { key: Id; askedAt: number; reading: Reading };

  constructor(
    turn: TurnAtStart,
    private start: Scene,
  ) {
    this.phase = turn === 'idle' ? 'idle' : 'waiting';
    this.sawRunning = turn === 'running';
    this.newestReply = start.newestReply;
    if (turn === 'done') this.doneAt = start.now;
  }

  /** Follows the turn. It is told of every change, since a short turn may fall between two looks. */
  noteTurn({ isRunning, now }: Scene): void {
    if (this.phase === 'idle') return;
    if (isRunning) {
      this.sawRunning = true;
      this.doneAt = undefined;
    } else if (this.sawRunning) this.doneAt ??= now;
  }

  /** "interlude": the agent has said what it thinks and works on, so the user may get a word in. */
  decide(scene: Scene, look: SpeechLook): 'wait' | 'listen' | 'interlude' {
    this.speaking = this.countsAsSpeech(scene, look);
    if (this.phase === 'idle') {
      if (!this.wakes(scene)) return 'wait';
      this.phase = 'waiting';
      this.start = scene;
    }
    this.noteTurn(scene);
    if (scene.questionKey) return this.isQuestionRead(scene, look) ? 'listen' : 'wait';
    return this.decideOnReply(scene, look);
  }

  /** A busy player with a silent phone is about to speak, or is stuck: it is not waited for without end. */
  private countsAsSpeech({ now, speechBusy }: Scene, { playing }: SpeechLook): boolean {
    if (playing || !speechBusy) {
      this.busySilentSince = undefined;
      return playing;
    }
    this.busySilentSince ??= now;
    return now - this.busySilentSince < speechWaitMs;
  }

  private wakes({ questionKey, newestReply, isRunning, working }: Scene): boolean {
    this.idleWasQuiet ||= !this.speaking;
    if (questionKey) return questionKey !== this.start.questionKey;
    return (isRunning && working) || newestReply !== this.start.newestReply || (this.speaking && this.idleWasQuiet);
  }

  private isQuestionRead(scene: Scene, look: SpeechLook): boolean {
    const { questionKey: key, now } = scene;
    if (this.question?.key !== key) this.question = { key, askedAt: now, reading: new Reading() };
    const { askedAt, reading } = this.question;
    reading.note(this.speaking, now);
    if (!this.speaking) return scene.speechOff || reading.isOver(askedAt, scene, look);
    this.phase = 'speaking';
    return false;
  }

  private decideOnReply(scene: Scene, look: SpeechLook): 'wait' | 'listen' | 'interlude' {
    const { now, isRunning, speechThinking } = scene;
    if (!this.sawRunning && (this.reply.heard || now - this.start.now >= unseenTurnMs)) this.doneAt ??= now;
    // What was heard before were notes, or the reply to an earlier message.
    if (scene.newestReply !== this.newestReply) this.reply.heard = false;
    this.newestReply = scene.newestReply;
    this.reply.note(this.speaking, now);
    if (this.speaking) {
      this.heardThinking ||= speechThinking;
      if (this.doneAt !== undefined || speechThinking) this.phase = 'speaking';
      return 'wait';
    }
    if (this.heardThinking && isRunning && this.reply.hasSettled(scene, look)) return 'interlude';
    return this.doneAt !== undefined && this.reply.isOver(this.doneAt, scene, look) ? 'listen' : 'wait';
  }
}

function sceneOf({ deps, inputs, question }: LoopContext): Scene {
  const newestReply = inputs.replies()[0] ?? '';
  return { ...inputs, now: deps.clock.now(), questionKey: question?.key ?? '', newestReply };
}

/** Waits until no other chat is read aloud: the microphone would hear it. */
async function awaitOtherVoices(loop: LoopContext, step: Step): Promise<void> {
  const { clock, readAloudSince, settleSpeech } = loop.deps;
  const end = clock.now() + speechWaitMs;
  while (!loop.inputs.speechBusy && readAloudSince(clock.now()).length && clock.now() < end) {
    loop.show({ phase: 'speaking' });
    await step.until(settleSpeech(speechPollMs));
  }
}

/** Whoever has heard another chat last is told to whom they speak. */
async function sayWhoListens(loop: LoopContext, step: Step): Promise<void> {
  const { session, title } = loop.inputs;
  const heard = loop.deps.lastHeard()?.session;
  if (title && heard && heard !== session) await step.until(loop.say(title));
}

/** Keeps the microphone closed until the agent has answered and its answer has been read aloud. */
export async function waitForReply(
  loop: LoopContext,
  step: Step,
  { turn, answered }: { turn: TurnAtStart; answered?: AnsweredPart },
): Promise<Next> {
  const openPart = () => (answered && loop.question?.key === answered.key ? nextQuestionPart(answered.key) : -1);
  const wait = new ReplyWait(turn, sceneOf(loop));
  step.onEnd(loop.onInputs(() => wait.noteTurn(sceneOf(loop))));
  while (true) {
    loop.show({ phase: wait.phase });
    // The pause comes first, so that a question that was just answered has time to go.
    await step.until(loop.deps.settleSpeech(speechPollMs));
    const look = await step.until(loop.lookAtSpeech());
    const decision = wait.decide(sceneOf(loop), look);
    if (wait.speaking) loop.noteSpeech();
    if (openPart() >= 0 && !wait.speaking) {
      // It asks the same again, because the answer did not arrive.
      if (openPart() === answered?.part) {
        loop.notify('notSent');
        loop.deps.listener.playCue('end');
      }
      return { to: 'listen' };
    }
    if (decision === 'wait') continue;
    await awaitOtherVoices(loop, step);
    await sayWhoListens(loop, step);
    return { to: 'listen', interlude: decision === 'interlude' };
  }
}

/** The first step: listens at once, unless the agent is still working or being read aloud. */
export async function begin(loop: LoopContext, step: Step): Promise<Next> {
  if (loop.isReplyComing) return { to: 'wait', turn: 'running' };
  const { onPhone, playing } = await step.until(loop.lookAtSpeech());
  if (!(onPhone && playing) && !loop.inputs.speechBusy) {
    await awaitOtherVoices(loop, step);
    return { to: 'listen' };
  }
  return { to: 'wait', turn: loop.question ? 'running' : 'done' };
}
