import type { TidyRequest, VoiceCheckRequest } from '~/core/api/speech/voiceInput';
import type { Cue } from '~/core/native/speech/chime';
import type { QuietListenOptions, QuietListenResult } from '~/core/native/speech/listen';
import type { SpeechStatus } from '~/core/native/speech/speech';
import type { Clock } from '~/lib/time';
import type { DictationMode } from '~/speech/dictation/dictationMode';
import type { ListenLogLine } from '~/speech/dictation/hearing/listenLog';
import type { HearingResult } from '~/speech/dictation/hearing/micTrouble';
import type { RecordingOptions } from '~/speech/dictation/recording/Recording';
import type { RecorderHandle } from '~/speech/dictation/recording/recordStretches';
import type { AskedApproval } from '~/speech/heard/offered';
import type { Tidied, VoiceCheck } from '~/speech/tidy/services';
import type { TidySettings } from '~/speech/tidy/tidyOffer';

/** The quick replies that can be picked by voice. */
export interface VoiceChips {
  offered(): string[];
  /** Sends one as a tap on it would. */
  send(label: string): void;
}

/** What the conversation tells its dictation. Read afresh on every use. */
export interface DictationOptions {
  /** Sends what the box holds, as the Send key does. */
  send(): void;
  /** What the system's own listening dialog asks. */
  prompt: string;
  /** Absent in a chat that has not begun. */
  session?: string;
  chips?: VoiceChips;
  tidy?: TidySettings;
  /** Dictated words are checked for sense before they send themselves. */
  checkWords?: boolean;
  /** The texts of the agent's newest replies, newest first. */
  replies?(): string[];
  /** What the microphone may pick up because it is being read aloud. */
  readAloud?(): string[];
  /** Replies are not read aloud in this conversation. */
  speechOff?: boolean;
  /** What the agent waits for: an answer, or a permission. */
  asks?: AskedApproval | null;
  /** Adds words to the conversation's draft: those that get written down after the user has left. */
  keepWords?(words: string): void;
}

/** What hands-free needs to write and send through a dictation. */
export interface BoxOperations {
  /** Ends the dictation itself. `keep` takes the words that are still being written down. */
  close(keep: (words: string) => void): void;
  /** Shows words while they are spoken; an empty text takes them away. */
  preview(partial: string): void;
  /** What is put into the box from now on belongs to a new message. */
  newMessage(): void;
  /** Places words without a countdown. */
  put(words: string): void;
  /** Removes the words that were put there for this message, and leaves what the user typed. */
  takeBack(): void;
  sendNow(): void;
  /** Whether the user has changed the box since words were placed. */
  edited(): boolean;
}

type Unsubscribe = () => void;

/** The device's ways of hearing the user. */
interface Listener {
  mode(): DictationMode;
  canRecord(): boolean;
  record(options: RecordingOptions): RecorderHandle;
  listen(options: QuietListenOptions): Promise<QuietListenResult>;
  /** Listens through the system's own dialog. */
  listenWithPrompt(prompt: string): Promise<string>;
  stop(): void;
  cancel(): void;
  cue(kind: Cue): void;
  onReady(listener: () => void): Unsubscribe;
  onPartial(listener: (text: string) => void): Unsubscribe;
  onSegment(listener: (text: string) => void): Unsubscribe;
}

/** The caret of the text box. */
export interface Caret {
  /** Null while the box has no focus. */
  selection(): { start: number; end: number } | null;
  /** Moves it once the box shows this text. */
  moveTo(offset: number, text: string): void;
}

/** Everything outside the conversation that a dictation depends on. */
export interface DictationDeps {
  clock: Clock;
  listener: Listener;
  caret: Caret;
  /** A pointer or the Enter key goes down anywhere on the page. */
  onPress(listener: (onMicKey: boolean) => void): Unsubscribe;
  onPageEnd(listener: () => void): Unsubscribe;
  voiceCheck(request: VoiceCheckRequest): Promise<VoiceCheck>;
  tidyText(request: TidyRequest): Promise<Tidied>;
  noteTidySent(session: string | undefined, register: string): void;
  /** Runs words as a command for the playing song; false when they are none. */
  runSongCommand(words: string): boolean;
  speechStatus(): Promise<Pick<SpeechStatus, 'enabled' | 'running' | 'playing'> | null>;
  settleSpeech(ms: number): Promise<void>;
  isScreenOff(): Promise<boolean>;
  screenOffIfCovered(): void;
  log(line: ListenLogLine): void;
  noteHearing(result: HearingResult): void;
  noteVoiceSent(): void;
}
