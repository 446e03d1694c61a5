import { isNotWritten } from '~/core/native/speech/listen';
import { waitOn } from '~/lib/time';
import { setOwnAnswer } from '~/speech/answers/spokenAnswers';
import {
  joinDictated,
  type MessageStage,
  parseVoiceCommand,
  type VoiceCommand,
} from '~/speech/dictation/spokenEditing';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { answerWith, choiceOf, nothingOffered, offeredNow } from '~/speech/heard/offered';
import { answersPermission } from '~/speech/heard/readHeard';
import type { LoopCommand } from '~/speech/heard/spokenCommands';
import { autoSendSeconds, type Step, startCountdown } from '~/speech/steps';
import { askToRepeat, explain, type Hearing, hearOnce } from './hearOnce';
import { restAfterSilence } from './listenTurn';
import type { AnsweredPart, HeardDraft, Message, Next } from './next';

/** The count begins when the microphone is open, so that the user can be heard all through it, or else after this. */
const armWithinMs = 3_000;
const editCheckMs = 250;
const mostExtraHearings = 2;
const sendPollMs = 250;

function withdrawOwnAnswer({ own }: HeardDraft): void {
  if (own) setOwnAnswer(own.key, own.part, '', false);
}

/** Words that choose no option of the question that they were said to show on its form as the user's own answer. */
export function draftOf(loop: LoopContext, message: Message): HeardDraft {
  const { words, offered } = message;
  const draft = { ...message, choice: choiceOf(words, offered, loop.deps.language()) };
  const { question } = offered;
  if (draft.choice || !question || question.key !== loop.question?.key) return draft;
  const { key, part } = question;
  return setOwnAnswer(key, part, words, false) ? { ...draft, own: { key, part } } : draft;
}

/**
 * A message that leaves after a count from three to zero, with the microphone open for more words and for commands. The count
 * stops while somebody speaks.
 */
class CountdownRun {
  private stopCount?: () => void;
  /** The microphone was open, or had the time to. */
  private armed = false;
  /** Before the count has begun, no words are an answer to it. */
  private stage: MessageStage;
  /** What has held the message, such as "No." If more words follow, it may belong to them. */
  private objection = '';
  private wasRead: boolean;

  constructor(
    private readonly loop: LoopContext,
    private readonly step: Step,
    private readonly draft: HeardDraft,
    private readonly finish: (next: Next) => void,
  ) {
    this.stage = draft.sends === 'whenTold' ? 'unsent' : 'begun';
    this.wasRead = loop.inputs.speechBusy;
  }

  private get isHeldBack(): boolean {
    return this.stage === 'unsent' || this.stage === 'held';
  }

  async run(): Promise<void> {
    const { loop, step } = this;
    step.onEnd(() => this.stopCount?.());
    step.onEnd(loop.deps.clock.after(armWithinMs, () => this.count()));
    step.onEnd(loop.deps.onPress(() => this.finish({ to: 'hold' })));
    step.onEnd(loop.onInputs(() => this.followOffers()));
    this.watchForEdits();

    for (let extra = 0; extra <= mostExtraHearings; extra++) {
      const hearing = await hearOnce(loop, step, {
        at: 'countdown',
        chime: this.isHeldBack && !loop.isAway,
        // What is added belongs to the message, whatever is asked by now.
        chooseFrom: ({ permission }) => ({ ...nothingOffered, permission }),
        onReady: () => this.count(),
        onSpeech: () => this.pause(),
        onNothing: () => this.count(),
      });
      const { heard, error, speechHeard } = hearing;
      const next = this.answerTo(hearing);
      if (next) return this.finish(next);
      // Nobody could say "cancel" to a microphone that never opened, so nothing is sent by itself.
      if (error && !this.armed) {
        loop.sayUnsent();
        return this.finish({ to: 'hold' });
      }
      if (isNotWritten(error)) {
        this.holdBack();
        askToRepeat(loop);
      } else if (!heard && speechHeard && error !== 'cancelled') {
        loop.notify('unclear');
        if (extra === mostExtraHearings) this.holdBack();
      } else if (!heard && !this.isHeldBack) break;
    }
    if (this.isHeldBack) this.finish(restAfterSilence(loop));
    else this.count();
  }

  private answerTo({ heard, words, doubt }: Hearing): Next | null {
    switch (heard?.kind) {
      case 'command':
        return this.obey(heard.command, doubt);
      case 'text': {
        const command = parseVoiceCommand(words, this.loop.deps.language(), this.stage);
        const isUnclear = doubt === 'cut' || doubt === 'maybeEcho';
        if (isUnclear || (doubt && command.kind === 'text')) return this.goOn(words, 'whenTold', doubt);
        if (command.kind === 'text') return this.goOn(command.text, command.send ? 'now' : undefined);
        this.loop.box.preview('');
        if (command.kind === 'wait') this.objection = joinDictated(this.objection, words);
        return this.obey(command.kind, doubt);
      }
      case 'echo':
      case 'permission':
        explain(this.loop, heard.kind);
        return null;
      default:
        return null;
    }
  }

  /** Null where the count or the message goes on. */
  private obey(command: LoopCommand | Exclude<VoiceCommand['kind'], 'text'>, doubt: Hearing['doubt']): Next | null {
    const { draft } = this;
    // "Never mind" to somebody else must not delete anything.
    const isUnsure = doubt === 'away' && (command === 'cancel' || command === 'clear' || command === 'undo');
    switch (isUnsure ? 'wait' : command) {
      case 'stop':
      case 'leave':
        return { to: 'end', notice: 'endedStop' };
      case 'cancel':
      case 'clear':
        return this.cancel();
      case 'undo':
        return draft.earlier ? this.restore(draft.earlier) : this.cancel();
      case 'send':
        return { to: 'send', draft };
      case 'wait':
        this.holdBack();
        if (doubt) explain(this.loop, doubt);
        return null;
    }
  }

