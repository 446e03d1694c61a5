import * as v from 'valibot';
import { given, list, maybe, text } from '~/lib/data/fields';
import type { Clock } from '~/lib/time';
import { type ClipCache, spokenClip } from './ClipCache';

/** A number, which may come as text. */
const numberOr = (fallback: number) =>
  v.fallback(
    v.pipe(v.union([v.number(), v.pipe(v.string(), v.nonEmpty(), v.transform(Number))]), v.number(), v.finite()),
    fallback,
  );

const operation = v.variant('op', [
  v.object({ op: v.literal('load'), uri: v.string(), mode: text }),
  v.object({ op: v.picklist(['clear', 'stop', 'next', 'prev']) }),
  v.object({ op: v.picklist(['pos', 'remove']), i: numberOr(-1) }),
  v.object({ op: v.literal('seek'), t: numberOr(0) }),
  v.object({ op: v.picklist(['pause', 'mute']), on: given }),
  v.object({ op: v.literal('volume'), v: numberOr(100) }),
  v.object({ op: v.literal('speed'), v: numberOr(1) }),
]);

/** One thing that the server tells the page's player to do. */
export type PlayerOperation = v.InferOutput<typeof operation>;

/** A batch of operations from the server; those that this client does not know are left out. */
export const speechFrame = v.object({ ops: list(operation), seq: maybe(v.number()) });

const strayResumeMs = 250;
/** A sound that takes longer lets the server wait, too. */
const longestLoadMs = 1_000;
const refetchMs = 2_000;
/** The reading has stopped for so long that the user wants to know why. */
const tellSilenceMs = 5_000;
/** The server repeats a pause that was reported. That may come this long after the player went on. */
const longestEchoMs = 1_000;
const reportedEvents = 8;
const loggedEvents = ['loadstart', 'canplay', 'playing', 'waiting', 'stalled', 'pause', 'ended', 'error'];

interface ClipPlayerDeps {
  audio: HTMLAudioElement;
  clips: ClipCache;
  clock: Clock;
  /** Called when a clip is about to play, with its text if it has one. */
  onClip(text: string): void;
  /** Called after every change that the server should hear of. */
  onChange(): void;
  /** A sentence's sound has not come for a while. The reading goes on by itself once it does. */
  onSilence(failure?: unknown): void;
}

/** Plays a list of clips in one audio element, as the server's operations direct. */
export class ClipPlayer {
  /**
   * Set from when the voice stands still or goes on by itself until the server knows. If the user has pressed pause or
   * resume, that counts more than what the server says.
   */
  untold: { paused?: boolean } | null = null;

  private readonly deps: ClipPlayerDeps;
  private entries: string[] = [];
  private pos = -1;
  /** What the server says. */
  private paused = false;
  private held = false;
  private muted = false;
  private volume = 100;
  private speed = 1;
  private idle = true;
  /** The list ran to its end. */
  private eof = false;
  /** The clip being fetched. One that arrives when this has changed is not played. */
  private loading: Promise<string> | null = null;
  /** Set from when a sound does not come until one plays, with why the first request failed. */
  private silence: { failure: unknown } | null = null;
  private waitedUntil = Number.NEGATIVE_INFINITY;
  /** Where the clip that is loading begins. */
  private startAt = 0;
  private resumedOnce = false;
  private events: { ev: string; t: number; at: number }[] = [];

  constructor(deps: ClipPlayerDeps) {
    this.deps = deps;
    const { audio } = deps;
    for (const name of loggedEvents) audio.addEventListener(name, () => this.logEvent(name));
    for (const name of ['ended', 'error']) audio.addEventListener(name, () => this.isLoaded && this.advance());
    audio.addEventListener('pause', () => this.handlePause());
  }

  get isIdle(): boolean {
    return this.idle;
  }

  get isPlaying(): boolean {
    return !this.idle && !this.isPaused;
  }

  /** The sentence at which the voice stands still without the server's knowledge. */
  get stoppedAt(): string {
    return (this.untold && this.isPaused && this.sentence) || '';
  }

  /** The last sentence of the list, once that has been read to its end. */
  get finished(): string {
    return this.eof ? this.sentence : '';
  }

