import type { ComposerText } from '~/composer/composerText';
import { inServerTime } from '~/core/net/routing/serverClock';
import { currentLanguage } from '~/i18n/runtime';
import { followByEar } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';
import { answerWith, nothingOffered, type Offered, offeredNow, questionText } from '~/speech/heard/offered';
import { answersPermission, readHeard } from '~/speech/heard/readHeard';
import { type Step, Steps, startCountdown, tapMs } from '~/speech/steps';
import { rememberVetted } from '~/speech/tidy/tidyOffer';
import { DictatedText } from './DictatedText';
import type { DictationDeps, DictationOptions } from './deps';
import { hintFor } from './mic/hearingResults';
import { OpenMic, type Phrase } from './mic/OpenMic';
import { joinDictated, parseVoiceCommand, spokenEdit, type VoiceCommand } from './spokenEditing';
import { spokenPunctuation } from './spokenMarks';
import { UnsentWords, type WordsNow } from './UnsentWords';
import { type DictationCheck, type DictationNext, WordsCheck } from './WordsCheck';

const offerMs = 8_000;

/** What a conversation shows of its dictation. */
export interface DictationState {
  listening: boolean;
  /** The microphone was asked for and doesn't hear yet. */
  opening: boolean;
  /** Seconds until the words send themselves; 0 when they will not. */
  sendIn: number;
  /** The quick reply that the countdown will send in place of the words. */
  sendsChip: string | null;
  /** Seconds until the microphone closes for quiet; 0 while that is not near. */
  closingIn: number;
  check: DictationCheck | null;
  /** The words can be handed to a new chat or another assistant. */
  offer: boolean;
}

/** How a dictation was started. */
interface DictationStart {
  /** Listening goes on after a pause. */
  continuous: boolean;
  /** A launch has started it: the words may be meant for another chat or assistant. */
  launched: boolean;
  /** The user is not looking at the screen. */
  eyesFree: boolean;
}

/**
 * Turns a composer's mic key into dictation. The microphone puts what it hears into the box. What becomes of the words
 * there is one step at a time: they count down, are checked, are offered to other chats, or wait for the user.
 */
export class DictationController {
  readonly state = createStore<DictationState>({
    listening: false,
    opening: false,
    sendIn: 0,
    sendsChip: null,
    closingIn: 0,
    check: null,
    offer: false,
  });
  private readonly deps: DictationDeps;
  private readonly text: DictatedText;
  private readonly check: WordsCheck;
  private readonly unsent: UnsentWords;
  private readonly steps: Steps<DictationNext>;
  private step: DictationNext = { to: 'rest' };
  /** What may send itself: the first words, those that count down once nobody speaks any more, or nothing. */
  private sends?: 'first' | Extract<DictationNext, { to: 'count' }>;
  /** The page was hidden as the present phrase began, so it may be said to somebody else. */
  private isUnseen?: boolean;
  /** The newest microphone, until all of its words have come. */
  private mic?: OpenMic;
  /** Until then, words of earlier ones may still come. */
  private earlierDone?: Promise<void>;
  /** Takes what is written down after the dictation was closed. */
  private keepLate?: (words: string) => void;
  private launched = false;
  /** The id of what the box held as the last dictation began. */
  private boxId?: string;
  /** The user has begun without looking at the screen, and has not touched the page since their last words. */
  private eyesFree = false;
  /** When the key was pressed that has started it, in ms. */
  private pressedAt = 0;
  /** The quick reply that the words pick. */
  private chip: string | null = null;

  constructor(
    private readonly box: ComposerText,
    private options: DictationOptions,
    given: DictationDeps,
  ) {
    const noteHearing: DictationDeps['noteHearing'] = (result) => {
      given.noteHearing(result);
      const hint = hintFor(result);
      if (hint) void this.unsent.tell(hint);
    };
    const deps = { ...given, noteHearing };
    this.deps = deps;
    this.text = new DictatedText(box, deps.caret, (phrases) => this.options.noteUnsent?.(phrases));
    this.unsent = new UnsentWords(deps, {
      options: () => this.options,
      text: this.text,
      isEyesFree: () => this.eyesFree,
    });
    this.steps = new Steps(
      (next, step) => this.run(next, step),
      (next) => {
        this.go(next);
        if (next.to === 'rest') this.endUnsent();
      },
    );
    this.check = new WordsCheck(deps, () => this.options, {
      text: this.text,
      card: () => this.state.get().check,
      show: (check) => {
        this.update({ check });
        if (check.phase === 'shown' || check.phase === 'tidy') void this.unsent.tell('thread.notSent');
      },
      beginEyesFree: () => {
        this.eyesFree = true;
      },
    });
  }