  private goOn(said: string, sends: Message['sends'], doubt?: Hearing['doubt']): Next {
    const { loop, draft } = this;
    const words = joinDictated(this.objection, said);
    loop.box.add(words);
    if (doubt) explain(loop, doubt);
    return { to: 'countdown', words: joinDictated(draft.words, words), offered: draft.offered, earlier: draft, sends };
  }

  private restore({ words, offered, choice, earlier }: HeardDraft): Next {
    withdrawOwnAnswer(this.draft);
    this.loop.box.restate(choice?.text ?? words);
    return { to: 'countdown', words, offered, earlier };
  }

  private cancel(): Next {
    const { loop, draft } = this;
    loop.box.takeBack();
    withdrawOwnAnswer(draft);
    loop.notify('cancelled');
    return loop.question?.key === draft.offered.question?.key ? { to: 'listen' } : { to: 'wait', turn: 'running' };
  }

  private get isChipGone(): boolean {
    const { loop, draft } = this;
    return draft.choice?.kind === 'chip' && (loop.question !== undefined || !loop.chips.includes(draft.choice.text));
  }

  private followOffers(): void {
    const { loop, draft, wasRead } = this;
    const { asks, speechBusy } = loop.inputs;
    const offered = offeredNow(asks, []);
    this.wasRead = speechBusy;
    if (this.isChipGone) this.finish(this.cancel());
    // The agent would take what was said before for the answer to its permission.
    else if (answersPermission(draft.words, offered)) {
      loop.box.takeBack();
      explain(loop, 'permission');
      this.finish({ to: 'listen' });
    } else if (offered.permission && !this.isHeldBack) {
      this.holdBack();
      explain(loop, 'permission');
    }
    // What is said after a reply answers that, and doesn't belong to the words that wait.
    else if (this.isHeldBack && speechBusy && !wasRead && !loop.isUserSpeaking) {
      this.finish({ to: 'wait', turn: 'running' });
    }
  }

  private watchForEdits(): void {
    const check = () => (this.loop.box.edited() ? this.finish({ to: 'hold' }) : this.watchForEdits());
    this.step.onEnd(this.loop.deps.clock.after(editCheckMs, check));
  }

  private count(): void {
    this.armed = true;
    const { loop, draft } = this;
    if (this.isHeldBack || this.stopCount || loop.isUserSpeaking) return;
    this.stage = 'counting';
    // The next step takes the line away.
    this.stopCount = startCountdown(
      loop.deps.clock,
      (sendIn) => loop.show({ sendIn }),
      () => this.finish({ to: 'send', draft }),
    );
  }

  private pause(): void {
    this.stopCount?.();
    this.stopCount = undefined;
    this.loop.show({ sendIn: 0 });
  }

  private holdBack(): void {
    this.stage = this.objection ? 'held' : 'unsent';
    this.pause();
  }
}

/** Gives the user three seconds to add to the words in the box, take them back, or touch the screen. */
export async function countDown(loop: LoopContext, step: Step, message: Message): Promise<Next> {
  const { earlier, sends } = message;
  const draft = draftOf(loop, message);
  if (earlier && !draft.own) withdrawOwnAnswer(earlier);
  loop.box.isChoice = draft.choice !== null;
  if (loop.holdRequested) return { to: 'hold' };
  if (sends === 'now') return { to: 'send', draft };
  loop.show({
    phase: 'countdown',
    sendIn: sends ? 0 : autoSendSeconds,
    picking: draft.choice?.names ?? '',
    isAnswer: draft.own !== undefined || draft.choice?.kind === 'options',
  });
  return new Promise((finish, fail) => void new CountdownRun(loop, step, draft, finish).run().catch(fail));
}

/** Gives the words to the open question's form. Returns the question that took them. */
function answerQuestion({ question, deps }: LoopContext, { words, offered }: HeardDraft): AnsweredPart | undefined {
  const asked = offered.question;
  return asked && asked.key === question?.key && answerWith(words, offered, deps.language()) ? asked : undefined;
}

/**
 * Sends the words as the answer or the quick reply that they stand for, and where that has gone, as a message. After a
 * message or a quick reply the loop stands still until the view reports it as sent.
 */
export async function sendDraft(loop: LoopContext, step: Step, draft?: HeardDraft): Promise<Next | undefined> {
  if (draft && loop.box.edited()) return { to: 'hold' };
  loop.answering = '';
  loop.show({ phase: 'countdown' });
  const answered = draft && answerQuestion(loop, draft);
  if (answered) {
    loop.box.takeBack();
    return { to: 'wait', turn: 'running', answered };
  }
  const choice = draft?.choice;
  if (choice?.kind === 'chip' && !loop.question && loop.chips.includes(choice.text)) {
    loop.box.takeBack();
    loop.inputs.chips?.send(choice.text);
    return undefined;
  }
  // "What is on this photo?" means nothing without it.
  if (loop.inputs.isFileLost && draft && draft.sends !== 'whenTold') {
    loop.notify('fileLost');
    return { to: 'countdown', ...draft, sends: 'whenTold' };
  }
  loop.box.send();
  while (!loop.box.isBlank) await step.until(waitOn(loop.deps.clock, sendPollMs));
  loop.box.end();
  // It gets no reply yet, and the user may have more to say.
  return loop.inputs.draft.waitsForFiles() ? { to: 'listen' } : undefined;
}
