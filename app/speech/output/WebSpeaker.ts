import * as v from 'valibot';
import { oneAtATime } from '~/lib/async/oneAtATime';
import type { Clock } from '~/lib/time';
import { ClipCache, spokenClip } from './ClipCache';
import { ClipPlayer, type PlayerOperation, speechFrame } from './ClipPlayer';
import type { ReadReply } from './readReply';
import { VoicePlace } from './VoicePlace';

const speakHereBeatMs = 2_000;
const speakHereReportDelayMs = 120;
const framesRetryMs = 1_000;
/** The next sentence, or the end of the reply, comes sooner after the last one. */
const longestGapMs = 1_500;
/** A short break needs no words. */
const tellLossMs = 2_000;
const framesRetryCapMs = 30_000;

export interface WebSpeakerDeps {
  /** The server whose replies it plays. */
  server: string;
  audio: HTMLAudioElement;
  clock: Clock;
  /** The number of the last frame that was applied. */
  seq: { get(): number; set(number: number): void };
  openFrames(
    after: number,
    handlers: { onOpen(): void; onFrame(data: unknown): void },
    signal: AbortSignal,
  ): Promise<void>;
  fetchClip(text: string, voice: string): Promise<Blob>;
  /** Resolves to the status of the answer. */
  postState(state: Record<string, unknown>): Promise<number>;
  onClip(text: string): void;
  /** What follows has not come for a while, or can't come. */
  onSilence(failure?: unknown): void;
  /** The reply that is read, if the page knows already that it has this sentence. */
  findReply(sentence: string): ReadReply | null;
  /** Lets the server read on from a sentence. */
  readFrom(reply: ReadReply, sentence: number): Promise<boolean>;
  /** The reply at which another page was paused without the server's knowledge. */
  paused: ReadReply | null;
  /** When the user last asked for another reply, or for an end, in ms. */
  leftReplyAt(): number;
  /** It has begun or ended, or something else about it has changed. */
  onChange(): void;
}

/** The page as a server's remote player: applies the frames that it sends and reports back. It runs only once. */
export class WebSpeaker {
  private readonly deps: WebSpeakerDeps;
  private readonly clips: ClipCache;
  private readonly player: ClipPlayer;
  private readonly stopped = new AbortController();
  private retryMs = framesRetryMs;
  /** Whether the server's frames come. Without them, reports have no effect. */
  private isOpen = false;
  private cancelRetry?: () => void;
  /** Counts frames and openings of the stream: each makes this page the player again. */
  private claims = 0;
  /** The claim during which the server said that another player speaks. */
  private refusedClaim = -1;
  private reportDue = false;
  private place: VoicePlace | null = null;
  /** Sends the newest state. One report at a time, or a server that doesn't answer would use up all connections. */
  private readonly report = oneAtATime(() => this.sendReport());

  constructor(deps: WebSpeakerDeps) {
    this.deps = deps;
    this.clips = new ClipCache(deps.fetchClip);
    this.player = new ClipPlayer({
      ...deps,
      clips: this.clips,
      onClip: (sentence) => {
        this.place?.moveTo(sentence);
        deps.onClip(sentence);
      },
      onChange: () => this.onChange(),
    });
    if (!deps.paused) return;
    this.player.untold = { paused: true };
    this.place = new VoicePlace(deps.paused, deps.readFrom);
    this.place.noteBreak();
  }

  /** The reply at which it is paused without the server's knowledge. */
  get pausedReply(): ReadReply | null {
    return (this.player.untold?.paused && this.place?.present) || null;
  }

  get server(): string {
    return this.deps.server;
  }

  get isIdle(): boolean {
    return this.player.isIdle;
  }

  get isPlaying(): boolean {
    return this.player.isPlaying && !this.isRefused;
  }

  /** Whether its reading stands still: it is paused, or the server can't be reached for what follows. */
  get isWaiting(): boolean {
    const { isIdle, isPlaying } = this.player;
    return !isPlaying && (!isIdle || this.place?.isAhead === true) && !this.isRefused;
  }

  /** Whether another player speaks in its place. */
  private get isRefused(): boolean {
    return this.claims === this.refusedClaim;
  }

  /** Keeps it silent while another one speaks. */
  hold(on: boolean): void {
    this.player.hold(on);
  }

  start(): void {
    void this.followFrames();
    this.beat();
  }

  stop(): void {
    this.stopped.abort();
    this.player.apply({ op: 'stop' });
    this.clips.clear();
  }

  /** The user pauses it or lets it go on: here, or with the keys of a headset or of the system. */
  pressPause(on: boolean): void {
    this.player.setPaused(on);
    // At once, so that the server knows of it before the user's next command.
    void this.report();
  }

