import type { QuietListenResult } from '~/core/native/speech/listen';
import { isMicMissing, micFailure } from '~/core/native/speech/listen';
import { waitOn } from '~/lib/time';
import type { DictationDeps } from '~/speech/dictation/deps';
import type { Offered } from '~/speech/heard/offered';
import { type OwnWords, ownWords, withoutLines } from '~/speech/heard/readHeard';
import { type ListenLogLine, listenStats, wordsOf } from './hearingResults';
import { type Recording, recordingStats } from './Recording';

/** The quiet that closes the microphone. */
const silenceMs = 30_000;
/** What sounds like speech and has no words after this was none. */
const wordsWithinMs = 6_000;
const reopenWithinMs = 3_000;
const shortestPassMs = 250;

/** What the user said between two pauses. */
export interface Phrase {
  words: string;
  offered: Offered;
  confidence?: number;
  /** The user has gone on speaking since, so these words are not the whole message. */
  more?: boolean;
  /** The microphone has closed with it. */
  last?: boolean;
  /** Its end may be missing, or it may be the echo of a reply. */
  isDoubtful?: boolean;
}

export interface MicEvents {
  /** The microphone hears. It may be asked for long before. */
  onOpen(): void;
  /** Somebody speaks. A phrase follows, or `onNothing`. */
  onSpeech(): void;
  /** What shows until a phrase has its words: the words so far, or "…" while the server writes them down. */
  onLive(words: string): void;
  onPhrase(phrase: Phrase): void;
  /** What sounded like speech brought no words. */
  onNothing(): void;
  /** The seconds until the microphone closes for quiet; 0 while that is not near. */
  onClosing(seconds: number): void;
  /** The microphone is closed, but words may still be on their way. */
  onClosed(): void;
  /** All is over: nothing more was said, the microphone was closed, or it has failed. */
  onEnd(hasFailed: boolean): void;
}

export interface MicOptions {
  /** It goes on after a pause, until it is closed. */
  continuous: boolean;
  /** A recogniser that stops at a pause is opened again. */
  reopens: boolean;
  session?: string;
  /** It writes the words down. */
  server: string;
  /** Asks through the system's own dialog, where the recogniser heard nothing; empty to leave that out. */
  prompt: string;
  /** An earlier microphone of the same box, whose words come first. */
  after?: Promise<void>;
  /** What the user could answer now. */
  offered(): Offered;
  /** No other microphone was opened since. */
  hasMic(): boolean;
}

/** Whether a listen went wrong, as opposed to being ended by the user. */
const hasFailed = ({ error }: QuietListenResult) => Boolean(error) && error !== 'cancelled';

const isPositive = (figure: unknown) => typeof figure === 'number' && figure > 0;

/**
 * The open microphone of one dictation. It reports phrases, however the device hears them: recorded for the server to
 * write down, by a recogniser that goes on after a pause, or by one that stops there.
 */
export class OpenMic {
  readonly continuous: boolean;
  /** Resolves once the microphone is open again after a pause; absent while it stays open. */
  reopening?: Promise<void>;
  /** Resolves when all of its words have come. */
  readonly done: Promise<void>;
  private isOver = false;
  private stopAsked = false;
  private partial = '';
  private phrases = 0;
  /** A recogniser has noticed speech that has no words yet. */
  private isSpeaking = false;
  private cancelWordsTimer = () => {};
  /** The last phrase was doubtful. */
  private wasDoubtful = false;
  private recorder?: Recording;
  /** Why the recogniser stands in for a recording. */
  private recordingError?: string;
  /** From when the microphone opened, after each phrase, and when the user began to speak. */
  private readonly offers: { offered: Offered; at: number }[] = [];
  private readonly subscriptions: (() => void)[];

  constructor(
    private readonly deps: DictationDeps,
    private readonly options: MicOptions,
    private events: MicEvents,
  ) {
    const { listener } = deps;
    this.continuous = options.continuous;
    this.subscriptions = [
      listener.onReady(() => this.events.onOpen()),
      listener.onSpeech(() => this.hearSpeech()),
      listener.onPartial((words) => this.hearPartial(words)),
      () => this.cancelWordsTimer(),
    ];
    if (this.continuous) this.subscriptions.push(listener.onSegment((words) => this.hearSegment(words)));
    this.noteOffer();
    this.done = this.listen();
  }

  /** Closes the microphone. What was said up to now still arrives. */
  stop(): void {
    this.stopAsked = true;
    this.close('stop');
  }

  /** Closes the microphone and forgets what has no words yet. */
  cancel(): void {
    this.finish();
    this.close('cancel');
  }

  private close(how: 'stop' | 'cancel'): void {
    if (this.recorder) this.recorder[how]();
    else if (this.options.hasMic()) this.deps.listener[how]();
  }

