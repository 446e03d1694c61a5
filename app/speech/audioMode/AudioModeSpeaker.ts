import { refusalStatus } from '~/core/model/apiError';
import { applyChosenSpeaker } from '~/core/native/speech/audioDevices';
import { newAudio } from '~/lib/dom/newAudio';
import { createStore } from '~/lib/store';
import type { Clock } from '~/lib/time';

const clipTimeoutMs = 6_000;
const clipCacheSize = 12;
/** The server has no clips, or none for this user. */
const hasNoClips = (error: unknown) => [403, 404, 503].includes(refusalStatus(error) ?? 0);

/** The object URL of a clip; null when there is none. */
type Clip = Promise<string | null>;

const isSound = ({ size, type }: Blob) => size > 0 && (!type || /audio|mpeg|octet/.test(type));
const release = (clip: Clip) => void clip.then((url) => url && URL.revokeObjectURL(url));

/** How long a synthesis without voices may take to begin, and how long if it says that it is speaking. */
const voicelessMs = { silent: 2_000, speaking: 10_000 };
let hasFailed = false;

/** Absent in many web views. On a computer without voices, Firefox has one that says nothing, and crashes when it is cancelled. */
export function synthesis(): SpeechSynthesis | undefined {
  const { speechSynthesis } = globalThis;
  return hasFailed && !speechSynthesis?.getVoices().length ? undefined : speechSynthesis;
}

/**
 * The last few lines, each in the voice of its server. A line is fetched once, however often it is asked for. After a
 * failure it is fetched again only where the page has no voice of its own to say it with.
 */
export class LineClips {
  /** By server and text. */
  private readonly clips = new Map<string, Clip>();
  /** The servers that make no clips. */
  private readonly off = new Set<string>();

  constructor(
    private readonly fetchClip: (text: string, signal: AbortSignal, server: string) => Promise<Blob>,
    private readonly clock: Clock,
    /** Whether a server leaves its requests unanswered. */
    private readonly isAway = (_server: string) => false,
  ) {}

  async get(text: string, server: string): Clip {
    const key = `${server} ${text}`;
    const known = this.clips.get(key);
    if (!known && synthesis() && (this.off.has(server) || this.isAway(server))) return null;
    const clip = known ?? this.load(text, server);
    // Put last, so that the clip that is about to play is not the next to be released.
    this.clips.delete(key);
    this.clips.set(key, clip);
    const [oldest] = this.clips;
    if (oldest && this.clips.size > clipCacheSize) {
      this.clips.delete(oldest[0]);
      release(oldest[1]);
    }
    const url = await clip;
    if (!url && !synthesis() && this.clips.get(key) === clip) this.clips.delete(key);
    return url;
  }

  clear(): void {
    for (const clip of this.clips.values()) release(clip);
    this.clips.clear();
  }

  private async load(text: string, server: string): Clip {
    const request = new AbortController();
    const cancelTimeout = this.clock.after(clipTimeoutMs, () => request.abort());
    try {
      const blob = await this.fetchClip(text, request.signal, server);
      return isSound(blob) ? URL.createObjectURL(blob) : null;
    } catch (error) {
      if (hasNoClips(error)) this.off.add(server);
      return null;
    } finally {
      cancelTimeout();
    }
  }
}

export type SpeakerState = 'idle' | 'loading' | 'speaking' | 'paused';

/** What happens to a line. A line that is cut off tells nothing more. */
export interface LineEvents {
  /** It begins to sound, or can't be spoken. */
  onBegin?(): void;
  /** It is over, or can't be spoken. */
  onEnd?(): void;
}

/** A part of a line. Without a language, it is in the user's. */
interface Piece {
  text: string;
  lang?: string;
}

interface Line extends LineEvents {
  pieces: readonly Piece[];
  /** Kept here because Chromium sends no events for one that nothing refers to. */
  utterances?: SpeechSynthesisUtterance[];
}

/**
 * Says one line at a time: in the voice of the line's server where that offers one, otherwise in the page's own. The server
 * can be left out if all clips come from the same one.
 */
