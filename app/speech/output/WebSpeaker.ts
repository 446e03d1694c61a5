import * as v from 'valibot';
import { oneAtATime } from '~/lib/async/oneAtATime';
import type { Clock } from '~/lib/time';
import { ClipCache, ClipPlayer, speechFrame } from './ClipPlayer';

const speakHereBeatMs = 2_000;
const speakHereReportDelayMs = 120;
const framesRetryMs = 1_000;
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
  /** A sentence's sound has not come for a while. */
  onSilence(failure?: unknown): void;
  /**
   * The voice has stopped at a sentence, or after one that was `heard`, and the server can't be told, so it may read on.
   * Returns what takes it back there once it can be reached.
   */
  onLost(sentence: string, heard: boolean): () => void;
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
  /** Counts frames and openings of the stream: each makes this page the player again. */
  private claims = 0;
  /** The claim during which the server said that another player speaks. */
  private refusedClaim = -1;
  private reportDue = false;
  private takeBack?: () => void;
  /** Sends the newest state. One report at a time, or a server that doesn't answer would use up all connections. */
  private readonly report = oneAtATime(() => this.sendReport());

  constructor(deps: WebSpeakerDeps) {
    this.deps = deps;
    this.clips = new ClipCache(deps.fetchClip);
    this.player = new ClipPlayer({ ...deps, clips: this.clips, onChange: () => this.onChange() });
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
    return !isPlaying && (!isIdle || this.takeBack !== undefined) && !this.isRefused;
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
  }

  /** The user has asked for another reply, which is not to stay paused. */
  forgetPress(): void {
    this.player.untoldPress = null;
  }

  private after(ms: number, job: () => void): void {
    this.deps.clock.after(ms, () => this.stopped.signal.aborted || job());
  }

  private async followFrames(): Promise<void> {
    const handlers = {
      onOpen: () => {
        this.retryMs = framesRetryMs;
        this.claim();
      },
      onFrame: (data: unknown) => this.applyFrame(data),
    };
    // A stream that fails is opened again just like one that ends.
    await this.deps.openFrames(this.deps.seq.get(), handlers, this.stopped.signal).catch(() => {});
    this.after(this.retryMs, () => void this.followFrames());
    this.retryMs = Math.min(framesRetryCapMs, this.retryMs * 2);
  }

  private applyFrame(data: unknown): void {
    const frame = v.safeParse(speechFrame, data);
    if (!frame.success || this.stopped.signal.aborted) return;
    const { ops, seq } = frame.output;
    for (const operation of ops) this.player.apply(operation);
    if (seq !== undefined) this.deps.seq.set(seq);
    this.claim();
  }

  private claim(): void {
    this.claims++;
    void this.report();
  }

  private beat(): void {
    if (this.player.isPlaying || this.player.untoldPress) void this.report();
    this.after(speakHereBeatMs, () => this.beat());
  }

  private onChange(): void {
    this.deps.onChange();
    this.scheduleReport();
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
    const { stoppedAt, finished, untoldPress } = this.player;
    const status = await this.deps.postState({ ...this.player.report(), seq: this.deps.seq.get() });
    const isCutOff = status === 0 || status >= 500;
    // Without the server, nobody knows whether more follows on what was the last sentence so far.
    if (isCutOff && (stoppedAt || finished)) this.takeBack ??= this.deps.onLost(stoppedAt || finished, !stoppedAt);
    const { takeBack } = this;
    if (!isCutOff) this.takeBack = undefined;
    if (status === 409 && claim === this.claims) this.refusedClaim = claim;
    // A report about an older frame than the server's last has no effect.
    const isTold = !isCutOff && !takeBack && claim === this.claims;
    if (isTold && untoldPress === this.player.untoldPress) this.player.untoldPress = null;
    if (!isCutOff) takeBack?.();
    this.deps.onChange();
  }
}
