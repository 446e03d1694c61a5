import { transcribeAudio } from '~/core/api/speech/voiceInput';
import { isAccessRefused } from '~/core/native/speech/audioDevices';
import { emitListenEvent, setActiveRecording } from '~/core/native/speech/listenEvents';
import type { Clock } from '~/lib/time';
import { type Microphone, openMicrophone, SpeechDetector, soundClock } from './microphone';
import { type Transcribe, Transcriber } from './Transcriber';

const tickMs = 50;
const pauseMs = 900;
const longestPieceMs = 25_000;
const closingNoticeMs = 10_000;
const blindAfterMs = 4_000;
const blindPieceMs = 6_000;
const blanksThatEndBlind = 3;

export interface RecordingOptions {
  /** The server that writes the speech down. */
  server: string;
  /** The quiet that ends the recording. */
  quietMs: number;
  /** An earlier recording, whose words come first. */
  after?: Promise<unknown>;
  onReady?(): void;
  /** A stretch of speech begins. */
  onSpeech?(at: number): void;
  /**
   * The words of a stretch, which may be none. `more`: the user has gone on speaking since. `speechAt`: when the stretch
   * began.
   */
  onSegment(text: string, more: boolean, speechAt?: number): void;
  /** How many stretches wait for their words. */
  onCut?(waiting: number): void;
  /** The last seconds before the quiet ends it; null when that is no longer near. */
  onClosing?(seconds: number | null): void;
  /** The microphone is closed, and nothing has failed. Words may still be on their way. */
  onClosed?(): void;
}

export interface RecordingResult {
  error?: 'refused' | 'no-mic' | 'no-stt' | 'transcribe' | 'cancelled';
  /** The error has closed the microphone, and not the user or the quiet. */
  brokeOff?: boolean;
  /** Stretches sent, and those that came back with words. */
  stretches: number;
  words: number;
  /** "suspended": no level could be read, so everything was sent. */
  meter: 'silent' | 'ok' | 'suspended';
  peakDb: number;
  /** How long the microphone took to open; -1 when it never did. */
  openMs: number;
}

interface RecordingDeps {
  clock: Clock;
  openMicrophone(onGone: () => void): Promise<Microphone>;
  transcribe: Transcribe;
}

interface Piece {
  end(): Promise<Blob>;
  startedAt: number;
  /** When it first heard speech. Only such a piece is sent. */
  speechAt?: number;
}

/** Records the user, cuts the audio at the pauses, and hands back the words of each stretch. */
export class Recording {
  /** Resolves once the microphone is closed and, unless cancelled, all that was said is written down. */
  readonly done: Promise<RecordingResult>;
  private resolve: (result: RecordingResult) => void = () => {};
  private readonly detector = new SpeechDetector();
  private readonly transcriber: Transcriber;
  private microphone?: Microphone;
  private piece?: Piece;
  private cancelTimer?: () => void;
  private error: RecordingResult['error'];
  private openMs = -1;
  private finished = false;
  private brokeOff = false;
  private blind = false;
  private inStretch = false;
  private lastSpeechAt?: number;
  private quietSince = 0;
  private closingIn: number | null = null;

  constructor(
    private readonly options: RecordingOptions,
    private readonly deps: RecordingDeps,
  ) {
    this.done = new Promise((resolve) => {
      this.resolve = resolve;
    });
    const events = {
      onWaiting: (count: number) => options.onCut?.(count),
      onWords: (text: string, speechAt?: number) => options.onSegment(text, this.isBusy, speechAt),
      onError: (error: RecordingResult['error']) => this.fail(error),
    };
    this.transcriber = new Transcriber(deps.transcribe, options.server, events, options.after);
    void this.open();
  }

  /** Somebody speaks, or has spoken words that are not written down yet. */
  get isBusy(): boolean {
    return this.inStretch || this.transcriber.waiting > 0;
  }

  /** Closes the microphone. What was said up to now is still written down. */
  stop(): void {
    if (this.finished) return;
    this.finished = true;
    this.brokeOff = this.error !== undefined;
    this.inStretch = false;
    this.cancelTimer?.();
    this.reportClosing(null);
    this.endPiece();
    this.microphone?.close();
    if (!this.brokeOff) this.options.onClosed?.();
    void this.transcriber.drained.then(() => this.settle());
  }

  /** Closes the microphone and forgets what has no words yet. */
  cancel(): void {
    this.fail('cancelled');
  }

  private fail(error: RecordingResult['error']): void {
    this.error ??= error;
    this.transcriber.drop();
    this.stop();
    this.settle();
  }

  /** What was said until then is still written down, but its end may be missing. */
  private loseMicrophone(): void {
    if (this.finished) return;
    this.stop();
    this.error ??= 'no-mic';
  }

  /** How it has gone up to now. */
  get figures(): RecordingResult {
    const { error, brokeOff, openMs, detector } = this;
    const { stretches, words } = this.transcriber;
    const measured = detector.hasLevel ? 'ok' : 'silent';
    const meter = this.blind ? 'suspended' : measured;
    return { error, brokeOff, stretches, words, meter, peakDb: detector.peakDb, openMs };
  }