  setOptions(options: DictationOptions): void {
    this.options = options;
    if (this.step.to !== 'count') return;
    // What the user chose has gone meanwhile. Its words wait in the box.
    if (this.chip !== null && this.offeredChip() === null) {
      this.go({ to: 'rest' });
      this.endUnsent();
    }
    // A page that was hidden may learn only now what the user has said yes to.
    else if (answersPermission(this.text.value, this.offered())) {
      this.text.takeBack();
      this.needTap();
    } else if (this.mayGrant) this.needTap();
  }

  /** Follows the box and the page. The returned function ends that, and closes the microphone. */
  attach(): () => void {
    const stopBox = this.box.subscribe(() => this.onBoxChange());
    const stopPresses = this.deps.onPress((onMicKey) => this.onPress(onMicKey));
    const stopPageEnd = this.deps.onPageEnd(() => this.close());
    return () => {
      stopBox();
      stopPresses();
      stopPageEnd();
      this.close();
    };
  }

  /**
   * Closes the microphone because the user leaves, turns to hands-free or puts other words into the box, and sends nothing. All
   * words are kept.
   */
  close(keep?: (words: string) => void): void {
    const { boxId } = this;
    this.unsent.isUntold ||= this.isSending;
    this.boxId = undefined;
    this.keepLate = keep ?? this.keepLate ?? ((words) => this.options.keepWords?.(words, boxId));
    this.text.preview('');
    this.go({ to: 'rest' });
    this.letGo();
    this.unsent.tellUntold();
  }

  /** The mic key's tap. */
  listen = (): void => this.begin({ continuous: true, launched: false, eyesFree: false });

  /** Starts without a tap: the assistant or headset key has opened the screen. */
  listenOnLaunch = (eyesFree: boolean, pressedAt = this.deps.clock.now()): void => {
    this.pressedAt = pressedAt;
    this.begin({ continuous: !eyesFree, launched: true, eyesFree });
  };

  /** Ends the listening. What was said up to now still lands in the box. */
  stop = (): void => {
    this.sends = undefined;
    this.endCountdown();
    this.mic?.stop();
    this.showClosed();
  };

  /** The user wants to edit the words: nothing is sent by itself. */
  hold = (): void => {
    this.eyesFree = false;
    this.sends = undefined;
    this.go({ to: 'rest' });
  };

  /** Places words as if they had been dictated: in a blank box they count down. */
  place = (words: string): void => {
    const { text } = this;
    text.preview('');
    text.begin(false);
    text.place(words);
    this.chip = null;
    if (text.blankAtStart && !text.isBlank) this.go({ to: 'count', isChecked: true });
  };

  // How hands-free writes into the box

  /** What is put into the box from now on belongs to a new message. */
  newMessage = (): void => this.text.begin(false);
  /** Places words without a countdown. */
  put = (words: string): void => this.text.place(words);
  /** Removes the words that were put there for this message, and leaves what the user typed. */
  takeBack = (): void => this.text.takeBack();
  /** Shows words while they are spoken; an empty text takes them away. */
  preview = (partial: string): void => this.text.preview(partial);
  /** Whether the user has changed the box since words were placed. */
  edited = (): boolean => this.text.isEdited;

  /** Empties the box and returns what it held. */
  take = (): string => {
    this.sends = undefined;
    this.go({ to: 'rest' });
    return this.text.take();
  };

  sendNow = (): void => {
    if (this.text.isBlank) return;
    this.deps.noteVoiceSent();
    this.options.send();
  };

  /** The keys of the check card. */
  checkSend = (): void => this.go(this.check.accept());
  checkSendTidy = (): void => this.go(this.check.acceptTidy());
  checkEdit = (): void => this.hold();
  retidy = (register: string): Promise<boolean> => this.check.retidy(register);

