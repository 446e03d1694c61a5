import { isRefused, type QuietListenResult } from '~/core/native/speech/listen';
import { waitOn } from '~/lib/time';
import type { DictationDeps } from '~/speech/dictation/controller/deps';
import { type ListenLogLine, listenStats } from '~/speech/dictation/hearing/listenLog';
import { type RecorderHandle, recordingStats } from '~/speech/dictation/recording/recordStretches';

/** The quiet that closes the microphone. */
const silenceMs = 30_000;
const reopenWithinMs = 3_000;
const shortestPassMs = 250;

/** What the user said between two pauses. */
export interface Phrase {
  words: string;
  confidence?: number;
  /** The user has gone on speaking since, so these words are not the whole message. */
  more?: boolean;
  /** The microphone has closed with it. */
  last?: boolean;
}

export interface MicEvents {
  onSpeech(): void;
  /** The words of the present phrase so far; empty when they are over. */
  onPartial(words: string): void;
  /** Whether phrases wait for the server to write them down. */
  onWaiting(waiting: boolean): void;
  onPhrase(phrase: Phrase): void;
  /** The seconds until the microphone closes for quiet; 0 while that is not near. */
  onClosing(seconds: number): void;
  /** The microphone has closed by itself. `quiet`: a recogniser was opened again and again, and heard nothing. */
  onEnd(quiet: boolean): void;
}

export interface MicOptions {
  /** It goes on after a pause, until it is closed. */
  continuous: boolean;
  /** A recogniser that stops at a pause is opened again. */
  reopens: boolean;
  session?: string;
  /** Asks through the system's own dialog, where the recogniser heard nothing; empty to leave that out. */
  prompt: string;
  /** Whether words are a reply that is being read aloud. */
  isEcho(words: string): boolean;
}

/** Whether a listen went wrong, as opposed to being ended by the user. */
const hasFailed = ({ error }: QuietListenResult) => Boolean(error) && error !== 'cancelled';

/** Whether the user spoke, and the server could not write it down. */
const lostWords = ({ error }: QuietListenResult) => error === 'transcribe' || error === 'no-stt';

const isPositive = (figure: unknown) => typeof figure === 'number' && figure > 0;

/**
 * The open microphone of one dictation. It reports phrases, however the device hears them: recorded for the server to
 * write down, by a recogniser that goes on after a pause, or by one that stops there.
 */
export class OpenMic {
  readonly continuous: boolean;
  /** Resolves once the microphone is open again after a pause; absent while it stays open. */
  reopening?: Promise<void>;
  private isOver = false;
  private stopAsked = false;
  private partial = '';
  private phrases = 0;
  private recorder?: RecorderHandle;

  constructor(
    private readonly deps: DictationDeps,
    private readonly options: MicOptions,
    private events: MicEvents,
  ) {
    this.continuous = options.continuous;
    void this.listen();
  }

  /** Phrases wait for their words, which the box shows as "…". */
  get isRecording(): boolean {
    return this.recorder !== undefined;
  }

  /** Closes the microphone. What was said up to now still arrives. */
  stop(): void {
    this.stopAsked = true;
    this.deps.listener.stop();
    this.recorder?.stop();
  }

  /** Closes the microphone and forgets what has no words yet. */
  cancel(): void {
    this.isOver = true;
    this.deps.listener.cancel();
    this.recorder?.cancel();
  }

  /** Closes the microphone at once because the user leaves. What was said still gets its words, which `keep` takes. */
  leave(keep: (words: string) => void): void {
    const { partial } = this;
    const onPhrase = ({ words }: Phrase) => void (words.trim() && keep(words.trim()));
    this.events = { onSpeech() {}, onPartial() {}, onWaiting() {}, onClosing() {}, onEnd() {}, onPhrase };
    if (this.recorder) this.stop();
    else {
      this.cancel();
      onPhrase({ words: partial });
    }
  }

  private async listen(): Promise<void> {
    const { listener } = this.deps;
    const { continuous } = this.options;
    const stopPartials = listener.onPartial((words) => this.hearPartial(words));
    const stopPhrases = continuous ? listener.onSegment((words) => this.hearPhrase({ words })) : undefined;
    const isRecorded = continuous && listener.mode() === 'transcribe' && listener.canRecord();
    const result = (isRecorded && (await this.record())) || (await this.recognise(true));
    stopPartials();
    stopPhrases?.();
    if (this.isOver) return;
    if (this.phrases || result.stats?.segmented) this.finish(result);
    else await this.takeOnly(result);
  }

  private recognise(isFirst: boolean): Promise<QuietListenResult> {
    const { listener } = this.deps;
    if (!this.continuous) return listener.listen({ chime: true });
    const firmly = listener.mode() === 'phone' && { hushAll: true };
    return listener.listen(
      isFirst ? { chime: true, segmented: true, silenceMs, ...firmly } : { chime: false, ...firmly },
    );
  }

  private hearPartial(words: string): void {
    if (this.isOver) return;
    if (words) {
      this.partial = words;
      this.events.onSpeech();
    }
    this.events.onPartial(words);
  }

  private hearPhrase(phrase: Phrase): void {
    if (this.isOver) return;
    this.partial = '';
    const words = phrase.words.trim();
    if (!words) {
      this.events.onPartial('');
      return;
    }
    this.phrases += 1;
    this.deps.log({ at: 'dictation', outcome: 'taken', text: words, session: this.options.session });
    this.events.onPhrase({ ...phrase, words });
  }