  /** Closes the microphone for good. What was said still gets its words, which `keep` takes. */
  leave(keep: (words: string) => void, onLive: MicEvents['onLive'] = () => {}): void {
    const { partial } = this;
    const onPhrase = ({ words }: Phrase) => keep(words);
    const ignore = () => {};
    const others = { onOpen: ignore, onSpeech: ignore, onNothing: ignore, onClosing: ignore, onClosed: ignore };
    this.events = { ...others, onEnd: ignore, onLive, onPhrase };
    this.unsubscribe();
    if (this.recorder) this.stop();
    else {
      this.cancel();
      if (partial) keep(partial);
    }
  }

  private unsubscribe(): void {
    for (const stop of this.subscriptions.splice(0)) stop();
  }

  private finish(): void {
    this.isOver = true;
    this.unsubscribe();
  }

  private end(error?: string): void {
    this.finish();
    this.events.onEnd(micFailure(error) !== undefined);
  }

  private async listen(): Promise<void> {
    const { listener } = this.deps;
    const isRecorded = this.continuous && listener.mode() === 'transcribe' && listener.canRecord();
    const result = (isRecorded && (await this.record())) || (await this.recognise(true));
    if (this.isOver) return;
    if (this.phrases || result.stats?.segmented) this.takeRest(result);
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

  private noteOffer(at = this.deps.clock.now()): void {
    this.offers.push({ offered: this.options.offered(), at });
  }

  /** What of the heard words is the user's, and what it was said to. */
  private read(heard: string, speechAt = Number.POSITIVE_INFINITY) {
    const { clock, readAloudSince, linesSince } = this.deps;
    const begun = this.offers.findLast(({ at }) => at <= speechAt);
    const { offered = this.options.offered(), at = clock.now() } = begun ?? {};
    if (this.continuous) return { ...ownWords(heard, at, readAloudSince, offered), offered };
    // The lines go first: a single word after one could pass for a misheard part of it.
    const { words } = ownWords(withoutLines(heard, linesSince(at), offered), at, linesSince, offered);
    // Whoever answers may repeat what they were asked. Only what still sounds may have been heard in their place.
    const sounding = readAloudSince(clock.now());
    const { echo } = ownWords(words, at, () => sounding, offered);
    return { words, echo: echo && ('maybe' as const), offered };
  }

  /** A recogniser notices speech long before it has words. A recording tells that by itself. */
  private hearSpeech(): void {
    if (this.recorder || this.partial) return;
    this.noteOffer();
    this.isSpeaking = true;
    this.cancelWordsTimer();
    this.cancelWordsTimer = this.deps.clock.after(wordsWithinMs, () => {
      this.isSpeaking = false;
      this.events.onNothing();
    });
    this.events.onSpeech();
  }

  private hearPartial(heard: string): void {
    if (heard && !this.partial && !this.isSpeaking) this.noteOffer();
    this.cancelWordsTimer();
    const { words } = this.read(heard);
    if (heard) {
      this.partial = words;
      // Only the app, so far.
      this.isSpeaking ||= !words;
    }
    if (words) this.events.onSpeech();
    this.events.onLive(words);
  }

  private hearSegment(heard: string, { speechAt, ...details }: Partial<Phrase> & { speechAt?: number } = {}): void {
    if (this.isOver) return;
    const phrase = this.read(heard, speechAt);
    const outcome = phrase.words ? 'taken' : 'echo';
    if (heard.trim()) this.log({ outcome, text: heard });
    this.give({ ...phrase, ...details });
  }

  private give({ echo, ...phrase }: Phrase & OwnWords): void {
    this.partial = '';
    this.isSpeaking = false;
    this.cancelWordsTimer();
    if (echo === 'maybe') phrase.isDoubtful = true;
    this.wasDoubtful = phrase.isDoubtful === true;
    if (echo) this.deps.noteHearing(echo === 'sure' ? 'echo' : 'unsent');
    else if (phrase.isDoubtful && !this.stopAsked) this.deps.noteHearing('cut');
    if (phrase.words) {
      this.phrases += 1;
      this.events.onPhrase(phrase);
    } else if (!phrase.more) this.events.onNothing();
    // Only now: the live words kept the place of the phrase.
    if (!this.recorder) this.events.onLive('');
    this.noteOffer();
  }

  /** Records the user and has the server write it down. Undefined when that failed before any words came. */
  private async record(): Promise<QuietListenResult | undefined> {
    const { clock, listener } = this.deps;
    const startedAt = clock.now();
    let waiting = 0;
    const showWaiting = () => this.isOver || this.events.onLive(waiting ? '…' : '');
    this.recorder = listener.record({
      server: this.options.server,
      quietMs: silenceMs,
      after: this.options.after,
      onReady: () => {
        listener.cue('listen');
        this.events.onOpen();
      },
      onSpeech: (at) => {
        this.noteOffer(at);
        if (!this.isOver) this.events.onSpeech();
      },
      onClosing: (seconds) => this.isOver || this.events.onClosing(seconds ?? 0),
      onClosed: () => this.isOver || this.events.onClosed(),
      onCut: (count) => {
        const isNew = count > waiting;
        waiting = count;
        // The "…" keeps the place of the words until they come.
        if (isNew) showWaiting();
      },
      onSegment: (words, more, speechAt) => {
        this.hearSegment(words, { more, speechAt, isDoubtful: this.recorder?.figures.error !== undefined });
        showWaiting();
      },
    });
    const recorded = await this.recorder.done;
    this.recorder = undefined;
    if (!this.isOver) this.events.onLive('');
    const result = { text: '', error: recorded.error, stats: recordingStats(recorded, clock.now() - startedAt, true) };
    const failure = micFailure(recorded.error);
    const mayGoOn = (failure === 'notWritten' || isMicMissing(recorded.error)) && recorded.brokeOff && !recorded.words;
    if (!mayGoOn || this.isOver || this.stopAsked) return result;
    this.log({ outcome: 'error', error: `record_${recorded.error}` });
    // Words are lost, whereas without a microphone the recogniser may still find one.
    if (failure === 'notWritten') this.deps.noteHearing(failure);
    this.recordingError = recorded.error;
    return undefined;
  }

  /** Takes what a listener that reports phrases still had when it ended. */
  private takeRest(result: QuietListenResult): void {
    const { words, isCut } = wordsOf(result, this.partial);
    this.report(result, { rescued: words !== '', hadWords: words !== '' || this.phrases > 0 });
    if (words || !result.error) this.hearSegment(words, { isDoubtful: isCut });
    if (!this.isOver) this.end(result.error);
  }

  /** Takes the one result of a listener that stops at a pause: its words, the last partial ones, or the dialog's. */
  private async takeOnly(result: QuietListenResult): Promise<void> {
    const { prompt, reopens } = this.options;
    const { words, isCut } = wordsOf(result, this.partial);
    let heard = words;
    this.report(result, { text: heard, rescued: isCut });
    const failure = micFailure(result.error);
    if (
      !heard &&
      hasFailed(result) &&
      failure !== 'refused' &&
      result.error !== 'replaced' &&
      !this.stopAsked &&
      prompt
    ) {
      heard = (await this.deps.listener.listenWithPrompt(prompt)).trim();
      if (heard) this.deps.noteHearing('words');
    }
    if (this.isOver) return;
    // It has heard only the app, and the user is still to speak.
    const isEcho = heard !== '' && !this.continuous && !this.read(heard).words;
    if (isEcho && !this.stopAsked) {
      this.give(this.read(heard));
      return this.takeOnly(await this.recognise(false));
    }
    const goesOn = heard !== '' && reopens && !this.stopAsked;
    if (goesOn) this.reopening = this.opensSoon();
    if (heard) this.give({ ...this.read(heard), confidence: result.confidence, last: !goesOn, isDoubtful: isCut });
    if (this.isOver) return;
    if (goesOn) await this.listenAgain();
    else this.end(heard ? undefined : result.error);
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
    const { clock } = this.deps;
    let quietSince = clock.now();
    let error: string | undefined;
    while (!this.isOver && !this.stopAsked && clock.now() - quietSince < silenceMs) {
      const startedAt = clock.now();
      const result = await this.recognise(false);
      if (this.isOver) return;
      const { words, isCut } = wordsOf(result, this.partial);
      const phrase = this.read(words);
      this.report(result, { text: phrase.words });
      if (words || !result.error) this.give({ ...phrase, confidence: result.confidence, isDoubtful: isCut });
      error = result.error;
      if (error) break;
      if (phrase.words) quietSince = clock.now();
      else await waitOn(clock, Math.max(0, startedAt + shortestPassMs - clock.now()));
    }
    if (!this.isOver) this.end(error);
  }

  private log(line: Omit<ListenLogLine, 'at' | 'session' | 'server'>): void {
    const { session, server } = this.options;
    this.deps.log({ at: 'dictation', ...line, session, server });
  }

  /** Logs how a listen ended, and tells why the user wasn't heard. */
  private report(
    result: QuietListenResult,
    { text, rescued, hadWords = Boolean(text) }: { text?: string; rescued?: boolean; hadWords?: boolean },
  ): void {
    const { error, confidence, stats } = result;
    let outcome: ListenLogLine['outcome'] = hasFailed(result) ? 'error' : 'empty';
    if (text) outcome = rescued ? 'rescued' : 'taken';
    this.log({ outcome, text, error, confidence, ...listenStats(stats) });
    if (error === 'cancelled') return;
    const failure = text || rescued ? undefined : micFailure(error === 'unavailable' ? this.recordingError : error);
    // That was told with the words.
    if (failure === 'noMic' && this.wasDoubtful) return;
    if (failure) this.deps.noteHearing(failure);
    else if (hadWords) this.deps.noteHearing('words');
    else
      this.deps.noteHearing(isPositive(stats?.speechMs) || isPositive(stats?.stretches) ? 'heardNoWords' : 'nothing');
  }
}