  /** A message could not be sent, or may not have been. */
  sendFailed = (why: 'thread.notSent' | 'thread.maybeSent', isAnswer = false): Promise<void> =>
    this.unsent.tellFailure(why, isAnswer);

  /** The words were to be sent, and wait in the box now. */
  private endUnsent(): void {
    if (!this.text.isBlank) void this.unsent.tell('thread.notSent');
    this.turnScreenOff();
  }

  // The steps

  private go(next: DictationNext): void {
    this.step = next;
    this.update({ check: null });
    this.steps.go(next);
  }

  private async run(next: DictationNext, step: Step): Promise<DictationNext | undefined> {
    switch (next.to) {
      case 'rest':
        return undefined;
      case 'offer':
        await new Promise<void>((resolve) => step.onEnd(this.deps.clock.after(next.ms, resolve)));
        return { to: 'rest' };
      case 'count':
        return this.countDown(step, next);
      case 'again':
        this.text.takeBack();
        this.begin({ continuous: false, launched: false, eyesFree: this.eyesFree });
        return undefined;
      case 'ask': {
        const { server, session } = this.options;
        const cut = new AbortController();
        step.onEnd(() => cut.abort());
        step.onEnd(followByEar());
        await step.until(this.deps.say(next.question, server, { session, signal: cut.signal }));
        // It may have been answered elsewhere meanwhile, or by hand.
        if (!this.eyesFree || !this.offered().question) return { to: 'rest' };
        this.begin({ continuous: false, launched: false, eyesFree: true });
        return undefined;
      }
      case 'send':
        if (next.words !== undefined) this.text.restate(next.words);
        this.sendBox();
        return undefined;
      default:
        this.letGo();
        return this.check.run(next, step);
    }
  }

  /** Sends the words after three seconds, unless a check in the background finds a doubt. */
  private countDown(step: Step, { confidence, isChecked }: { confidence?: number; isChecked?: boolean }) {
    const { value } = this.text;
    const counted = this.count(step);
    const doubt = isChecked ? Promise.resolve(undefined) : this.check.inBackground(step, value, confidence);
    return doubt.then((next) => next ?? counted.then((): DictationNext => ({ to: this.isWhole ? 'send' : 'rest' })));
  }

  /** A message waits for the file that it has lost. A quick reply needs none. */
  private get isWhole(): boolean {
    return !this.options.isFileLost || this.offeredChip() !== null;
  }

  private async count(step: Step): Promise<void> {
    // The user has all of the time to go on speaking.
    if (this.mic?.reopening) await step.until(this.mic.reopening);
    // The last second stays on the screen until a slow check has ended too.
    step.onEnd(() => this.update({ sendIn: 0, sendsChip: null }));
    const show = (sendIn: number) => this.update({ sendIn, sendsChip: this.offeredChip() });
    await new Promise<void>((resolve) => step.onEnd(startCountdown(this.deps.clock, show, resolve)));
  }

  /** The words in the box are about to send themselves. The user has heard of those whose card waits for a tap. */
  private get isSending(): boolean {
    const phase = this.state.get().check?.phase;
    return this.step.to === 'count' || (this.step.to === 'confirm' && phase !== 'shown' && phase !== 'tidy');
  }

  private endCountdown(): void {
    if (this.step.to === 'count') this.go({ to: 'rest' });
  }

  // The microphone

