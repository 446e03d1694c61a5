import type { ComposerText } from '~/composer/composerText';
import { currentLanguage } from '~/i18n/runtime';
import { createStore, type Store } from '~/lib/store';
import { matchChip } from '~/speech/answers/matchAnswer';
import { type DictationCheck, WordsCheck } from '~/speech/dictation/check/WordsCheck';
import { type DictationStart, dictate } from '~/speech/dictation/listening/dictate';
import { ListenSlot } from '~/speech/dictation/listening/ListenSlot';
import { Countdown } from './Countdown';
import { DictatedText } from './DictatedText';
import type { BoxOperations, DictationDeps, DictationOptions } from './deps';

const offerMs = 8_000;
const tapMs = 600;

/** What a conversation shows of its dictation. */
export interface DictationState {
  listening: boolean;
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

/** What the steps of a dictation work with. */
export interface DictationParts {
  deps: DictationDeps;
  options(): DictationOptions;
  text: DictatedText;
  slot: ListenSlot;
  countdown: Countdown;
  check: WordsCheck;
  /** The user is not looking at the screen. */
  eyesFree: Store<boolean>;
  /** The offered quick reply that some words pick. */
  chipFor(words: string): string | null;
  /** Ends the listening and sends the box, or the quick reply that it names. */
  send(): void;
  /** Stops the countdown and the check. The words stay. */
  giveUpSending(): void;
  dictateAgain(): void;
  endEyesFree(): void;
  openOffer(): void;
  showClosing(seconds: number): void;
}

/** Turns a composer's mic key into dictation: it listens, writes into the box, and sends after a countdown. */
export class DictationController implements BoxOperations {
  readonly state = createStore<DictationState>({
    listening: false,
    sendIn: 0,
    sendsChip: null,
    closingIn: 0,
    check: null,
    offer: false,
  });
  private readonly parts: DictationParts;
  private cancelOffer?: () => void;

  constructor(
    private readonly box: ComposerText,
    private options: DictationOptions,
    private readonly deps: DictationDeps,
  ) {
    const parts: Omit<DictationParts, 'check'> = {
      deps,
      options: () => this.options,
      text: new DictatedText(box, deps.caret),
      slot: new ListenSlot(deps.listener, (listening) => this.onListening(listening)),
      countdown: new Countdown(
        deps.clock,
        (seconds) => this.onCount(seconds),
        () => this.parts.check.sendWhenChecked(),
      ),
      eyesFree: createStore(false),
      chipFor: (words) => this.chipFor(words),
      send: () => this.sendBox(),
      giveUpSending: () => this.giveUpSending(),
      dictateAgain: () => void dictate(this.parts, { continuous: false, offer: false }),
      endEyesFree: () => this.endEyesFree(),
      openOffer: () => this.openOffer(offerMs),
      showClosing: (closingIn) => this.update({ closingIn }),
    };
    this.parts = { ...parts, check: new WordsCheck(parts, (card) => this.onCard(card)) };
  }

  setOptions(options: DictationOptions): void {
    this.options = options;
  }

  /** Follows the box and the page. The returned function ends that, and closes the microphone. */
  attach(): () => void {
    const stopBox = this.box.subscribe(() => this.onBoxChange());
    const stopPresses = this.deps.onPress((onMicKey) => this.onPress(onMicKey));
    return () => {
      stopBox();
      stopPresses();
      this.close();
    };
  }

  /** Closes the microphone and sends nothing. The words stay in the box. */
  close(): void {
    this.parts.slot.cancel();
    this.giveUpSending();
    this.closeOffer();
  }

  /** The mic key's tap. */
  listen = (): void => this.begin({ continuous: true, offer: false }, false);

  /** Starts without a tap: the assistant or headset key has opened the screen. */
  listenOnLaunch = (eyesFree: boolean): void => this.begin({ continuous: !eyesFree, offer: true }, eyesFree);

  /** Ends the listening. What was said up to now still lands in the box. */
  stop = (): void => {
    this.holdCountdown();
    this.parts.slot.stop();
  };

  /** The user wants to edit the words: nothing is sent by itself. */
  hold = (): void => {
    this.parts.eyesFree.set(false);
    this.holdCountdown();
    this.parts.check.cancel();
  };

