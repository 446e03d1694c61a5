import { findComposerBox } from '~/composer/composerBox';
import { isNative } from '~/core/device/bridge';
import { claimMic } from '~/core/device/oneMic';
import { isScreenCovered, isScreenDark, turnScreenOff } from '~/core/native/screen';
import { onListenReady, onQuietPartial, onQuietSegment, onQuietSpeech } from '~/core/native/speech/hearing';
import { cancelQuietListen, listenOnce, listenQuiet, playCue, stopQuietListen } from '~/core/native/speech/listen';
import { type SpeechStatus, settleSpeech, speechStatus } from '~/core/native/speech/speech';
import { linesSince, readAloudSince } from '~/core/speech/readAloud';
import { translate } from '~/i18n/runtime';
import { announce } from '~/lib/dom/announce';
import { isPageVisible } from '~/lib/dom/visibility';
import { noteVoiceSent } from '~/shell/start/screen/voiceContext';
import { storedDraft } from '~/speech/handsFree/MessageBox';
import type { AskedApproval } from '~/speech/heard/offered';
import { prepareLine, sayLine } from '~/speech/output/sayLine';
import { songVoiceCommand } from '~/speech/song/songCommands';
import { speech } from '~/speech/store/speech';
import { noteTidySent } from '~/speech/tidy/registers';
import { tidyText, voiceCheck } from '~/speech/tidy/services';
import type { TidySettings } from '~/speech/tidy/tidyOffer';
import { canRecord, currentDictationMode } from './dictationMode';
import { logListen, noteHearingResult } from './mic/hearingResults';
import { soundClock } from './mic/microphone';
import { recordStretches } from './mic/Recording';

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
  /** The conversation's server: it writes the words down and checks them. */
  server: string;
  chips?: VoiceChips;
  /** A file that was to go with the words could not be attached, so they don't send themselves. */
  isFileLost?: boolean;
  tidy?: TidySettings;
  /** Dictated words are checked for sense before they send themselves. */
  checkWords?: boolean;
  /** The texts of the agent's newest replies, newest first. */
  replies?(): string[];
  /** Replies are not read aloud in this conversation. */
  speechOff?: boolean;
  /** What the agent waits for: an answer, or a permission. */
  asks?: AskedApproval | null;
  /** The id of what the box holds: the draft, or an edit. */
  boxId?(): string;
  /** Adds words to those with this id: what gets written down after the user has left, or has put others into the box. */
  keepWords?(words: string, id?: string): void;
  /** Frees the box for somebody who may not know what it holds. */
  makeRoom?(): void;
  /** Takes the message that could not be sent last back into an empty box. */
  takeUpUnsent?(): void;
  /** Moves what the box holds out of it, to wait beside it. */
  layAside?(): void;
  /** Notes that phrases in the box were spoken, and not sent yet. */
  noteUnsent?(phrases: string[]): void;
  /** The phrases that were noted so. */
  unsent?(): string[] | undefined;
}

function focusedBox(): HTMLTextAreaElement | null {
  const box = findComposerBox();
  return box === document.activeElement ? box : null;
}

/** Everything outside the conversation that a dictation depends on. */
export const deviceDeps = {
  clock: soundClock,
  claimMic,
  /** The device's ways of hearing the user. */
  listener: {
    mode: currentDictationMode,
    canRecord,
    record: recordStretches,
    listen: listenQuiet,
    /** Listens through the system's own dialog. */
    listenWithPrompt: listenOnce,
    stop: stopQuietListen,
    cancel: cancelQuietListen,
    cue: playCue,
    onReady: onListenReady,
    onSpeech: onQuietSpeech,
    onPartial: onQuietPartial,
    onSegment: onQuietSegment,
  },
  /** The caret of the text box. */
  caret: {
    /** Null while the box has no focus. */
    selection(): { start: number; end: number } | null {
      const box = focusedBox();
      return box && { start: box.selectionStart, end: box.selectionEnd };
    },
  },
  /** A pointer or the Enter key goes down anywhere on the page, or somebody types whose caret is not in the box. */
  onPress(listener: (onMicKey: boolean) => void): () => void {
    const tell = ({ target }: Event) => listener(target instanceof Element && !!target.closest('[data-testid="mic"]'));
    const stopped = new AbortController();
    const options = { capture: true, signal: stopped.signal };
    window.addEventListener('pointerdown', tell, options);
    const onKey = (event: KeyboardEvent) => {
      const { key, repeat, altKey, ctrlKey, metaKey } = event;
      const isShortcut = altKey || ctrlKey || metaKey;
      const isTyped = key.trim().length === 1 && !isShortcut && !focusedBox();
      // Outside the box, Ctrl+Enter is nobody's. Whoever presses it wants the message to leave.
      const isPress = key === 'Enter' && (focusedBox() !== null || !(ctrlKey || metaKey));
      if (!repeat && (isPress || isTyped)) tell(event);
    };
    window.addEventListener('keydown', onKey, options);
    return () => stopped.abort();
  },
  onPageEnd(listener: () => void): () => void {
    window.addEventListener('pagehide', listener);
    return () => window.removeEventListener('pagehide', listener);
  },
  /** Whether nobody is at the page. The phone's shell is also used with the screen off. */
  isHidden: () => !isNative() && !isPageVisible(),
  voiceCheck,
  tidyText,
  noteTidySent,
  /** Runs words as a command for the playing song; false when they are none. */
  runSongCommand: (words: string, onlyForSong?: boolean) => songVoiceCommand(words, onlyForSong) !== null,
  readAloudSince,
  linesSince,
  speechStatus: (): Promise<Pick<SpeechStatus, 'enabled' | 'running' | 'playing'> | null> => speechStatus(),
  settleSpeech,
  isScreenDark,
  async screenOffIfCovered(): Promise<void> {
    if (await isScreenCovered()) await turnScreenOff();
  },
  log: logListen,
  noteHearing: noteHearingResult,
  noteVoiceSent,
  announce,
  say: sayLine,
  lastHeard: speech.lastHeard,
  /** Lets spoken words that wait in the box of another thread wait beside it. */
  layAsideUnsent(session: string): void {
    const draft = storedDraft(session);
    if (draft.hasUnsent()) draft.layAside();
  },
  /** Fetches the sound of what tells that a message hasn't arrived. There may be no network then. */
  prepareUnsent(server: string): void {
    for (const text of ['thread.notSent', 'thread.maybeSent'] as const) prepareLine(translate(text), server);
  },
};

export type DictationDeps = typeof deviceDeps;