  private begin({ continuous, launched, eyesFree }: DictationStart): void {
    if (this.state.get().listening) return;
    const { text, options } = this;
    if (launched) options.makeRoom?.();
    const hasStopped = this.isSending;
    this.letGo();
    this.go({ to: 'rest' });
    this.eyesFree = eyesFree;
    this.launched = launched;
    const { question } = this.offered();
    this.unsent.open({
      hasStopped,
      heard: launched && eyesFree ? this.deps.lastHeard(this.pressedAt) : undefined,
      question: question && questionText(question),
    });
    this.deps.prepareUnsent(options.server);
    this.sends = 'first';
    this.isUnseen = undefined;
    this.chip = null;
    this.keepLate = undefined;
    this.boxId = options.boxId?.();
    text.begin(continuous && !launched);
    text.adopt(options.unsent?.());
    const events = {
      onOpen: () => this.update({ opening: false }),
      onSpeech: () => {
        this.isUnseen ??= this.deps.isHidden();
        this.pause();
      },
      onLive: (words: string) => {
        if (words) this.isUnseen ??= this.deps.isHidden();
        text.preview(words);
      },
      onPhrase: (phrase: Phrase) => this.hear(phrase),
      onNothing: () => this.resume(),
      onClosing: (closingIn: number) => this.update({ closingIn }),
      onClosed: () => this.showClosed(),
      onEnd: (hasFailed: boolean) => this.onMicEnd(hasFailed),
    };
    const settings = {
      hasMic: this.deps.claimMic(this.loseMic),
      continuous,
      reopens: continuous && !launched,
      session: options.session,
      server: options.server,
      prompt: eyesFree ? '' : options.prompt,
      after: this.earlierDone,
      offered: () => this.offered(),
    };
    this.mic = new OpenMic(this.deps, settings, events);
    // Not before: it would hear a screen reader.
    const known = text.spoken.length;
    void this.mic.done.then(() => this.deps.announce(text.spoken.slice(known).join(' ')));
    this.update({ listening: true, opening: true });
  }

  /** A dictation is a message. But whoever can't look answers what was asked before they pressed the key. */
  private offered(): Offered {
    const { asks, chips, replies, session = '' } = this.options;
    const wasAsked = (askedAt = 0) => askedAt <= inServerTime(session, this.pressedAt / 1_000);
    const isMessage = asks?.kind === 'question' && !(this.eyesFree && wasAsked(asks.asked_at));
    return isMessage ? nothingOffered : offeredNow(asks, chips?.offered() ?? [], replies?.()[0]);
  }

  /** The agent asks for a permission, and would take any message of somebody who doesn't look for a yes. */
  private get mayGrant(): boolean {
    return this.eyesFree && this.offered().permission;
  }

  /** The words wait in the box, and the user hears why. */
  private needTap(): void {
    this.deps.noteHearing('permission');
    this.go({ to: 'rest' });
    this.turnScreenOff();
  }

  /** Once the user goes on speaking, the words don't send themselves. */
  private pause(): void {
    if (this.step.to !== 'count') return;
    this.sends = this.step;
    this.go({ to: 'rest' });
  }

  /** It was a cough, or somebody else. */
  private resume(): void {
    const { sends } = this;
    if (typeof sends !== 'object') return;
    this.sends = undefined;
    if (this.step.to === 'rest' && this.text.isAsPlaced) this.go(sends);
  }

  private showClosed(): void {
    if (!this.state.get().listening) return;
    this.update({ listening: false, opening: false, closingIn: 0 });
    this.deps.listener.cue('end');
  }

  private forgetMic(): void {
    this.mic = undefined;
    this.sends = undefined;
    this.showClosed();
  }

  /**
   * Another microphone opens. What counts down still leaves: at once if the user doesn't look, since they may turn to another
   * agent, and this page goes.
   */
  private loseMic = (): void => {
    const isChecked = this.step.to === 'confirm' && this.state.get().check?.phase === 'checking';
    if (this.eyesFree && this.isWhole && !this.mayGrant && (this.step.to === 'count' || isChecked)) {
      this.go({ to: 'rest' });
      this.sendWords();
    } else if (this.state.get().listening) this.letGo();
  };

  /** Closes the microphone and drops what it still hears. */
  private dropMic(): void {
    this.mic?.cancel();
    this.text.preview('');
    this.forgetMic();
  }

  /** Closes the microphone. What was said up to now still comes into the box, and waits there. */
  private letGo(): void {
    const { text } = this;
    const keep = (heard: string) => {
      const words = spokenPunctuation(heard, currentLanguage(), text.isBlank);
      if (this.keepLate) this.keepLate(words);
      else text.add(words);
      if (this.eyesFree) void this.unsent.tell('thread.notSent');
    };
    this.mic?.leave(keep, (words) => this.keepLate || text.preview(words));
    this.earlierDone = this.mic?.done ?? this.earlierDone;
    this.forgetMic();
  }

  /** The microphone has closed by itself. */
  private onMicEnd(hasFailed: boolean): void {
    this.text.preview('');
    this.forgetMic();
    // Nobody could say "cancel" any more, and what was said last may be missing.
    if (hasFailed) this.endCountdown();
    if (this.step.to !== 'rest') return;
    this.unsent.tellUntold();
    this.finish();
  }

