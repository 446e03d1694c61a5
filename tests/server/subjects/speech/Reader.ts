import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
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

/** So often a reading by the clock looks whether a page has come or gone. */
const lookMs = 1_000;

/**
 * Reads a reply aloud, then the next from its queue. A page that speaks gets the whole reply as a list with an entry for each
 * sentence, and goes through it in its own time: where the voice is, and when the reply ends, is known only from what it
 * reports. Without a page, the clock says so.
 */
export class Reader {
  speed = 1;
  muted = false;
  volume = 100;
  queue: SpokenReply[] = [];
  /** The number of the last frame sent to a page that speaks. */
  seq = 0;
  private reading: Reading | null = null;
  /** The sentence that is read. */
  private entry = 0;
  private readonly frames: Json[] = [];
  private cancelStep = () => {};

  constructor(
    private readonly server: StandIn,
    private readonly replies: SpokenReplies,
  ) {}

  /** Takes what a page says of its player. */
  takeReport({ seq, pos, time_pos, paused, idle, eof }: Json): void {
    if (speaksElsewhere(this.server)) throw new HttpError(409, 'another player speaks');
    // A report that was sent before the last frame arrived may contradict it.
    if (!this.current || seq !== this.seq) return;
    if (eof) this.finish();
    // A page that was loaded anew has lost its list.
    else if (idle) this.begin(this.entry);
    else this.moveTo(Number(pos), Number(time_pos), paused === true);
  }

  /**
   * The frames for a page that begins to listen, and has had those up to this number. One that is new here gets the reply once
   * it has reported that it has none.
   */
  framesAfter(seq: number): Json[] {
    const isNew = seq === 0 || seq > this.seq;
    return isNew ? [this.frame([{ op: 'stop' }])] : this.frames.filter((frame) => Number(frame.seq) > seq);
  }

  get current(): SpokenReply | undefined {
    return this.reading?.reply;
  }

  get paused(): boolean {
    return this.reading?.paused ?? false;
  }

  /** Between two reports the clock goes on, but not past the sentence. */
  get pos(): number {
    if (!this.reading) return 0;
    const { pos, since, paused } = this.reading;
    return paused ? pos : Math.min(this.entryEnd, pos + (nowSeconds() - since) * this.speed);
  }

  private get entryEnd(): number {
    return this.current?.offsets[this.entry + 1] ?? this.current?.dur ?? 0;
  }

  /** The index of the sentence being read. */
  get sentence(): number {
    return this.current ? this.entry : -1;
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
    this.sendFrame([{ op: 'pos', i: index }]);
  }

  /** Moves by one sentence, from where a page is by now: that may be further than it has reported. */
  step(direction: 1 | -1): void {
    const sentence = this.sentence + direction;
    if (!this.current?.sentences[sentence]) {
      this.goTo(sentence);
      return;
    }
    this.moveTo(sentence);
    this.sendFrame([{ op: direction > 0 ? 'next' : 'prev' }]);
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

  private begin(sentence: number): void {
    this.moveTo(sentence);
    const [first, ...others] = (this.current?.sentences ?? []).map(clipAddress);
    this.sendFrame([
      ...this.soundOperations(),
      { op: 'pause', on: this.paused },
      { op: 'load', uri: first },
      ...others.map((uri) => ({ op: 'load', uri, mode: 'append' })),
      ...(sentence > 0 ? [{ op: 'pos', i: sentence }] : []),
    ]);
  }

  private end(reply: SpokenReply): void {
    this.cancelStep();
    this.reading = null;
    this.replies.publish(reply);
    reply.source?.thread.push('live', null);
    this.sendFrame([{ op: 'stop' }]);
  }

  /** Notes that the voice is this many seconds into a sentence. */
  private moveTo(sentence: number, seconds = 0, paused = this.paused): void {
    this.entry = sentence;
    this.continueFrom((this.current?.offsets[sentence] ?? 0) + seconds, paused);
  }

  /** Sets the clock, and tells the thread. */
  private continueFrom(pos: number, paused = this.paused): void {
    if (!this.reading) return;
    this.reading = { ...this.reading, pos, since: nowSeconds(), paused };
    this.readByClock();
    const { source } = this.reading.reply;
    source?.thread.push('live', { id: source.messageId, ...this.liveRecord() });
  }

  private readByClock(): void {
    this.cancelStep();
    if (!this.reading || this.paused) return;
    const hasPage = this.server.feed('speech').followers > 0 && !speaksElsewhere(this.server);
    const left = ((this.entryEnd - this.pos) / this.speed) * 1_000;
    const next = () => (hasPage ? this.readByClock() : this.goTo(this.entry + 1));
    this.cancelStep = this.server.timers.after(hasPage ? lookMs : left, next);
  }

  private liveRecord(): Json {
    const { sentences, offsets } = this.current ?? {};
    const { sentence, pos: elapsed, paused } = this;
    return { sentences, offsets, sentence, elapsed, paused, delay: 0, server_time: nowSeconds() };
  }

  private soundOperations(): Json[] {
    return [
      { op: 'speed', v: this.speed },
      { op: 'mute', on: this.muted },
      { op: 'volume', v: this.volume },
    ];
  }

  private frame(ops: Json[]): Json {
    return { seq: this.seq, ops: speaksElsewhere(this.server) ? [{ op: 'stop' }] : ops };
  }

  private sendFrame(ops: Json[]): void {
    this.seq += 1;
    const frame = this.frame(ops);
    this.frames.push(frame);
    this.server.feed('speech').push('speech', frame);
  }
}

/** The address by which a page gets a sentence's sound. */
const clipAddress = (text: string) => `tts:?${new URLSearchParams({ text, voice: 'sample' })}`;
