import { HttpError, type Json } from '../../http/answers';
import { speaksElsewhere } from './outputs';
import { clipAddress, Reader } from './Reader';

/**
 * Has a page read: the page gets the whole reply as a list with an entry for each sentence, and goes through it in its own
 * time. Where the voice is, and when the reply ends, is known only from what the page reports.
 */
export class PlaylistReader extends Reader {
  /** The entry that the page plays. */
  private entry = 0;
  private readonly frames: Json[] = [];

  override get sentence(): number {
    return this.current ? this.entry : -1;
  }

  /** Between two reports the clock goes on, but not past the sentence. */
  override get pos(): number {
    return Math.min(super.pos, this.current?.offsets[this.entry + 1] ?? Infinity);
  }

  /** Counts from where the page is by now, which may be further than it has reported. */
  override step(direction: 1 | -1): void {
    const sentence = this.sentence + direction;
    if (!this.current?.sentences[sentence]) {
      this.goTo(sentence);
      return;
    }
    this.moveTo(sentence);
    this.sendFrame([{ op: direction > 0 ? 'next' : 'prev' }]);
  }

  takeReport({ seq, pos, time_pos, paused, idle, eof }: Json): void {
    if (speaksElsewhere(this.server)) throw new HttpError(409, 'another player speaks');
    // A report that was sent before the last frame arrived may contradict it.
    if (!this.current || seq !== this.seq) return;
    if (eof) this.finish();
    // A page that was loaded anew has lost its list.
    else if (idle) this.begin(this.sentence);
    else this.moveTo(Number(pos), Number(time_pos), paused === true);
  }

  /** Repeats what the page has missed. One that is new here gets the reply once it has reported that it has none. */
  framesAfter(seq: number): Json[] {
    const isNew = seq === 0 || seq > this.seq;
    return isNew ? [this.frame([{ op: 'stop' }])] : this.frames.filter((frame) => Number(frame.seq) > seq);
  }

  protected startOperations(sentence: number): Json[] {
    const [first, ...others] = (this.current?.sentences ?? []).map(clipAddress);
    return [
      ...this.soundOperations(),
      { op: 'pause', on: this.paused },
      { op: 'load', uri: first },
      ...others.map((uri) => ({ op: 'load', uri, mode: 'append' })),
      ...(sentence > 0 ? this.moveOperations(sentence) : []),
    ];
  }

  protected moveOperations(sentence: number): Json[] {
    return [{ op: 'pos', i: sentence }];
  }

  protected override moveTo(sentence: number, seconds?: number, paused?: boolean): void {
    this.entry = sentence;
    super.moveTo(sentence, seconds, paused);
  }

  protected override sendFrame(ops: Json[]): void {
    super.sendFrame(ops);
    this.frames.push(this.frame(ops));
  }
}