  /** The dictation is over. Whoever looks is offered other chats for the words. */
  private finish(): void {
    if (this.eyesFree) this.turnScreenOff();
    else if (this.launched) this.go({ to: 'offer', ms: offerMs });
  }

  private hear(phrase: Phrase): void {
    const { confidence, more, last, isDoubtful } = phrase;
    const { text } = this;
    const isUnseen = this.isUnseen ?? this.deps.isHidden();
    const isFirst = this.sends === 'first';
    const purpose = this.eyesFree && isFirst ? this.unsent.purposeOf(phrase.words) : 'box';
    if ((purpose === 'new' || purpose === 'failed') && !text.isBlank) this.layAside();
    const isAnswer = this.eyesFree && text.isBlank && this.offered().question !== undefined;
    const maySend = isFirst && text.isBlank;
    this.endCountdown();
    this.sends = undefined;
    this.isUnseen = undefined;
    this.chip = null;
    // Half a sentence may begin like a command. Nor is it sent by itself.
    if (isDoubtful) {
      text.add(phrase.words);
      return;
    }
    if (purpose === 'elsewhere') {
      this.unsent.answerElsewhere(phrase.words);
      return;
    }
    const { words, isMessage }: WordsNow = purpose === 'failed' ? this.unsent.takeUpFailed(phrase.words) : phrase;
    // It was said before anything that is asked now.
    if (isMessage) this.pressedAt = Number.NEGATIVE_INFINITY;
    if (!words) return;
    if (isUnseen) {
      this.writeUnseen(words);
      return;
    }
    if (!this.write({ ...phrase, words }) || text.isBlank) return;
    this.unsent.isUntold = !maySend;
    if (!maySend) return;
    const isChecked = isAnswer || this.chip !== null || !this.check.isWantedFor(text.value);
    if (!isChecked && last && (this.launched || this.eyesFree)) {
      this.go({ to: 'confirm', words: text.value, confidence });
      return;
    }
    const count = { to: 'count', confidence, isChecked } as const;
    if (more) this.sends = count;
    else this.go(count);
  }

  /** Lets what the box holds wait beside it. The dictation goes on in the empty box. */
  private layAside(): void {
    this.boxId = undefined;
    this.options.layAside?.();
    this.boxId = this.options.boxId?.();
  }

  /** Nobody sees what becomes of the words, so they only wait. */
  private writeUnseen(words: string): void {
    const { isBlank } = this.text;
    const command = parseVoiceCommand(words, currentLanguage(), isBlank ? 'blank' : 'begun');
    if (command.kind === 'text') this.text.add(spokenPunctuation(words, currentLanguage(), isBlank));
    else if (command.kind !== 'undo' && command.kind !== 'clear') this.obey(command);
  }

  /** Obeys words as a command, or adds them to the box. Returns whether they may send themselves. */
  private write({ words, offered }: Phrase): boolean {
    const { text, deps } = this;
    const language = currentLanguage();
    const { runSongCommand } = deps;
    const { isBlank } = text;
    const heard = readHeard(words, { offered, commands: [], language, hasBegun: !isBlank, runSongCommand });
    if (heard.kind === 'song') {
      this.endByVoice();
      return false;
    }
    if (heard.kind === 'permission') {
      deps.noteHearing('permission');
      return false;
    }
    if (heard.kind === 'choice' && heard.choice.kind === 'options') {
      text.add(words);
      return true;
    }
    if (heard.kind === 'choice' && isBlank) {
      this.chip = heard.choice.text;
      text.add(this.chip);
      return true;
    }
    const edit = spokenEdit(words);
    if (edit && text.edit(edit)) return false;
    return this.obey(parseVoiceCommand(words, language, isBlank ? 'blank' : this.unsent.stage));
  }

