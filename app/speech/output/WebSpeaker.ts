import * as v from 'valibot';
import { oneAtATime } from '~/lib/async/oneAtATime';
import type { Clock } from '~/lib/time';
import { ClipCache } from './ClipCache';
import { beginsReply, ClipPlayer, speechFrame } from './ClipPlayer';
import type { ReadReply } from './readReply';

const speakHereBeatMs = 2_000;
const speakHereReportDelayMs = 120;
const framesRetryMs = 1_000;
const framesRetryCapMs = 30_000;
/** Servers say something more often than that. */
const deadStreamMs = 60_000;
const [shortestWaitMs, longestWaitMs] = [250, 5_000];
/** After a break, a server may need so long to send what it reads. */
const catchUpMs = 2_000;

export interface WebSpeakerDeps {
  /** The server whose replies it plays. */
  server: string;
  audio: HTMLAudioElement;
  clock: Clock;
  /** The number of the last frame that was applied. */
  seq: { get(): number; set(number: number): void };
  openFrames(
    after: number,
    handlers: { onOpen(): void; onBytes(): void; onFrame(data: unknown): void },
    signal: AbortSignal,
  ): Promise<void>;
  fetchClip(text: string, voice: string): Promise<Blob>;
  /** Resolves to the status of the answer. */
  postState(state: Record<string, unknown>): Promise<number>;
  onClip(text: string): void;
  /** A sentence's sound has not come for a while. */
  onSilence(failure?: unknown): void;
  /** The reply that is read, if the page knows that it has this sentence. */
  findReply(sentence: string): ReadReply | null;
  /** Lets the server read on from a sentence. */
  goToSentence(reply: ReadReply, sentence: number): void;
  markUnheard(reply: ReadReply): void;
  /** It has begun or ended, or something else about it has changed. */
  onChange(): void;
}

/** The page as a server's remote player: applies the frames that it sends and reports back. It runs only once. */
export class WebSpeaker {
  private readonly deps: WebSpeakerDeps;
  private readonly clips: ClipCache;
  private readonly player: ClipPlayer;
  private readonly stopped = new AbortController();
  private stream = new AbortController();
  /** When the stream last brought something. */
  private heardAt = 0;
  private retryMs = framesRetryMs;
  private cancelRetry?: () => void;
  /** The server has said that another player speaks. The next frame makes this page the player again. */
  private isElsewhere = false;
  private reportDue = false;
  /** The server has not taken the last report. */
  private isUntold = false;
  /** What was read when the frames broke off, until the server has said what it reads now, or has had the time to. */
  private interrupted: ReadReply | null = null;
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

  /** Whether it reads, or is about to. One whose sound doesn't come must not hold up the others. */
  get isBusy(): boolean {
    return this.state !== 'silent' && this.player.waitedMs < longestWaitMs;
  }

  /** Since when it waits for a sound, in ms; 0 while it doesn't. */
  get waitsSince(): number {
    const { waitedMs } = this.player;
    return waitedMs < shortestWaitMs ? 0 : this.deps.clock.now() - waitedMs;
  }

  /** What it does with the server's reply. */
  get state(): 'reads' | 'paused' | 'silent' {
    if (this.player.isIdle || this.isElsewhere) return 'silent';
    return this.player.isPaused ? 'paused' : 'reads';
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
    this.player.press(on);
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
    this.stream = new AbortController();
    const noteBytes = () => {
      this.heardAt = this.deps.clock.now();
    };
    noteBytes();
    const handlers = {
      onBytes: noteBytes,
      onOpen: () => {
        this.retryMs = framesRetryMs;
        this.isElsewhere = false;
        this.after(catchUpMs, () => {
          this.interrupted = null;
        });
        void this.report();
      },
      onFrame: (data: unknown) => this.applyFrame(data),
    };
    // A stream that fails is opened again just like one that ends.
    const signal = AbortSignal.any([this.stopped.signal, this.stream.signal]);
    await this.deps.openFrames(this.deps.seq.get(), handlers, signal).catch(() => {});
    this.interrupted ??= this.deps.findReply(this.player.place.sentence);
    this.cancelRetry = this.after(this.retryMs, () => this.reopen());
    this.retryMs = Math.min(framesRetryCapMs, this.retryMs * 2);
  }

  private applyFrame(data: unknown): void {
    const frame = v.safeParse(speechFrame, data);
    if (!frame.success || this.stopped.signal.aborted) return;
    const { ops, seq } = frame.output;
    if (this.interrupted) this.catchUp(this.interrupted, this.player.place);
    this.interrupted = null;
    // Whoever plays another reply means that to sound, also if the server hasn't acknowledged the pause of the last one yet.
    if (!this.isUntold && ops.some(beginsReply)) this.player.pressed = undefined;
    for (const operation of ops) this.player.apply(operation);
    if (seq !== undefined) this.deps.seq.set(seq);
    this.isElsewhere = false;
    void this.report();
  }

  /**
   * The server may have read on while it didn't hear of this page. What the voice has not said is read then, or stays unheard.
   * Frames that were missed come all at once.
   */
  private catchUp(reply: ReadReply, { sentence, isSaid }: ClipPlayer['place']): void {
    const { sentences } = reply;
    const at = sentences.indexOf(sentence, reply.at);
    const next = at + Number(isSaid);
    const isRead = () => sentences.includes(this.player.place.sentence);
    if (next >= sentences.length) return;
    this.after(speakHereReportDelayMs, () => {
      const now = sentences.indexOf(this.player.place.sentence, at);
      if (now > next) this.deps.goToSentence(reply, next);
      else if (now < 0) this.after(catchUpMs, () => isRead() || this.deps.markUnheard(reply));
    });
  }

  private beat(): void {
    const { state } = this;
    if (state === 'reads' || this.player.pressed !== undefined || this.isUntold) void this.report();
    // A connection may die unnoticed, as while a laptop sleeps.
    if (state !== 'reads' && this.deps.clock.now() - this.heardAt > deadStreamMs) this.stream.abort();
    this.after(speakHereBeatMs, () => this.beat());
  }

  /** A burst of changes gives one report. */
  private onChange(): void {
    this.deps.onChange();
    if (this.reportDue) return;
    this.reportDue = true;
    this.after(speakHereReportDelayMs, () => {
      this.reportDue = false;
      void this.report();
    });
  }

  private async sendReport(): Promise<void> {
    if (this.stopped.signal.aborted || this.isElsewhere) return;
    const { player, deps } = this;
    const { pressed } = player;
    const seq = deps.seq.get();
    const status = await deps.postState({ ...player.report(), seq });
    this.isUntold = status === 0 || status >= 500;
    // A report about an older frame than the server's last has no effect.
    if (this.stopped.signal.aborted || seq !== deps.seq.get()) return;
    this.isElsewhere = status === 409;
    if (this.isElsewhere) player.pressed = undefined;
    else if (status >= 200 && status < 300 && pressed === player.pressed) player.settle();
    deps.onChange();
  }
}
