import { ApiError, refusalStatus } from '~/core/model/apiError';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { sleep, steadyNow } from '~/lib/time';

/** How long speech waits for a server that is away. */
const longestAwayMs = 300_000;
/** While the page is hidden, nobody tells that the server is back. */
const askAgainMs = 30_000;

export type Transcribe = (audio: Blob, server: string, signal: AbortSignal) => Promise<string>;

interface TranscriberEvents {
  /** How many stretches have no answer yet. */
  onWaiting(count: number): void;
  /** The words of a stretch, which may be none, and when it began. */
  onWords(text: string, speechAt?: number): void;
  onError(error: 'no-stt' | 'transcribe'): void;
}

const hasNoSpeechToText = (error: unknown) => refusalStatus(error) === 503;

/** Resolves when it is worth asking again after this failure. */
async function worthRetry(error: Error, signal: AbortSignal): Promise<void> {
  const waiting = new AbortController();
  const stop = whenWorthRetry(error, () => waiting.abort());
  await sleep(askAgainMs, AbortSignal.any([signal, waiting.signal]));
  stop();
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
    private readonly server: string,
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
      text = audio.size ? (await this.ask(audio, signal)).trim() : '';
    } catch (error) {
      if (signal.aborted) return;
      this.drop();
      this.events.onError(hasNoSpeechToText(error) ? 'no-stt' : 'transcribe');
      return;
    }
    if (signal.aborted) return;
    this.events.onWaiting(--this.waiting);
    this.blanksInARow = text ? 0 : this.blanksInARow + 1;
    if (text) this.words += 1;
    this.events.onWords(text, speechAt);
  }

  /**
   * Asks again whenever a server that is away may be back, and once after any other failure. Going on without the words would
   * leave a sentence out of a message that may then send itself.
   */
  private async ask(audio: Blob, signal: AbortSignal): Promise<string> {
    const giveUpAt = steadyNow() + longestAwayMs;
    let isLastTry = false;
    while (true) {
      try {
        return await this.transcribe(audio, this.server, signal);
      } catch (error) {
        const isAway = error instanceof ApiError && error.away !== undefined && steadyNow() < giveUpAt;
        if (hasNoSpeechToText(error) || (isLastTry && !isAway)) throw error;
        if (isAway) await worthRetry(error, signal);
        else isLastTry = true;
        if (signal.aborted) throw error;
      }
    }
  }
}