  private get sentence(): string {
    return spokenClip(this.entries[this.pos] ?? '')?.text ?? '';
  }

  /** Another server's reply is read first, or the sound has not come. */
  private get isWaiting(): boolean {
    return (this.held || this.silence !== null) && !this.idle;
  }

  /** Whether a pause may be the one that was reported while the player waited. */
  private get mayBeEcho(): boolean {
    return this.isWaiting || this.deps.clock.now() - this.waitedUntil < longestEchoMs;
  }

  private get isToPause(): boolean {
    return this.untold?.paused ?? this.paused;
  }

  /** What waits is reported as paused, so that its server waits too. */
  private get isPaused(): boolean {
    return this.isToPause || this.isWaiting;
  }

  /** Whether the element holds the current entry, and not still the one before. */
  private get isLoaded(): boolean {
    return !this.idle && !this.loading;
  }

  apply(operation: PlayerOperation): void {
    try {
      this.run(operation);
    } catch {
      // The element refuses some values, such as an extreme speed. The rest of the frame still applies.
    }
    this.deps.onChange();
  }

  /** The user pauses the player itself, or lets it go on. */
  setPaused(on: boolean): void {
    if (this.idle) return;
    this.untold = { paused: on };
    if (this.isLoaded) this.playOrPause();
    this.deps.onChange();
  }

  /** The server knows of what was `untold`. */
  settle(): void {
    this.paused = this.isToPause;
    this.untold = null;
  }

  /** Keeps the player silent, without forgetting anything, until it is called with false. */
  hold(on: boolean): void {
    if (on === this.held) return;
    this.held = on;
    if (this.isLoaded) this.playOrPause();
    this.deps.onChange();
  }

  /** The state as the server wants it reported. */
  report() {
    const { audio } = this.deps;
    const { pos, isPaused: paused, muted, volume, speed, idle, eof } = this;
    return {
      pos,
      count: this.entries.length,
      paused,
      muted,
      volume,
      speed,
      time_pos: idle ? -1 : this.loading ? 0 : audio.currentTime,
      duration: this.isLoaded && Number.isFinite(audio.duration) ? audio.duration : -1,
      idle,
      eof,
      extra: {
        app: 'web',
        el_paused: audio.paused,
        ready: audio.readyState,
        network: audio.networkState,
        error: audio.error ? `${audio.error.code} ${audio.error.message}`.trim() : null,
        src: audio.currentSrc.slice(0, 16),
        vis: globalThis.document?.visibilityState,
        events: this.events,
      },
    };
  }

  private run(operation: PlayerOperation): void {
    switch (operation.op) {
      case 'load':
        this.load(operation.uri, operation.mode);
        break;
      case 'clear':
        this.entries = this.entries.filter((_, index) => index === this.pos);
        this.pos = this.entries.length - 1;
        break;
      case 'stop':
        this.entries = [];
        this.halt(-1);
        break;
      case 'pos':
        this.goOrStop(operation.i);
        break;
      case 'next':
        this.goOrStop(this.pos + 1);
        break;
      case 'prev':
        this.goOrStop(this.pos - 1);
        break;
      case 'remove':
        this.remove(operation.i);
        break;
      case 'seek':
        this.seek(Math.max(0, operation.t));
        break;
      case 'pause':
        this.paused = operation.on && (this.paused || !this.mayBeEcho);
        if (this.isLoaded) this.playOrPause();
        break;
      case 'mute':
        this.muted = operation.on;
        this.applySound();
        break;
      case 'volume':
        this.volume = operation.v;
        this.applySound();
        break;
      case 'speed':
        // A new source starts at the default rate, so both are set.
        this.deps.audio.playbackRate = operation.v;
        this.deps.audio.defaultPlaybackRate = operation.v;
        this.speed = operation.v;
    }
  }

  private seek(seconds: number): void {
    // Until the new clip has come, the element still holds the one before.
    if (this.loading) this.startAt = seconds;
    else this.deps.audio.currentTime = seconds;
  }

  private load(uri: string, mode: string): void {
    const appends = mode === 'append' || mode === 'append-play';
    this.entries = appends ? [...this.entries, uri] : [uri];
    if (!appends || (mode === 'append-play' && this.idle)) this.goOrStop(this.entries.length - 1);
    else this.prefetch();
  }