  /** Records the user and has the server write it down. Undefined when that failed before any words came. */
  private async record(): Promise<QuietListenResult | undefined> {
    const { clock, listener, log } = this.deps;
    const startedAt = clock.now();
    let waiting = 0;
    const showWaiting = () => this.isOver || this.events.onWaiting(waiting > 0);
    this.recorder = listener.record({
      quietMs: silenceMs,
      onReady: () => listener.cue('listen'),
      onSpeech: () => this.isOver || this.events.onSpeech(),
      onClosing: (seconds) => this.isOver || this.events.onClosing(seconds ?? 0),
      onCut: (count) => {
        waiting = count;
        showWaiting();
      },
      onSegment: (words, more) => {
        this.hearPhrase({ words, more });
        showWaiting();
      },
    });
    const recorded = await this.recorder.done;
    this.recorder = undefined;
    const result = { text: '', error: recorded.error, stats: recordingStats(recorded, clock.now() - startedAt, true) };
    const mayGoOn = hasFailed(result) && !isRefused(recorded.error) && !recorded.words;
    if (!mayGoOn || this.isOver || this.stopAsked) return result;
    log({ at: 'dictation', outcome: 'error', error: `record_${recorded.error}`, session: this.options.session });
    if (lostWords(result)) this.deps.noteHearing('notWritten');
    this.events.onWaiting(false);
    return undefined;
  }

  /** Takes what a listener that reports phrases still had when it ended. */
  private finish(result: QuietListenResult): void {
    this.hearPhrase({ words: result.text.trim() || (hasFailed(result) ? this.partial : '') });
    this.report(result, { hadWords: this.phrases > 0 });
    this.end();
  }

  /** Takes the one result of a listener that stops at a pause: its words, the last partial ones, or the dialog's. */
  private async takeOnly(result: QuietListenResult): Promise<void> {
    const final = result.text.trim();
    let words = final || (result.error === 'cancelled' ? '' : this.partial);
    this.report(result, { text: words, rescued: !final });
    const mayAsk =
      hasFailed(result) &&
      !isRefused(result.error) &&
      result.error !== 'replaced' &&
      !this.stopAsked &&
      this.options.prompt;
    if (!words && mayAsk) words = (await this.deps.listener.listenWithPrompt(this.options.prompt)).trim();
    if (this.isOver) return;
    const goesOn = words !== '' && this.options.reopens && !this.stopAsked;
    if (goesOn) this.reopening = this.opensSoon();
    if (words) this.events.onPhrase({ words, confidence: result.confidence, last: !goesOn });
    if (this.isOver) return;
    if (goesOn) await this.listenAgain();
    else this.end();
  }

  private opensSoon(): Promise<void> {
    const { clock, listener } = this.deps;
    return new Promise((resolve) => {
      const open = () => {
        cancelTimer();
        unsubscribe();
        resolve();
      };
      const cancelTimer = clock.after(reopenWithinMs, open);
      const unsubscribe = listener.onReady(open);
    });
  }

  /** Makes a recogniser that stops at each pause continuous. */
  private async listenAgain(): Promise<void> {
    const { clock, listener } = this.deps;
    const { isEcho } = this.options;
    const unsubscribe = listener.onPartial((words) => isEcho(words) || this.hearPartial(words));
    let quietSince = clock.now();
    let isQuiet = false;
    while (!this.isOver && !this.stopAsked && !isQuiet) {
      const startedAt = clock.now();
      const result = await this.recognise(false);
      if (this.isOver) break;
      const words = isEcho(result.text) ? '' : result.text.trim();
      this.report(result, { text: words });
      if (words) this.events.onPhrase({ words, confidence: result.confidence });
      else this.events.onPartial('');
      if (result.error) break;
      if (words) quietSince = clock.now();
      else await waitOn(clock, Math.max(0, startedAt + shortestPassMs - clock.now()));
      isQuiet = clock.now() - quietSince >= silenceMs;
    }
    unsubscribe();
    if (!this.isOver) this.end(isQuiet);
  }

  private end(quiet = false): void {
    this.isOver = true;
    this.events.onEnd(quiet);
  }

  /** Logs how a listen ended, and counts it towards the hint about a faint microphone. */
  private report(
    result: QuietListenResult,
    { text, rescued, hadWords = Boolean(text) }: { text?: string; rescued?: boolean; hadWords?: boolean },
  ): void {
    const { error, confidence, stats } = result;
    const { session } = this.options;
    let outcome: ListenLogLine['outcome'] = hasFailed(result) ? 'error' : 'empty';
    if (text) outcome = rescued ? 'rescued' : 'taken';
    this.deps.log({ at: 'dictation', outcome, text, error, confidence, session, ...listenStats(stats) });
    if (error === 'cancelled') return;
    if (isRefused(error)) this.deps.noteHearing('refused');
    else if (lostWords(result)) this.deps.noteHearing('notWritten');
    else if (hadWords) this.deps.noteHearing('words');
    else
      this.deps.noteHearing(isPositive(stats?.speechMs) || isPositive(stats?.stretches) ? 'heardNoWords' : 'nothing');
  }
}
