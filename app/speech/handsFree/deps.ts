import type { Cue } from '~/core/native/speech/chime';
import type { QuietListenResult } from '~/core/native/speech/listen';
import type { Language } from '~/i18n/languages';
import type { BoxOperations, DictationDeps, VoiceChips } from '~/speech/dictation/controller/deps';
import type { AskedApproval } from '~/speech/heard/offered';
import type { TidySettings } from '~/speech/tidy/tidyOffer';
import type { StoredDraft } from './storedDraft';

/** What a conversation tells the loop. Every step reads the latest values. */
export interface HandsFreeInputs {
  /** The text box, as the dictation controller lends it. */
  dictation: BoxOperations;
  draft: StoredDraft;
  /** Absent in a chat that has not started. */
  session?: string;
  /** What the agent waits for: an answer, or a permission. */
  asks?: AskedApproval | null;
  chips?: VoiceChips;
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

type Unsubscribe = () => void;

/** Hears one phrase at a time. */
export interface PhraseListener {
  /** Listens for one phrase. Never rejects. */
  listen(options: { chime: boolean }): Promise<QuietListenResult>;
  /** Closes the microphone and keeps what was heard. */
  stop(): void;
  /** Closes the microphone and drops what was heard. */
  cancel(): void;
  playCue(cue: Cue): void;
  onReady(listener: () => void): Unsubscribe;
  onSpeech(listener: () => void): Unsubscribe;
  onPartial(listener: (text: string) => void): Unsubscribe;
}

type SharedWithDictation = Pick<
  DictationDeps,
  'clock' | 'speechStatus' | 'settleSpeech' | 'voiceCheck' | 'tidyText' | 'noteTidySent' | 'runSongCommand' | 'log'
>;

/** Everything outside the conversation that the loop depends on. */
export interface HandsFreeDeps extends SharedWithDictation {
  listener: PhraseListener;
  /** A pointer or the Enter key goes down anywhere on the page. */
  onPress(listener: () => void): Unsubscribe;
  language(): Language;
}
