import * as v from 'valibot';
import { refusalStatus } from '~/core/model/apiError';
import { given, list, maybe, numeric, text } from '~/lib/data/fields';
import { type Clock, waitOn } from '~/lib/time';
import { type ClipCache, spokenClip } from './ClipCache';

const numberOr = (fallback: number) => v.fallback(numeric, fallback);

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

/** Whether it replaces what is read, and doesn't add to it. */
export const beginsReply = (one: PlayerOperation) => one.op === 'load' && !one.mode.startsWith('append');

/** A batch of operations from the server; those that this client does not know are left out. */
export const speechFrame = v.object({ ops: list(operation), seq: maybe(v.number()) });

const strayResumeMs = 250;
const refetchMs = 2_000;
/** A sound that takes longer is waited for. */
const shortLoadMs = 300;
/** The reading has stopped for so long that the user wants to know why. */
const tellSilenceMs = 5_000;
/** If the server refuses a sentence, so many of those after it tell whether it makes any sounds. */
const neighbours = 3;
/** Without any after it, it counts as ended once the server has refused it so often: for about a minute. */
const mostRefusals = 30;
const reportedEvents = 8;
const loggedEvents = ['loadstart', 'canplay', 'playing', 'waiting', 'stalled', 'pause', 'ended', 'error'];

/** Whether the server itself has answered that it doesn't make this sound. */
const isRefusal = (error: unknown) => Boolean(refusalStatus(error));

interface ClipPlayerDeps {
  audio: HTMLAudioElement;
  clips: ClipCache;
  clock: Clock;
  /** Called when a clip is about to play, with its text if it has one. */
  onClip(text: string): void;
  /** Called after every change that the server should hear of. */
  onChange(): void;
  /** A sentence's sound has not come for a while, with the last failure, if any. The reading goes on by itself once it does. */
  onSilence(failure?: unknown): void;
}

/** Where the voice is. */
interface Place {
  /** Empty where nothing is read. */
  sentence: string;
  /** At least half of it was said. While it is paused, or its length isn't known, it is not: better twice than never. */
  isSaid: boolean;
}

/** The entry that plays, or is to. Each has its own, so what comes for another one is known. */
interface Playing {
  isLoading: boolean;
  /** When that began. */
  since: number;
  /** Where its sound begins, in seconds. */
  startAt: number;
  /** The system has paused it, which was undone. */
  wasResumed: boolean;
}

/** Plays a list of clips in one audio element, as the server's operations direct. */
export class ClipPlayer {
  /** What the user has pressed here, until the server has accepted a report of it. It counts more than what the server says. */
  pressed?: boolean;

  private readonly deps: ClipPlayerDeps;
  private entries: string[] = [];
  private pos = -1;
  /** What the server says. */
  private paused = false;
  private held = false;
  private muted = false;
  private volume = 100;
  private speed = 1;
  /** Absent while the player is idle. */
  private playing?: Playing;
  /** The list ran to its end. */
  private eof = false;
  /** The last sound that was needed has come. */
  private hasSound = false;
  private events: { ev: string; t: number; at: number }[] = [];

  constructor(deps: ClipPlayerDeps) {
    this.deps = deps;
    const { audio } = deps;
    for (const name of loggedEvents) audio.addEventListener(name, () => this.logEvent(name));
    for (const name of ['ended', 'error']) audio.addEventListener(name, () => this.isLoaded && this.advance());
    audio.addEventListener('pause', () => this.handlePause());
  }

  get isIdle(): boolean {
    return !this.playing;
  }

  get isPaused(): boolean {
    return this.pressed ?? this.paused;
  }

  /** How long the voice has waited for the present sound, in ms. */
  get waitedMs(): number {
    return this.playing?.isLoading ? this.deps.clock.now() - this.playing.since : 0;
  }

  get place(): Place {
    const { currentTime, duration } = this.deps.audio;
    return {
      sentence: spokenClip(this.entries[this.pos] ?? '')?.text ?? '',
      isSaid: this.eof || (this.isLoaded && !this.isPaused && currentTime >= duration / 2),
    };
  }

  /** What is held is reported as paused, so that its server waits too. */
  private get isSilent(): boolean {
    return this.isPaused || this.held;
  }

