import type { ReadReply } from './readReply';

/** So often a server is called back to one sentence. It may go on each time before it hears of a pause. */
const mostTries = 3;

/**
 * Where the voice is in a reply, from when it stands still or falls behind without the server's knowledge until both are at
 * the same place again. Meanwhile the server may read on.
 */
export class VoicePlace {
  /** The server has read on, or may have, so it has to come back. */
  isAhead = false;
  /** It has been called back. */
  isReturning = false;
  /** The voice has said the present sentence, and has no other. */
  isHeard = false;
  /** The user was told that it waits. */
  isTold = false;
  /** How often the server was called back to the present sentence. */
  private tries = 0;
  /** When the voice and the server were last at the same place, in ms. */
  private since = Date.now();
  /** The server may have begun sentences that the voice doesn't have. */
  private isCutOff = false;
  private sentence: number;
  /** The last sentence that the server has begun, as far as this page knows. */
  private reached: number;

  constructor(
    private readonly reply: ReadReply,
    private readonly readFrom: (reply: ReadReply, sentence: number) => Promise<boolean>,
  ) {
    this.sentence = this.reached = reply.sentence;
  }

  /** The reply, for another page that takes over. */
  get present(): ReadReply {
    return { ...this.reply, sentence: this.sentence };
  }

  /** Whether the voice waits for the server. */
  get lacksMore(): boolean {
    return this.isHeard && (!this.isOver || this.reply.next.length > 0);
  }

  private get isOver(): boolean {
    return this.next >= this.reply.sentences.length;
  }

  private get next(): number {
    return this.sentence + Number(this.isHeard);
  }

  /** For a while, the page wasn't told what the server reads. */
  noteBreak(): void {
    this.isAhead = this.isCutOff = true;
    this.isReturning = false;
  }

  /** The voice begins a sentence. */
  moveTo(sentence: string): void {
    const at = this.reply.sentences.indexOf(sentence, this.next);
    if (at > this.sentence) this.tries = 0;
    this.sentence = Math.max(this.sentence, at);
    this.isHeard = false;
  }

  /**
   * Calls the server back to where the voice is. Resolves to what came of it: somebody may have left that reply, or the
   * server reads on faster than it can be reached. If it can't be reached at all, the next report tries again.
   */
  async takeBack(): Promise<'returns' | 'left' | 'lost'> {
    this.tries += 1;
    if (this.tries > mostTries) return 'lost';
    this.isReturning = true;
    try {
      return (await this.readFrom(this.reply, this.next)) ? 'returns' : 'left';
    } catch {
      this.isReturning = false;
      return 'returns';
    }
  }

  /**
   * Tells what the voice does when the server begins a sentence, or has ended the reply (null): it goes there, says that
   * sentence after those it has, stays, or leaves the reply. `leftAt` is when the user last asked for something else.
   */
  follow(sentence: string | null, leftAt: number): 'follows' | 'appends' | 'ignores' | 'leaves' {
    if (!this.isReturning && leftAt >= this.since) return 'leaves';
    const { sentences } = this.reply;
    const following = sentence === null ? -1 : sentences.indexOf(sentence, this.reached + 1);
    if (sentences[this.next] === sentence && (this.isReturning || !this.isAhead || following < 0)) {
      this.isAhead = this.isReturning = this.isCutOff = false;
      this.reached = this.next;
      this.since = Date.now();
      return 'follows';
    }
    if (this.isReturning) return this.isOver && sentence !== null ? 'leaves' : 'ignores';
    if (following < 0 && !this.isMissed()) return 'leaves';
    const isNext = following === this.reached + 1 && !this.isCutOff;
    this.isAhead = true;
    this.isCutOff = !isNext;
    if (following < 0) return 'ignores';
    this.reached = following;
    return isNext ? 'appends' : 'ignores';
  }

  /** Whether the server may have gone on to another reply by itself, before the voice was there. Else somebody asked for it. */
  private isMissed(): boolean {
    return this.isCutOff || (!this.isOver && this.reached === this.reply.sentences.length - 1);
  }
}