export class AudioModeSpeaker {
  readonly state = createStore<SpeakerState>('idle');
  private readonly audio = newAudio();
  private engine: 'clip' | 'web' | null = null;
  /** What is being said. Whatever belongs to an earlier line is ignored. */
  private line: Line | null = null;

  constructor(private readonly clips: LineClips) {}

  prefetch(text: string, server = ''): void {
    if (text) void this.clips.get(text, server);
  }

  /** Cuts off the line before. */
  say(words: string | readonly Piece[], events: LineEvents = {}, server = ''): void {
    this.halt();
    const pieces = typeof words === 'string' ? [{ text: words }] : words;
    const line: Line = { ...events, pieces };
    this.line = line;
    this.state.set('loading');
    // The user may have chosen another one since the last line.
    void applyChosenSpeaker(this.audio);
    const text = pieces.map((piece) => piece.text).join('');
    void this.clips.get(text, server).then((url) => {
      if (line !== this.line) return;
      if (url) this.playClip(url, line);
      else this.synthesise(line);
    });
  }

  halt(): void {
    this.line = null;
    this.engine = null;
    this.stopClip();
    synthesis()?.cancel();
    this.state.set('idle');
  }

  pause(): void {
    const state = this.state.get();
    if (state !== 'loading' && state !== 'speaking') return;
    if (state === 'loading') this.halt();
    else if (this.engine === 'clip') this.audio.pause();
    else synthesis()?.pause();
    this.state.set('paused');
  }

  /** False when there is nothing to go on with. */
  resume(): boolean {
    if (this.state.get() !== 'paused' || !this.engine) return false;
    if (this.engine === 'clip') this.audio.play().catch(() => {});
    else synthesis()?.resume();
    this.state.set('speaking');
    return true;
  }

  dispose(): void {
    this.halt();
    this.clips.clear();
  }

  private playClip(url: string, line: Line): void {
    const { audio } = this;
    // A broken clip both fires an error and rejects `play`; the line is said only once.
    const isPlayingThis = () => line === this.line && this.engine === 'clip';
    const fallBack = () => isPlayingThis() && this.synthesise(line);
    this.engine = 'clip';
    audio.onended = () => this.finish(line);
    audio.onerror = fallBack;
    audio.src = url;
    audio.play().then(() => isPlayingThis() && this.begin(line), fallBack);
  }

  private stopClip(): void {
    this.audio.onended = null;
    this.audio.onerror = null;
    this.audio.pause();
  }

  private synthesise(line: Line): void {
    this.stopClip();
    const speech = synthesis();
    if (!speech) {
      this.finish(line);
      return;
    }
    const userLanguage = document.documentElement.lang || navigator.language || 'en';
    const spoken = line.pieces.filter(({ text }) => text.trim());
    const fail = () => {
      if (line !== this.line) return;
      hasFailed = true;
      this.finish(line);
    };
    const utterances = spoken.map(({ text, lang = userLanguage }, at) => {
      const utterance = new SpeechSynthesisUtterance(text);
      utterance.lang = lang;
      utterance.onstart = () => line === this.line && this.begin(line);
      const end = () => line === this.line && this.finish(line);
      utterance.onerror = fail;
      if (at === spoken.length - 1) utterance.onend = end;
      return utterance;
    });
    line.utterances = utterances;
    this.engine = 'web';
    speech.cancel();
    // Cancelling does not undo a pause, and a paused synthesis would only queue the line.
    speech.resume();
    for (const utterance of utterances) speech.speak(utterance);
    // Firefox tells only of the first failure since its start. Chrome on Android may list no voices, and yet be about to begin.
    // It says that it is speaking even if it never does: only the `start` event, which ends the loading, tells of a sound.
    const failIfStuck = () => this.state.get() === 'loading' && !speech.getVoices().length && fail();
    setTimeout(() => speech.speaking || failIfStuck(), voicelessMs.silent);
    setTimeout(failIfStuck, voicelessMs.speaking);
  }

  private begin(line: Line): void {
    this.state.set('speaking');
    line.onBegin?.();
    line.onBegin = undefined;
  }

  private finish(line: Line): void {
    this.halt();
    line.onBegin?.();
    line.onEnd?.();
  }
}