  /** Places words as if they had been dictated: in a blank box they count down. */
  place = (words: string): void => {
    const { text, countdown } = this.parts;
    text.preview('');
    text.begin(false);
    text.place(words);
    if (text.blankAtStart && !text.isBlank) countdown.start();
  };

  put = (words: string): void => this.parts.text.place(words);
  preview = (partial: string): void => this.parts.text.preview(partial);
  edited = (): boolean => this.parts.text.isEdited;

  take = (): string => {
    this.holdCountdown();
    this.parts.check.cancel();
    this.closeOffer();
    return this.parts.text.take();
  };

  sendNow = (): void => {
    if (this.parts.text.isBlank) return;
    this.deps.noteVoiceSent();
    this.options.send();
  };

  /** The keys of the check card. */
  checkSend = (): void => void this.parts.check.sendAsHeard();
  checkSendTidy = (): void => this.parts.check.sendTidied();
  checkEdit = (): void => this.hold();
  retidy = (register: string): Promise<boolean> => this.parts.check.retidy(register);

  private begin(start: DictationStart, eyesFree: boolean): void {
    if (this.parts.slot.current) return;
    this.parts.eyesFree.set(eyesFree);
    void dictate(this.parts, start);
  }

  private sendBox(): void {
    this.parts.slot.cancel();
    this.giveUpSending();
    const chip = this.pickedChip();
    if (chip === null) this.sendNow();
    else {
      this.parts.text.take();
      this.deps.noteVoiceSent();
      this.options.chips?.send(chip);
    }
    this.endEyesFree();
  }

  private chipFor(words: string): string | null {
    const offered = this.options.chips?.offered() ?? [];
    const index = matchChip(words, offered, currentLanguage());
    return index === null ? null : (offered[index] ?? null);
  }

  private pickedChip(): string | null {
    const { text } = this.parts;
    return text.blankAtStart && text.isAsPlaced ? this.chipFor(text.value) : null;
  }

  private giveUpSending(): void {
    this.parts.countdown.stop();
    this.parts.check.cancel();
  }

  private holdCountdown(): void {
    const { slot, countdown, check } = this.parts;
    if (slot.current) slot.current.held = true;
    countdown.stop();
    check.dropDueSend();
  }

  private endEyesFree(): void {
    if (!this.parts.eyesFree.get()) return;
    this.parts.eyesFree.set(false);
    this.deps.screenOffIfCovered();
  }

  private onPress(onMicKey: boolean): void {
    const { text, slot, countdown, eyesFree } = this.parts;
    if (onMicKey) text.noteSelection();
    if (countdown.running) {
      eyesFree.set(false);
      // The press may be on one of the offered keys, which has to stay until its click.
      if (!this.cancelOffer) this.openOffer(tapMs);
    }
    this.holdCountdown();
    if (onMicKey || !slot.current?.continuous) return;
    slot.stop();
    // The press may be on Send, and the "…" of a stretch that waits for its words is no part of the message.
    if (slot.current?.recorder) text.preview('');
  }

  private onBoxChange(): void {
    const { text, countdown, check } = this.parts;
    if (text.isAsPlaced) return;
    countdown.stop();
    this.closeOffer();
    // Its words are no longer those in the box: they were changed, or sent by hand.
    check.cancel();
  }

  private onListening(listening: boolean): void {
    if (!listening) {
      this.parts.text.preview('');
      this.parts.text.forgetCaret();
    }
    this.update({ listening, closingIn: 0 });
  }

  private onCount(sendIn: number): void {
    this.update({ sendIn, sendsChip: sendIn ? this.pickedChip() : null });
  }

  private onCard(check: DictationCheck | null): void {
    if (check) this.parts.slot.cancel();
    this.update({ check });
  }

  private openOffer(ms: number): void {
    this.cancelOffer?.();
    this.cancelOffer = this.deps.clock.after(ms, () => this.closeOffer());
    this.update({});
  }

  private closeOffer(): void {
    this.cancelOffer?.();
    this.cancelOffer = undefined;
    this.update({});
  }

  /** Keeps the state's identity when nothing differs: this runs on every key that is typed into the box. */
  private update(change: Partial<DictationState>): void {
    const now = this.state.get();
    const next = { ...now, ...change, offer: this.parts.countdown.running || this.cancelOffer !== undefined };
    const fields = Object.keys(next) as (keyof DictationState)[];
    if (fields.some((field) => next[field] !== now[field])) this.state.set(next);
  }
}
