import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import type { StandIn } from '../../StandIn';
import { outputOf, speaksElsewhere } from './outputs';
import { nameOf, type SpokenReplies, type SpokenReply, sessionOf } from './SpokenReplies';

const mostLagSeconds = 0.3;

interface Reading {
  reply: SpokenReply;
  replay: boolean;
  /** The position in seconds of audio at the time `since`. */
  pos: number;
  since: number;
  paused: boolean;
}

/** The server's player: it steps through one reply's sentences in time, then takes the next from its queue. */
export class Reader {
  speed = 1;
  muted = false;
  volume = 100;
  queue: SpokenReply[] = [];
  /** The number of the last frame sent to a page that speaks. */
  seq = 0;
  private reading: Reading | null = null;
  private cancelStep = () => {};

  constructor(
    private readonly server: StandIn,
    private readonly replies: SpokenReplies,
  ) {}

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
    this.goTo(Math.min(sentence, reply.sentences.length - 1));
    // Computed whenever the message is sent, so that a thread opened in mid-reply gets the present position.
    this.replies.publish(reply, { toJSON: () => this.liveRecord() });
  }

  /** Moves to a sentence; past the last one the reply ends. */
  goTo(sentence: number): void {
    const index = Math.max(0, sentence);
    const pos = this.current?.offsets[index];
    if (pos === undefined) {
      this.finish();
      return;
    }
    this.continueFrom(pos);
    this.sendFrame(this.clipOperations(index));
  }

  setPaused(paused: boolean, pos = this.pos): void {
    this.continueFrom(pos, paused);
    this.sendFrame([{ op: 'pause', on: paused }]);
  }

  /** Takes over whether a page's voice stands still, and where in the present sentence it is, if it is there. */
  followVoice(paused: boolean, seconds?: number): void {
    const pos = seconds === undefined ? this.pos : (this.current?.offsets[this.sentence] ?? 0) + seconds;
    if (paused !== this.paused) this.setPaused(paused, pos);
    else if (Math.abs(pos - this.pos) > mostLagSeconds) this.continueFrom(pos);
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

  /** The frame that brings a page up to date when it begins to listen. */
  firstFrame(): Json {
    return this.frame(this.reading ? this.clipOperations(this.sentence) : [{ op: 'stop' }]);
  }

  private end(reply: SpokenReply): void {
    this.cancelStep();
    this.reading = null;
    this.replies.publish(reply);
    reply.source?.thread.push('live', null);
    this.sendFrame([{ op: 'stop' }]);
  }

  /** Sets the clock, times the step to the next sentence, and tells the thread. */
  private continueFrom(pos: number, paused = this.paused): void {
    if (!this.reading) return;
    const { reply } = this.reading;
    this.reading = { ...this.reading, pos, since: nowSeconds(), paused };
    this.cancelStep();
    const next = reply.offsets.findLastIndex((offset) => offset <= pos) + 1;
    const waitMs = (((reply.offsets[next] ?? reply.dur) - pos) / this.speed) * 1000;
    if (!paused) this.cancelStep = this.server.timers.after(waitMs, () => this.goTo(next));
    reply.source?.thread.push('live', { id: reply.source.messageId, ...this.liveRecord() });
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

  private clipOperations(sentence: number): Json[] {
    const query = new URLSearchParams({ text: this.current?.sentences[sentence] ?? '', voice: 'sample' });
    return [...this.soundOperations(), { op: 'pause', on: this.paused }, { op: 'load', uri: `tts:?${query}` }];
  }

  private frame(ops: Json[]): Json {
    return { seq: this.seq, ops: speaksElsewhere(this.server) ? [{ op: 'stop' }] : ops };
  }

  private sendFrame(ops: Json[]): void {
    this.seq += 1;
    this.server.feed('speech').push('speech', this.frame(ops));
  }
}
