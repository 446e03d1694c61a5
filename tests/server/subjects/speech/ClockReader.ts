import type { Json } from '../../http/answers';
import { clipAddress, Reader } from './Reader';
import type { SpokenReply } from './SpokenReplies';

const mostLagSeconds = 0.3;

/** Reads by its own clock. A page that speaks gets each sentence when its time has come. */
export class ClockReader extends Reader {
  private cancelStep = () => {};

  /** A page may pause by itself, for a headset's key or because the browser refuses to play, and may be late. */
  takeReport({ seq, idle, eof, paused, pos, count, time_pos }: Json): void {
    if (!this.current || seq !== this.seq) return;
    // It went on although it was paused here.
    if (this.paused && eof && !paused) this.setPaused(false);
    // It may still say an earlier sentence.
    const isHere = pos === Number(count) - 1;
    if (!idle) this.followVoice(paused === true, isHere ? Number(time_pos) : undefined);
  }

  /** Brings the page up to date, whatever it has had. */
  framesAfter(): Json[] {
    return [this.frame(this.current ? this.startOperations(this.sentence) : [{ op: 'stop' }])];
  }

  protected startOperations(sentence: number): Json[] {
    const uri = clipAddress(this.current?.sentences[sentence] ?? '');
    return [...this.soundOperations(), { op: 'pause', on: this.paused }, { op: 'load', uri }];
  }

  protected moveOperations(sentence: number): Json[] {
    return this.startOperations(sentence);
  }

  protected override end(reply: SpokenReply): void {
    this.cancelStep();
    super.end(reply);
  }

  /** Also times the step to the next sentence. */
  protected override continueFrom(pos: number, paused = this.paused): void {
    const reply = this.current;
    if (!reply) return;
    this.cancelStep();
    const next = reply.offsets.findLastIndex((offset) => offset <= pos) + 1;
    const waitMs = (((reply.offsets[next] ?? reply.dur) - pos) / this.speed) * 1000;
    if (!paused) this.cancelStep = this.server.timers.after(waitMs, () => this.goTo(next));
    super.continueFrom(pos, paused);
  }

  /** Takes over whether a page's voice stands still, and where in the present sentence it is, if it is there. */
  private followVoice(paused: boolean, seconds?: number): void {
    const pos = seconds === undefined ? this.pos : (this.current?.offsets[this.sentence] ?? 0) + seconds;
    if (paused !== this.paused) this.setPaused(paused, pos);
    else if (Math.abs(pos - this.pos) > mostLagSeconds) this.continueFrom(pos);
  }
}