  private remove(index: number): void {
    if (this.entries[index] === undefined) return;
    this.entries = this.entries.toSpliced(index, 1);
    if (index < this.pos) this.pos--;
    else if (index === this.pos && index < this.entries.length) this.goOrStop(index);
    else if (index === this.pos) this.halt(this.entries.length - 1);
  }

  /** Starts an entry. Before the first one the player halts; past the last one nothing happens. */
  private goOrStop(index: number): void {
    if (index < 0) this.halt(-1);
    const uri = this.entries[index];
    if (uri === undefined) return;
    this.pos = index;
    this.idle = false;
    this.eof = false;
    this.resumedOnce = false;
    this.startAt = 0;
    this.deps.audio.pause();
    this.fetch(uri);
  }

  /** Fetches an entry's sound until it comes. A sentence that was left out would count as heard. */
  private fetch(uri: string): void {
    const { clips, clock } = this.deps;
    const clip = clips.get(uri);
    const isAwaited = () => this.loading === clip;
    this.loading = clip;
    clock.after(longestLoadMs, () => isAwaited() && this.wait());
    clip.then(
      (source) => isAwaited() && this.begin(uri, source),
      (failure: unknown) => {
        if (!isAwaited()) return;
        this.wait(failure);
        clock.after(refetchMs, () => isAwaited() && this.fetch(uri));
      },
    );
  }

  private wait(failure?: unknown): void {
    if (this.silence) {
      this.silence.failure ??= failure;
      return;
    }
    const silence = { failure };
    this.silence = silence;
    this.untold = { ...this.untold };
    this.deps.clock.after(tellSilenceMs, () => {
      if (this.silence === silence && !this.isToPause && !this.held) this.deps.onSilence(silence.failure);
    });
    this.deps.onChange();
  }

  private begin(uri: string, source: string): void {
    this.loading = null;
    if (this.silence) this.waitedUntil = this.deps.clock.now();
    this.silence = null;
    this.deps.onClip(spokenClip(uri)?.text ?? '');
    this.deps.audio.src = source;
    this.deps.audio.currentTime = this.startAt;
    this.playOrPause();
    this.prefetch();
    this.deps.onChange();
  }

  private advance(): void {
    if (this.pos + 1 < this.entries.length) {
      this.goOrStop(this.pos + 1);
    } else {
      this.idle = true;
      this.eof = true;
      this.loading = null;
    }
    this.deps.onChange();
  }

  private halt(pos: number): void {
    const { audio } = this.deps;
    this.pos = pos;
    this.idle = true;
    this.eof = false;
    this.loading = null;
    this.silence = null;
    audio.pause();
    audio.removeAttribute('src');
    audio.load();
  }

  private prefetch(): void {
    const next = this.entries[this.pos + 1];
    if (next !== undefined) this.deps.clips.get(next).catch(() => {});
  }

  private applySound(): void {
    this.deps.audio.muted = this.muted;
    this.deps.audio.volume = Math.min(1, Math.max(0, this.volume / 100));
  }

  private playOrPause(): void {
    const { audio } = this.deps;
    if (this.isPaused) {
      audio.pause();
      return;
    }
    audio.play().catch((error: unknown) => {
      // The browser wants a press first. Reported as paused, the player offers the key for it.
      if (!(error instanceof DOMException) || error.name !== 'NotAllowedError') return;
      this.untold = { paused: true };
      this.deps.onChange();
    });
  }

  /** The system sometimes pauses the element. That is undone once per entry; a second time it is taken as meant. */
  private handlePause(): void {
    const { audio, clock } = this.deps;
    const isStray = () => this.isLoaded && !this.isPaused && audio.paused && !audio.ended;
    if (!isStray()) return;
    if (this.resumedOnce) this.untold = { paused: true };
    else clock.after(strayResumeMs, () => isStray() && this.playOrPause());
    this.resumedOnce = true;
    this.deps.onChange();
  }

  private logEvent(ev: string): void {
    const event = { ev, t: Math.round(this.deps.audio.currentTime * 100) / 100, at: this.deps.clock.now() };
    this.events = [...this.events, event].slice(-reportedEvents);
  }
}
