/** A reply that is read aloud, as the player's record shows it. */
export interface ReadReply {
  sentences: string[];
  /** Lets its server read on from a sentence. If that has ended the reply meanwhile, it counts as unheard. */
  readFrom(sentence: number): Promise<unknown>;
}

/**
 * Where the voice is in a reply, from when it stands still without the server's knowledge until the server is there, too.
 * Meanwhile that may read on.
 */
export class VoicePlace {
  /** The server has read on, or may have, so it has to come back. */
  isAhead = false;
  private sentence: number;
  /** The last sentence that the server has begun, as far as this page knows. */
  private reached: number;
  /** It may have begun more, of which this page wasn't told. */
  isCutOff = false;
  private waits = false;

  constructor(
    private readonly reply: ReadReply,
    sentence: string,
  ) {
    this.sentence = this.reached = reply.sentences.indexOf(sentence);
  }

  /** Whether the server may have come to the reply's end by itself. */
  get mayBeOver(): boolean {
    return this.isCutOff || this.reached === this.reply.sentences.length - 1;
  }

  /** The voice says a sentence. */
  moveTo(sentence: string): void {
    this.sentence = Math.max(this.sentence, this.reply.sentences.indexOf(sentence, this.sentence));
  }

  /** A report hasn't reached the server. Returns whether the voice has to wait for it from now on. */
  noteFailure(isHeard: boolean): boolean {
    const waited = this.waits;
    this.waits = isHeard && this.sentence + 1 < this.reply.sentences.length;
    this.isAhead = true;
    return this.waits && !waited;
  }

  /** Takes the server back to the present sentence, or to the next one if that has been heard. */
  async takeBack(isHeard: boolean): Promise<void> {
    this.sentence += Number(isHeard);
    this.reached = this.sentence;
    this.isCutOff = false;
    this.isAhead = false;
    if (this.sentence < this.reply.sentences.length) await this.reply.readFrom(this.sentence);
  }

  /** The server begins a sentence: the one that the voice is at, one that follows, or one of another reading. */
  follow(sentence: string): 'here' | 'next' | 'later' | 'elsewhere' {
    const { sentences } = this.reply;
    const following = sentences.indexOf(sentence, this.reached + 1);
    if (sentences[this.sentence] === sentence && !(this.isAhead && following >= 0)) {
      this.isAhead = this.isCutOff = false;
      return 'here';
    }
    if (following < 0) return 'elsewhere';
    const isNext = following === this.reached + 1 && !this.isCutOff;
    this.isAhead = true;
    this.isCutOff = !isNext;
    this.reached = following;
    return isNext ? 'next' : 'later';
  }
}
