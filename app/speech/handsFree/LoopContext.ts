import type { Language } from '~/i18n/languages';
import { translate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { afterVisible } from '~/lib/dom/visibility';
import { createStore, type Store } from '~/lib/store';
import type { DictationController } from '~/speech/dictation/DictationController';
import type { DictationDeps, VoiceChips } from '~/speech/dictation/deps';
import type { PhraseListener } from '~/speech/dictation/mic/phraseListener';
import { type AskedApproval, nothingOffered, offeredNow } from '~/speech/heard/offered';
import type { TidySettings } from '~/speech/tidy/tidyOffer';
import { MessageBox, type StoredDraft } from './MessageBox';
import { type HandsFreeNotice, type HandsFreeState, handsFreeOff, notices, troubleMs } from './state';

/** What a conversation tells the loop. Every step reads the latest values. */
export interface HandsFreeInputs {
  /** The text box, as the dictation controller lends it. */
  dictation: Pick<DictationController, 'close' | 'newMessage' | 'put' | 'takeBack' | 'preview' | 'edited' | 'sendNow'>;
  draft: StoredDraft;
  /** Absent in a chat that has not started. */
  session?: string;
  /** The conversation's name. */
  title?: string;
  /** The conversation's server: it writes the words down and checks them. */
  server: string;
  /** What the agent waits for: an answer, or a permission. */
  asks?: AskedApproval | null;
  chips?: VoiceChips;
  /** A file that was to go with the words could not be attached. */
  isFileLost?: boolean;
  /** The texts of the agent's newest replies, newest first. */
  replies(): string[];
  /** The agent's turn is running. */
  isRunning: boolean;
  working: boolean;
  /** The server's player reads this conversation, or has it queued. */
  speechBusy: boolean;
  /** The player reads this conversation right now. */
  speechHere: boolean;
  /** The player reads one of the agent's thinking lines. */
  speechThinking: boolean;
  /** Replies are not read aloud here. */
  speechOff: boolean;
  /** The voice check is switched on. */
  checkWords: boolean;
  tidy?: TidySettings;
  /** Silences the reply being read; rejects when it could not. */
  onInterrupt?(): Promise<unknown>;
  /** The loop has turned on or off. */
  onChange?(on: boolean): void;
}

type SharedWithDictation = Pick<
  DictationDeps,
  | 'clock'
  | 'claimMic'
  | 'isHidden'
  | 'readAloudSince'
  | 'speechStatus'
  | 'settleSpeech'
  | 'voiceCheck'
  | 'tidyText'
  | 'noteTidySent'
  | 'runSongCommand'
  | 'log'
  | 'say'
  | 'prepareUnsent'
  | 'lastHeard'
>;

/** Everything outside the conversation that the loop depends on. */
export interface HandsFreeDeps extends SharedWithDictation {
  listener: PhraseListener;
  /** A pointer or the Enter key goes down anywhere on the page. */
  onPress(listener: () => void): () => void;
  /** Whether the reply that is read had begun by a time, in ms. */
  wasReading(at: number): boolean;
  /** Ends the reading, and lets the agent work on. Rejects when it could not. */
  stopReading(): Promise<unknown>;
  language(): Language;
}

/** How often the waits look whether speech has begun or ended. */
export const speechPollMs = 250;
/** The longest wait for speech to end. */
export const speechWaitMs = 120_000;

const phoneQuietMs = 1_000;
const serverQuietMs = 2_500;

/** How the reading aloud stands at one moment. */
export interface SpeechLook {
  /** The phone's own engine reads the replies. It knows exactly when it sounds; the server's player is only polled. */
  onPhone: boolean;
  /** The phone's engine sounds, or without it the server's player is busy with this conversation. */
  playing: boolean;
}

/** How long it must stay quiet before speech counts as over. */
export const settleMs = ({ onPhone }: SpeechLook) => (onPhone ? phoneQuietMs : serverQuietMs);

/** What the steps of one hands-free loop share. */
export class LoopContext {
  readonly state = createStore(handsFreeOff);
  readonly box = new MessageBox(() => this.inputs);
  /** The key of the question that the words being heard answer; empty when they answer none. */
  answering: Id = '';
  /** Someone is speaking into the open microphone. */
  isUserSpeaking = false;
  /** The user wants to edit the words being heard, so they must not be counted down. */
  holdRequested = false;
  /** The phrase being heard began while the app itself said something. */
  hearsItself = false;
  /** When a reply was last being read aloud. */
  lastSpeechAt = Number.NEGATIVE_INFINITY;
  /** The user has heard a reply since they hid the page. */
  private hasHeardReply = false;
  private readonly latest: Store<HandsFreeInputs>;
  private cancelNoticeTimer?: () => void;
  /** The app's own lines that are not over. A new one cuts off the one before. */
  private lines = 0;

  constructor(
    readonly deps: HandsFreeDeps,
    inputs: HandsFreeInputs,
  ) {
    this.latest = createStore(inputs);
  }

  get inputs(): HandsFreeInputs {
    return this.latest.get();
  }

  setInputs(inputs: HandsFreeInputs): void {
    this.latest.set(inputs);
    this.show();
  }

  /** Follows the changes of the inputs. Returns an unsubscribe function. */
  onInputs(listener: () => void): () => void {
    return this.latest.subscribe(listener);
  }

  /** The agent works on a reply. */
  get isReplyComing(): boolean {
    const { isRunning, working } = this.inputs;
    return isRunning && working && !this.question;
  }

  /** Looks whether a reply is being read aloud. */
  async lookAtSpeech(): Promise<SpeechLook> {
    const status = await this.deps.speechStatus();
    const onPhone = Boolean(status?.enabled && status.running);
    const playing = onPhone ? Boolean(status?.playing) : this.inputs.speechBusy;
    if (playing) this.noteSpeech();
    this.hasHeardReply = this.deps.isHidden() && (playing || this.hasHeardReply);
    return { onPhone, playing };
  }

  noteSpeech(): void {
    this.lastSpeechAt = this.deps.clock.now();
  }

  /** The user has turned away, and has heard no reply since. What they say may be meant for somebody else. */
  get isAway(): boolean {
    return this.deps.isHidden() && !this.hasHeardReply;
  }

  /** The agent's open question. */
  get question() {
    const { asks } = this.inputs;
    return asks?.kind === 'question' ? asks : undefined;
  }

  /** What can be answered now. */
  offered = () => (this.isAway ? nothingOffered : offeredNow(this.inputs.asks, this.chips, this.inputs.replies()[0]));

  get chips(): string[] {
    return this.inputs.chips?.offered() ?? [];
  }

  /** Changes what the view shows, and brings the fields that follow from the inputs up to date. */
  show(fields: Partial<HandsFreeState> = {}): void {
    const before = this.state.get();
    const on = fields.on ?? before.on;
    const asking = on && this.question !== undefined;
    const after = { ...before, ...fields, asking, chipsUp: on && !asking && this.chips.length > 0 };
    if (!sameJson(before, after)) this.state.set(after);
  }

  /** Says a line of the app itself. */
  async say(text: string): Promise<void> {
    const { speechOff, server, session } = this.inputs;
    if (speechOff) return;
    this.lines += 1;
    await this.deps.say(text, server, { session });
    this.lines -= 1;
  }

  /** Tells somebody who doesn't look that their message stays in the box. */
  sayUnsent(): void {
    if (this.box.hasMessage) void this.say(translate('thread.notSent'));
  }

  get isSaying(): boolean {
    return this.lines > 0;
  }

  /** Tells the user something, or why the listener has failed. */
  notify(notice: HandsFreeNotice | '', error = ''): void {
    this.cancelNoticeTimer?.();
    this.show({ notice, error });
    const { text, shortText = text, isSaid, shownMs } = (notice && notices[notice]) || {};
    if (shortText && isSaid) void this.say(translate(shortText));
    const ms = error ? troubleMs : shownMs;
    if (ms) this.cancelNoticeTimer = afterVisible(ms, () => this.notify(''));
  }
}