  private obey(command: VoiceCommand): boolean {
    const { text } = this;
    switch (command.kind) {
      case 'cancel':
        // Otherwise the next "send it" would send what was cancelled.
        if (this.unsent.stage !== 'begun') text.edit({ kind: 'clear' });
        this.endByVoice();
        return false;
      case 'stop':
        this.endByVoice();
        return false;
      case 'wait':
        return false;
      case 'text':
        if (command.text) text.add(command.text);
        if (command.send) this.sendBox();
        else if (this.mayGrant) this.needTap();
        else return true;
        return false;
      case 'send':
        if (text.isBlank) return this.refuse(command);
        this.sendBox();
        return false;
      case 'undo':
      case 'clear':
        return !text.edit({ kind: command.kind }) && this.refuse(command);
    }
  }

  /**
   * There is nothing that the command could send or take back. So it is text, if it means anything as that. Returns whether it
   * is.
   */
  private refuse({ said, bare }: Extract<VoiceCommand, { bare: boolean }>): boolean {
    const { text, deps } = this;
    // To a new agent, "Send it" means nothing.
    if (bare || this.options.session === undefined) {
      deps.noteHearing(text.isBlank ? 'noText' : 'typed');
      return false;
    }
    // The agent may take it for a yes.
    const mayGrant = this.offered().permission;
    if (mayGrant) deps.noteHearing('permission');
    else text.add(said);
    return !mayGrant;
  }

  private endByVoice(): void {
    this.dropMic();
    this.unsent.tellUntold();
    this.finish();
  }

  // Sending

  private offeredChip(): string | null {
    const { chip, text } = this;
    return chip !== null && text.isAsPlaced && this.options.chips?.offered().includes(chip) ? chip : null;
  }

  private sendBox(): void {
    const isAnswer = this.sendWords();
    const { question } = this.offered();
    // A set of questions is sent with its last answer.
    if (isAnswer && question && !this.options.speechOff) this.go({ to: 'ask', question: questionText(question) });
    else this.turnScreenOff();
  }

  /** Sends what the box holds. Returns whether it has answered a question. */
  private sendWords(): boolean {
    this.letGo();
    this.unsent.isUntold = false;
    // The offer of a tidied text would wait for a tap.
    if (this.eyesFree) rememberVetted(this.text.value);
    const chip = this.offeredChip();
    if (this.answerQuestion()) {
      this.deps.noteVoiceSent();
      return true;
    }
    if (chip === null) this.sendNow();
    else {
      this.text.takeBack();
      this.deps.noteVoiceSent();
      this.options.chips?.send(chip);
    }
    return false;
  }

  /** Gives what was spoken to the question that it answers, if any. */
  private answerQuestion(): boolean {
    const { text } = this;
    const words = text.spoken.reduce(joinDictated, '');
    const isTaken = this.eyesFree && answerWith(words, this.offered(), currentLanguage());
    if (isTaken) {
      text.edit({ kind: 'clear' });
      this.unsent.noteAnswer(words);
    }
    return isTaken;
  }

  /** The screen goes out again for somebody who doesn't look. */
  private turnScreenOff(): void {
    if (this.eyesFree) void this.deps.screenOffIfCovered();
  }

  // The user's hands

  private onPress(onMicKey: boolean): void {
    const { text, mic } = this;
    // Words that are still to come were said without looking.
    if (!mic || this.isUnseen === undefined) this.eyesFree = false;
    if (onMicKey) text.noteSelection();
    this.sends = undefined;
    // The press may be on one of the offered keys, which has to stay until its click.
    if (this.step.to === 'count') this.go({ to: 'offer', ms: this.launched ? offerMs : tapMs });
    if (!onMicKey && mic?.continuous) this.stop();
  }

  private onBoxChange(): void {
    if (this.boxId !== undefined && this.options.boxId?.() !== this.boxId) this.close();
    this.text.noteTyped();
    // The words are no longer those in the box: they were changed, or sent by hand.
    if (!this.text.isAsPlaced && this.step.to !== 'rest') this.go({ to: 'rest' });
    this.text.keepPreview();
  }

  /** Keeps the state's identity when nothing differs: this runs on every key that is typed into the box. */
  private update(change: Partial<DictationState>): void {
    const now = this.state.get();
    const { step, launched } = this;
    const offer = step.to === 'count' || step.to === 'offer' || (launched && step.to !== 'rest');
    const next = { ...now, ...change, offer };
    const fields = Object.keys(next) as (keyof DictationState)[];
    if (fields.some((field) => next[field] !== now[field])) this.state.set(next);
  }
}
