import { statusOf } from '~/core/net/apiError';

export type Transcribe = (audio: Blob, signal: AbortSignal) => Promise<string>;

interface TranscriberEvents {
  /** How many stretches have no answer yet. */
  onWaiting(count: number): void;
  /** The words of a stretch, which may be none, and when it began. */
  onWords(text: string, speechAt?: number): void;
  onError(error: 'no-stt' | 'transcribe'): void;
}

/** Has stretches of speech written down one at a time, in the order in which they were spoken. */
export class Transcriber {
  /** Stretches sent, and those that came back with words. */
  stretches = 0;
  words = 0;
  blanksInARow = 0;
  waiting = 0;
  private readonly dropped = new AbortController();

  constructor(
    private readonly transcribe: Transcribe,
    private readonly events: TranscriberEvents,
    /** Resolves once everything added so far has its answer. The first stretch waits for the promise given here. */
    public drained: Promise<unknown> = Promise.resolve(),
  ) {}

  /** Takes audio that the recorder may still be delivering, so that waiting for the queue includes it. */
  add(audio: Promise<Blob>, speechAt?: number): void {
    if (this.dropped.signal.aborted) return;
    this.events.onWaiting(++this.waiting);
    this.drained = this.drained.then(() => this.writeDown(audio, speechAt));
  }

  /** Forgets what waits, and the answer that is on its way. */
  drop(): void {
    this.dropped.abort();
  }

  private async writeDown(delivered: Promise<Blob>, speechAt?: number): Promise<void> {
    const { signal } = this.dropped;
    let text: string;
    try {
      const audio = await delivered;
      if (signal.aborted) return;
      if (audio.size) this.stretches += 1;
      text = audio.size ? (await this.askAtMostTwice(audio, signal)).trim() : '';
    } catch (error) {
      if (signal.aborted) return;
      this.drop();
      this.events.onError(statusOf(error) === 503 ? 'no-stt' : 'transcribe');
      return;
    }
    if (signal.aborted) return;
    this.events.onWaiting(--this.waiting);
    this.blanksInARow = text ? 0 : this.blanksInARow + 1;
    if (text) this.words += 1;
    this.events.onWords(text, speechAt);
  }

  /** Going on after a failure would leave a sentence out of a message that may then send itself. */
  private askAtMostTwice(audio: Blob, signal: AbortSignal): Promise<string> {
    return this.transcribe(audio, signal).catch((error) => {
      if (signal.aborted || statusOf(error) === 503) throw error;
      return this.transcribe(audio, signal);
    });
  }
}
