import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import type { StandIn } from '../../StandIn';
import { outputOf, speaksElsewhere } from './outputs';
import { nameOf, type SpokenReplies, type SpokenReply, sessionOf } from './SpokenReplies';

interface Reading {
  reply: SpokenReply;
  replay: boolean;
  /** The position in seconds of audio at the time `since`. */
  pos: number;
  since: number;
  paused: boolean;
}

/** Reads a reply aloud, then the next from its queue. A page that speaks gets frames of operations, and reports back. */
export abstract class Reader {
  speed = 1;
  muted = false;
  volume = 100;
  queue: SpokenReply[] = [];
  /** The number of the last frame sent to a page that speaks. */
  seq = 0;
  private reading: Reading | null = null;

  constructor(
    protected readonly server: StandIn,
    private readonly replies: SpokenReplies,
  ) {}

  /** Takes what a page says of its player. */
  abstract takeReport(report: Json): void;

  /** The frames for a page that begins to listen, and has had those up to this number. */
  abstract framesAfter(seq: number): Json[];

  /** Lets a page begin the present reply at a sentence. */
  protected abstract startOperations(sentence: number): Json[];

  /** Lets a page that has the present reply go to a sentence. */
  protected abstract moveOperations(sentence: number): Json[];

  get current(): SpokenReply | undefined {
    return this.reading?.reply;
  }

  get paused(): boolean {
    return this.reading?.paused ?? false;
  }

  get pos(): number {
    if (!this.reading) return 0;
    const { reply, pos, since, paused } = this.reading;
    return paused ? pos : Math.min(reply.dur, pos + (nowSeconds() - since) * this.speed);
  }

  /** The index of the sentence being read. */
  get sentence(): number {
    const { pos } = this;
    return this.current?.offsets.findLastIndex((offset) => offset <= pos) ?? -1;
  }

  /** Reads a reply when its turn has come. */
  enqueue(reply: SpokenReply): void {
    if (this.reading) this.queue.push(reply);
    else this.play(reply);
  }

  /** Reads a reply at once, breaking off the present one. */
  play(reply: SpokenReply, { sentence = 0, replay = false } = {}): void {
    this.stop();
    this.queue = this.queue.filter((waiting) => waiting !== reply);
    reply.resume = null;
    this.reading = { reply, replay, pos: 0, since: nowSeconds(), paused: false };
    this.begin(Math.min(sentence, reply.sentences.length - 1));
    // Computed whenever the message is sent, so that a thread opened in mid-reply gets the present position.
    this.replies.publish(reply, { toJSON: () => this.liveRecord() });
  }

  /** Moves to a sentence; past the last one the reply ends. */
  goTo(sentence: number): void {
    const index = Math.max(0, sentence);
    if (!this.current?.sentences[index]) {
      this.finish();
      return;
    }
    this.moveTo(index);
    this.sendFrame(this.moveOperations(index));
  }

  /** Moves by one sentence. */
  step(direction: 1 | -1): void {
    this.goTo(this.sentence + direction);
  }

  setPaused(paused: boolean, pos = this.pos): void {
    this.continueFrom(pos, paused);
    this.sendFrame([{ op: 'pause', on: paused }]);
  }

  setSound({ speed = this.speed, muted = this.muted, volume = this.volume }): void {
    const { pos } = this;
    Object.assign(this, { speed, muted, volume });
    this.continueFrom(pos);
    this.sendFrame(this.soundOperations());
  }

  /** Ends the reply as heard, and goes on with the queue. */
  finish(): void {
    const reply = this.current;
    if (!reply) return;
    reply.unheard = false;
    this.end(reply);
    const next = this.queue.shift();
    if (next) this.play(next);
  }

  /** Breaks the reply off, remembering where when it has not been heard yet. */
  stop(): void {
    const reply = this.current;
    if (!reply) return;
    if (reply.unheard) reply.resume = { sentence: this.sentence, at_s: this.pos, dur_s: reply.dur };
    this.end(reply);
  }

  /** The answer of GET `/speech/now`, without the question that belongs to the reply. */
  now(): Json {
    const { speed, muted, reading } = this;
    const waiting = this.queue.filter(sessionOf).map(nameOf);
    const upNext = waiting.filter(({ session }, at) => waiting.findIndex((each) => each.session === session) === at);
    const target = outputOf(this.server, 'speech').current;
    const always = { speed, muted, target, queued: waiting, up_next: upNext, left_paused: [] };
    if (!reading) return { ...always, live: false, speaking: false, paused: false };
    const { reply, paused, replay } = reading;
    const { id, at, session, title } = nameOf(reply);
    const { sentences, offsets, dur } = reply;
    const place = { sentence: sentences[this.sentence], pos: this.pos, elapsed: this.pos, dur, sentences, offsets };
    return { ...always, ...place, live: true, speaking: !paused, paused, replay, session, title, turn: { id, at } };
  }

  protected begin(sentence: number): void {
    this.moveTo(sentence);
    this.sendFrame(this.startOperations(sentence));
  }

  protected end(reply: SpokenReply): void {
    this.reading = null;
    this.replies.publish(reply);
    reply.source?.thread.push('live', null);
    this.sendFrame([{ op: 'stop' }]);
  }

  /** Notes that the voice is this many seconds into a sentence. */
  protected moveTo(sentence: number, seconds = 0, paused = this.paused): void {
    this.continueFrom((this.current?.offsets[sentence] ?? 0) + seconds, paused);
  }

  /** Sets the clock, and tells the thread. */
  protected continueFrom(pos: number, paused = this.paused): void {
    if (!this.reading) return;
    this.reading = { ...this.reading, pos, since: nowSeconds(), paused };
    const { source } = this.reading.reply;
    source?.thread.push('live', { id: source.messageId, ...this.liveRecord() });
  }

  private liveRecord(): Json {
    const { sentences, offsets } = this.current ?? {};
    const { sentence, pos: elapsed, paused } = this;
    return { sentences, offsets, sentence, elapsed, paused, delay: 0, server_time: nowSeconds() };
  }

  protected soundOperations(): Json[] {
    return [
      { op: 'speed', v: this.speed },
      { op: 'mute', on: this.muted },
      { op: 'volume', v: this.volume },
    ];
  }

  protected frame(ops: Json[]): Json {
    return { seq: this.seq, ops: speaksElsewhere(this.server) ? [{ op: 'stop' }] : ops };
  }

  protected sendFrame(ops: Json[]): void {
    this.seq += 1;
    this.server.feed('speech').push('speech', this.frame(ops));
  }
}

/** The address by which a page gets a sentence's sound. */
export const clipAddress = (text: string) => `tts:?${new URLSearchParams({ text, voice: 'sample' })}`;