  /** Asks for the server's frames at once, if they are waited for: it is back. */
  reopen(): void {
    if (!this.cancelRetry) return;
    this.cancelRetry();
    this.cancelRetry = undefined;
    void this.followFrames();
  }

  private after(ms: number, job: () => void): () => void {
    return this.deps.clock.after(ms, () => this.stopped.signal.aborted || job());
  }

  private async followFrames(): Promise<void> {
    const handlers = {
      onOpen: () => {
        this.retryMs = framesRetryMs;
        this.place?.noteBreak();
        this.claim();
      },
      onFrame: (data: unknown) => this.applyFrame(data),
    };
    // A stream that fails is opened again just like one that ends.
    await this.deps.openFrames(this.deps.seq.get(), handlers, this.stopped.signal).catch(() => {});
    this.isOpen = false;
    this.cancelRetry = this.after(this.retryMs, () => this.reopen());
    this.retryMs = Math.min(framesRetryCapMs, this.retryMs * 2);
  }

  private applyFrame(data: unknown): void {
    const frame = v.safeParse(speechFrame, data);
    if (!frame.success || this.stopped.signal.aborted) return;
    const { ops, seq } = frame.output;
    for (const operation of ops) this.apply(operation);
    if (seq !== undefined) this.deps.seq.set(seq);
    this.claim();
  }

  /** A voice that stands still or is behind takes only the sentence that comes next, so that none is left out. */
  private apply(operation: PlayerOperation): void {
    const begins = operation.op === 'load' && !operation.mode.startsWith('append');
    if (this.place && (begins || operation.op === 'stop')) {
      const sentence = begins ? (spokenClip(operation.uri)?.text ?? '') : null;
      const step = this.place.follow(sentence, this.deps.leftReplyAt());
      if (step === 'ignores') return;
      if (step === 'appends' && begins) operation.mode = 'append-play';
      if (step === 'leaves') this.place = this.player.untold = null;
    }
    this.player.apply(operation);
  }

  private claim(): void {
    this.isOpen = true;
    this.claims++;
    void this.report();
  }

  private beat(): void {
    if (this.player.isPlaying || this.player.untold || this.place) void this.report();
    this.after(speakHereBeatMs, () => this.beat());
  }

  private onChange(): void {
    const { finished } = this.player;
    this.notePlace(this.player.stoppedAt);
    // The network may have stalled, and what was sent meanwhile comes all at once.
    if (finished) this.after(longestGapMs, () => this.player.finished === finished && this.noteLoss());
    this.deps.onChange();
    this.scheduleReport();
  }

  private notePlace(sentence: string): void {
    const reply = this.place || !sentence ? null : this.deps.findReply(sentence);
    if (reply) this.place = new VoicePlace(reply, this.deps.readFrom);
    if (this.place && this.player.finished) this.place.isHeard = true;
  }

  /** A burst of changes gives one report. */
  private scheduleReport(): void {
    if (this.reportDue) return;
    this.reportDue = true;
    this.after(speakHereReportDelayMs, () => {
      this.reportDue = false;
      void this.report();
    });
  }

  private async sendReport(): Promise<void> {
    const claim = this.claims;
    if (this.stopped.signal.aborted || this.isRefused) return;
    const { untold } = this.player;
    const status = await this.deps.postState({ ...this.player.report(), seq: this.deps.seq.get() });
    if (status === 409 && claim === this.claims) this.refusedClaim = claim;
    const isAway = status === 0 || status >= 500;
    if (isAway || !this.isOpen) {
      this.noteLoss();
      this.tellLoss();
      if (!isAway) this.reopen();
    } else if (this.place?.isAhead && !this.player.isPlaying && !this.isRefused) {
      await this.takeBack(this.place);
    } else if (claim === this.claims && untold === this.player.untold) {
      // A report about an older frame than the server's last has no effect.
      this.player.settle();
      // A voice that is behind reads on in its own time.
      if (!this.place?.isAhead || this.isRefused) this.place = null;
    }
    this.deps.onChange();
  }

  private async takeBack(place: VoicePlace): Promise<void> {
    if (place.isReturning) return;
    const outcome = await place.takeBack();
    if (outcome === 'returns' || place !== this.place) return;
    this.place = null;
    if (outcome === 'lost') return;
    this.player.untold = null;
    this.player.apply({ op: 'stop' });
  }

  /** Without the server, nobody knows whether more follows on what was the last sentence so far. */
  private noteLoss(): void {
    this.notePlace(this.player.finished);
    if (this.place) this.place.isAhead = true;
  }

  private tellLoss(): void {
    const { place } = this;
    if (!place?.lacksMore || place.isTold) return;
    place.isTold = true;
    this.after(tellLossMs, () => {
      if (this.place === place && place.lacksMore && !this.player.untold?.paused) this.deps.onSilence();
    });
  }
}