  private settle(): void {
    this.resolve(this.figures);
  }

  private async open(): Promise<void> {
    const { clock } = this.deps;
    const askedAt = clock.now();
    const microphone = await this.deps
      .openMicrophone(() => this.loseMicrophone())
      .catch((error) => (isAccessRefused(error) ? 'refused' : 'no-mic'));
    if (typeof microphone === 'string') return this.fail(microphone);
    if (this.finished) return microphone.close();
    this.microphone = microphone;
    this.quietSince = clock.now();
    this.openMs = this.quietSince - askedAt;
    this.nextPiece(false);
    if (this.finished) return;
    this.repeat(tickMs, () => this.measure());
    this.options.onReady?.();
  }

  /** Runs a step again and again, in place of the one before, until the recording is finished. */
  private repeat(ms: number, step: () => void): void {
    this.cancelTimer?.();
    this.cancelTimer = this.deps.clock.after(ms, () => {
      this.repeat(ms, step);
      step();
    });
  }

  private endPiece(): void {
    const { piece } = this;
    this.piece = undefined;
    const audio = piece?.end();
    if (audio && (piece?.speechAt !== undefined || this.blind)) this.transcriber.add(audio, piece?.speechAt);
  }

  private nextPiece(hasSpeech: boolean): void {
    this.endPiece();
    const startedAt = this.deps.clock.now();
    const speechAt = hasSpeech ? startedAt : undefined;
    try {
      this.piece = this.microphone && { end: this.microphone.record(), startedAt, speechAt };
    } catch {
      // It opens, but can't be recorded.
      this.error ??= 'no-mic';
      this.stop();
    }
  }

  private measure(): void {
    const { piece, microphone, detector } = this;
    const now = this.deps.clock.now();
    if (!piece) return;
    const speech = detector.isSpeech(microphone?.level?.() ?? 0);
    if (!microphone?.level || (!detector.hasLevel && now - piece.startedAt > blindAfterMs)) this.goBlind();
    else if (speech) this.hearSpeech(piece, now);
    else this.hearQuiet(now);
  }

  private hearSpeech(piece: Piece, now: number): void {
    this.lastSpeechAt = now;
    piece.speechAt ??= now;
    if (now - piece.speechAt > longestPieceMs) this.nextPiece(true);
    if (this.inStretch || this.finished) return;
    this.inStretch = true;
    this.reportClosing(null);
    this.options.onSpeech?.(now);
  }

  private hearQuiet(now: number): void {
    if (this.inStretch) {
      if (now - (this.lastSpeechAt ?? now) < pauseMs) return;
      this.inStretch = false;
      this.quietSince = now;
      this.nextPiece(false);
      return;
    }
    const leftMs = this.options.quietMs - (now - this.quietSince);
    if (leftMs <= 0) this.stop();
    else if (this.lastSpeechAt !== undefined && leftMs <= closingNoticeMs)
      this.reportClosing(Math.ceil(leftMs / 1_000));
  }

  /** Without levels, speech cannot be told from quiet: everything is sent, until the server finds no more words. */
  private goBlind(): void {
    this.blind = true;
    this.repeat(blindPieceMs, () => {
      if (this.transcriber.blanksInARow >= blanksThatEndBlind) this.stop();
      else this.nextPiece(true);
    });
    this.options.onSpeech?.(this.deps.clock.now());
  }

  private reportClosing(seconds: number | null): void {
    if (seconds === this.closingIn) return;
    this.closingIn = seconds;
    this.options.onClosing?.(seconds);
  }
}

let newest: Recording | undefined;

/** Starts a recorded dictation. `stopQuietListen` and `cancelQuietListen` reach it too. */
export function recordStretches(options: RecordingOptions): Recording {
  // Nothing could reach an earlier recording any more, and it would keep the microphone open.
  newest?.stop();
  const announced: RecordingOptions = {
    ...options,
    onReady() {
      options.onReady?.();
      emitListenEvent('ready');
    },
    onSpeech(at) {
      options.onSpeech?.(at);
      emitListenEvent('speech');
    },
    onCut(waiting) {
      options.onCut?.(waiting);
      if (waiting) emitListenEvent('cut');
    },
    onClosed() {
      options.onClosed?.();
      emitListenEvent('closed');
    },
  };
  const recording = new Recording(announced, { clock: soundClock, openMicrophone, transcribe: transcribeAudio });
  newest = recording;
  setActiveRecording(recording);
  void recording.done.then(() => {
    if (newest !== recording) return;
    newest = undefined;
    setActiveRecording(null);
  });
  return recording;
}

/** A recording's figures, under the names that the phone's recogniser gives its own. */
export const recordingStats = (result: RecordingResult, ranMs: number, chime: boolean) => ({
  code: 0,
  openMs: result.openMs,
  speechMs: -1,
  ranMs,
  chime,
  rmsPeak: result.peakDb,
  hush: `recorded meter:${result.meter}`,
  segmented: true,
  segments: result.words,
  stretches: result.stretches,
});
