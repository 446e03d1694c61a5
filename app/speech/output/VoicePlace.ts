/** A reply that is read aloud, as the player's record shows it. */
export interface ReadReply {
  sentences: string[];
  /** The sentence that the voice is at. */
  sentence: number;
  /**
   * Lets its server read on from a sentence, also if it has ended the reply meanwhile. Resolves to false if the server
   * refuses, and rejects if it can't be reached.
   */
  readFrom(sentence: number): Promise<boolean>;
}

/**
 * Where the voice is in a reply, from when it stands still without the server's knowledge until the server is there, too.
 * Meanwhile that may read on.
 */
export class VoicePlace {
  readonly since = Date.now();
  /** The server has read on, or may have, so it has to come back. */
  isAhead = false;
  /** It has been called back. */
  isReturning = false;
  /** It may have begun sentences of which this page wasn't told. */
  isCutOff = false;
  /** The voice has said the present sentence, and has no other. */
  isHeard = false;
  /** The user was told that it waits. */
  isTold = false;
  private sentence: number;
  /** The last sentence that the server has begun, as far as this page knows. */
  private reached: number;

  constructor(private readonly reply: ReadReply) {
    this.sentence = this.reached = reply.sentence;
  }

  private get isOver(): boolean {
    return this.next >= this.reply.sentences.length;
  }

  /** Whether the voice waits for the server. */
  get lacksMore(): boolean {
    return this.isHeard && !this.isOver;
  }

  /** Whether the server may have ended the reply by itself before the voice came to its end. */
  get mayBeMissed(): boolean {
    return !this.isOver && (this.isCutOff || this.reached === this.reply.sentences.length - 1);
  }

  private get next(): number {
    return this.sentence + Number(this.isHeard);
  }

  /** The voice begins a sentence. */
  moveTo(sentence: string): void {
    this.sentence = Math.max(this.sentence, this.reply.sentences.indexOf(sentence, this.next));
    this.isHeard = false;
  }

  /** Calls the server back to where the voice is. Resolves to false if that reply is over. */
  async takeBack(): Promise<boolean> {
    if (this.isOver) return false;
    this.isReturning = true;
    try {
      return await this.reply.readFrom(this.next);
    } catch {
      this.isReturning = false;
      return true;
    }
  }

  /** The server begins a sentence: the one that the voice is at, one that follows, or one of another reading. */
  follow(sentence: string): 'here' | 'next' | 'later' | 'elsewhere' {
    const { sentences } = this.reply;
    const following = sentences.indexOf(sentence, this.reached + 1);
    if (sentences[this.next] === sentence && (this.isReturning || !this.isAhead || following < 0)) {
      this.isAhead = this.isReturning = this.isCutOff = false;
      this.reached = this.next;
      return 'here';
    }
    if (this.isReturning) return 'later';
    if (following < 0) return 'elsewhere';
    const isNext = following === this.reached + 1 && !this.isCutOff;
    this.isAhead = true;
    this.isCutOff = !isNext;
    this.reached = following;
    return isNext ? 'next' : 'later';
  }
}