  /** Whether the element holds the current entry, and not still the one before. */
  private get isLoaded(): boolean {
    return this.playing?.isLoading === false;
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
  press(on: boolean): void {
    if (this.isIdle) return;
    this.pressed = on;
    this.playOrPause();
    this.deps.onChange();
  }

  /** The server knows what was pressed. */
  settle(): void {
    this.paused = this.isPaused;
    this.pressed = undefined;
  }

  /** Keeps the player silent while another server speaks, without forgetting anything. */
  hold(on: boolean): void {
    if (on === this.held) return;
    this.held = on;
    this.playOrPause();
    this.deps.onChange();
  }

  /** The state as the server wants it reported. */
  report() {
    const { audio } = this.deps;
    const { pos, isSilent: paused, muted, volume, speed, isIdle: idle, isLoaded, eof } = this;
    return {
      pos,
      count: this.entries.length,
      paused,
      muted,
      volume,
      speed,
      time_pos: idle ? -1 : isLoaded ? audio.currentTime : 0,
      duration: isLoaded && Number.isFinite(audio.duration) ? audio.duration : -1,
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
        // While the player is held, this may repeat what it has reported.
        if (!operation.on || !this.held) this.paused = operation.on;
        this.playOrPause();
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
    if (this.playing?.isLoading) this.playing.startAt = seconds;
    else this.deps.audio.currentTime = seconds;
  }

  private load(uri: string, mode: string): void {
    const appends = mode === 'append' || mode === 'append-play';
    this.entries = appends ? [...this.entries, uri] : [uri];
    if (!appends || (mode === 'append-play' && this.isIdle)) this.goOrStop(this.entries.length - 1);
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
    this.eof = false;
    this.playing = { isLoading: true, since: this.deps.clock.now(), startAt: 0, wasResumed: false };
    this.deps.audio.pause();
    void this.fetch(uri, this.playing);
  }

  /** Fetches an entry's sound, and goes on doing so while the server is away. A sentence that it refuses is left out. */
  private async fetch(uri: string, playing: Playing): Promise<void> {
    const { clips, clock, onSilence, onChange } = this.deps;
    let failure: unknown;
    let refusals = 0;
    const isAwaited = () => this.playing === playing && playing.isLoading;
    clock.after(shortLoadMs, () => isAwaited() && onChange());
    clock.after(tellSilenceMs, () => {
      if (!isAwaited()) return;
      if (!this.isSilent) onSilence(failure);
      onChange();
    });
    do {
      const source = await clips.get(uri).catch((error: unknown) => {
        failure = error;
      });
      if (!isAwaited()) return;
      if (source !== undefined) return this.begin(uri, source, playing);
      refusals = isRefusal(failure) ? refusals + 1 : 0;
      if (refusals === 1) continue;
      if (refusals && (await this.canLeaveOut(refusals))) return isAwaited() ? this.advance() : undefined;
      await waitOn(clock, refetchMs);
    } while (isAwaited());
  }

  /** Whether the server makes sounds at all, but for the present sentence. Without others, only time can tell. */
  private async canLeaveOut(refusals: number): Promise<boolean> {
    const next = this.entries.slice(this.pos + 1, this.pos + 1 + neighbours);
    const hadSound = this.hasSound;
    this.hasSound = false;
    if (!next.length) return hadSound || refusals > mostRefusals;
    return Promise.any(next.map((uri) => this.deps.clips.get(uri))).then(
      () => true,
      () => false,
    );
  }

  private begin(uri: string, source: string, playing: Playing): void {
    const { audio, onClip, onChange } = this.deps;
    playing.isLoading = false;
    this.hasSound = true;
    onClip(spokenClip(uri)?.text ?? '');
    audio.src = source;
    audio.currentTime = playing.startAt;
    this.playOrPause();
    this.prefetch();
    onChange();
  }

  private advance(): void {
    if (this.pos + 1 < this.entries.length) {
      this.goOrStop(this.pos + 1);
    } else {
      this.playing = undefined;
      this.eof = true;
    }
    this.deps.onChange();
  }

  private halt(pos: number): void {
    const { audio } = this.deps;
    this.pos = pos;
    this.playing = undefined;
    this.eof = false;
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
    if (!this.isLoaded) return;
    if (this.isSilent) {
      audio.pause();
      return;
    }
    audio.play().catch((error: unknown) => {
      // The browser wants a press first. Reported as paused, the player offers the key for it.
      if (error instanceof DOMException && error.name === 'NotAllowedError') this.press(true);
    });
  }

  /** The system sometimes pauses the element. That is undone once per entry; a second time it is taken as meant. */
  private handlePause(): void {
    const { deps, playing } = this;
    const { audio, clock } = deps;
    const isStray = () => this.isLoaded && !this.isSilent && audio.paused && !audio.ended;
    if (!playing || !isStray()) return;
    if (playing.wasResumed) this.press(true);
    else clock.after(strayResumeMs, () => isStray() && this.playOrPause());
    playing.wasResumed = true;
    this.deps.onChange();
  }

  private logEvent(ev: string): void {
    const event = { ev, t: Math.round(this.deps.audio.currentTime * 100) / 100, at: this.deps.clock.now() };
    this.events = [...this.events, event].slice(-reportedEvents);
  }
}
