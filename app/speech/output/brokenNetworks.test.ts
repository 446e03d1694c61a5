/*
 * Runs the speaker against a simulated server and audio element while the network breaks and the
 * user pauses, and checks which sentences were heard. Under fake timers, `Server` sends frames of
 * operations to the speaker, whose reports move the server's `at` and bring the next frames.
 * `FakeAudio` logs sentences as they begin to play. `hear` connects them, lets 90 s pass and
 * returns the log and the server, whose fields the tests check as well.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import type { ReadReply } from './readReply';
import { WebSpeaker } from './WebSpeaker';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const soundMs = 1_500;
const sentences = Array.from({ length: 12 }, (_, at) => `Number ${at}`);

/** Sounds last for a while, and go on where they were paused. */
class FakeAudio extends EventTarget {
  /** The sentences in the order in which they were heard, with a “…” after one that was left before its middle. */
  heard: string[] = [];
  sentence = '';
  currentSrc = '';
  paused = true;
  ended = false;
  private left = 0;
  private isCutOff = false;
  private timer?: ReturnType<typeof setTimeout>;
  private since = 0;

  /**
   * Pausing comes first, so that `left` is up to date when the cut is judged: a sentence left
   * after 500 of its 1500 ms has 1000 left, more than 750, and counts as cut off. One that ended
   * has 0 left.
   */
  set src(_source: string) {
    this.pause();
    this.isCutOff = this.left > soundMs / 2;
    this.left = soundMs;
    this.ended = false;
  }
  get duration() {
    return soundMs / 1_000;
  }
  get currentTime() {
    const playedMs = this.paused ? 0 : Date.now() - this.since;
    return (soundMs - this.left + playedMs) / 1_000;
  }
  set currentTime(_seconds: number) {}
  async play() {
    if (!this.paused) return;
    this.paused = false;
    // Going on after a pause, or loading the same sentence again, adds no second entry.
    if (this.heard.at(-1) !== this.sentence) this.heard.push(...(this.isCutOff ? ['…'] : []), this.sentence);
    this.since = Date.now();
    this.timer = setTimeout(() => {
      this.ended = this.paused = true;
      this.left = 0;
      this.dispatchEvent(new Event('ended'));
    }, this.left);
  }
  pause() {
    clearTimeout(this.timer);
    if (!this.paused) this.left -= Date.now() - this.since;
    this.paused = true;
  }
  removeAttribute() {
    this.pause();
  }
  load() {}
}

type Operation = Record<string, unknown>;

/**
 * A server that has a page read one reply, of which the agent writes the second half later. It gives the page the "list", or
 * one sentence after the other ("steps"), and learns from its reports where the voice is. With a "clock" it reads on by
 * itself while it hears of no page.
 */
class Server {
  seq = 0;
  isOver = false;
  commands: unknown[] = [];
  unheard = 0;
  isOnline = true;
  private frames: { seq: number; ops: Operation[] }[] = [];
  private onFrame?: (frame: unknown) => void;
  private cut = () => {};
  private loaded = 0;
  private at = 0;
  private known = sentences.length / 2;
  private heardAt = 0;
  private isPaused = false;

  constructor(private readonly kind: 'list' | 'steps' | 'clock') {
    setTimeout(() => this.write(), 25_000);
  }

  begin(): void {
    this.send([{ op: 'pause', on: false }, this.next('replace')]);
    if (this.kind !== 'steps') while (this.loaded < this.known) this.send([this.next('append')]);
    if (this.kind === 'clock') setInterval(() => this.readOn(), soundMs);
  }

  private next = (mode: string): Operation => {
    const query = new URLSearchParams({ text: sentences[this.loaded] ?? '', voice: 'v' });
    this.loaded += 1;
    return { op: 'load', uri: `tts:?${query}`, mode };
  };

  private write(): void {
    // Has to be read before `known` grows from 6 to 12, since afterwards a voice that has finished
    // the first half would no longer look like one that waits.
    const isWaiting = this.at === this.known;
    this.known = sentences.length;
    if (this.kind !== 'steps') while (this.loaded < this.known) this.send([this.next('append')]);
    if (isWaiting) this.goOn();
  }

  /** The voice has said all that the page has. */
  private goOn(): void {
    this.heardAt = Date.now();
    if (this.at === sentences.length) {
      this.isOver = true;
      this.send([{ op: 'stop' }]);
    } else if (this.at < this.known) {
      // With steps, `loaded` is 1 when sentence 0 has been said and `at` becomes 1, so sentence 1
      // is appended before `next` moves on to it.
      if (this.loaded <= this.at) this.send([this.next('append')]);
      this.send([this.kind === 'steps' ? { op: 'next' } : { op: 'pos', i: this.at }]);
    }
  }

  private readOn(): void {
    // Stops at the last written sentence, so reading on never finishes the reply; that takes a
    // report.
    if (this.isOver || this.isPaused || Date.now() - this.heardAt < 5_000 || this.at >= this.known - 1) return;
    this.at += 1;
    this.send([{ op: 'pos', i: this.at }]);
  }

  goTo(at: number): void {
    this.commands.push(at);
    this.at = at;
    this.send([{ op: 'pos', i: at }]);
  }

  private send(ops: Operation[]): void {
    this.seq += 1;
    const frame = { seq: this.seq, ops };
    this.frames.push(frame);
    // The connection is checked again on arrival: a frame under way when the network breaks is not
    // delivered, but stays in `frames` for the next `open`.
    if (this.isOnline) setTimeout(() => this.isOnline && this.onFrame?.(frame), 20);
  }

  setOnline(on: boolean): void {
    this.isOnline = on;
    // Ends the pending `open`. Coming back tells the page nothing; it finds out by its own retry
    // or by `reopen`.
    if (!on) this.cut();
  }

  async open(after: number, onOpen: () => void, onFrame: (frame: unknown) => void): Promise<void> {
    if (!this.isOnline) throw new Error('offline');
    onOpen();
    // Missed frames are replayed before live ones are let in. No await lies between, so none can
    // slip through.
    for (const frame of this.frames) if (frame.seq > after) onFrame(frame);
    this.onFrame = onFrame;
    await new Promise<void>((end) => {
      this.cut = end;
    });
    this.onFrame = undefined;
  }

  async report({ seq, pos, eof, idle, paused }: Operation): Promise<number> {
    await new Promise((later) => setTimeout(later, 20));
    if (!this.isOnline) return 0;
    this.heardAt = Date.now();
    if (seq !== this.seq || this.isOver) return 200;
    this.isPaused = paused === true;
    const before = this.at;
    this.at = eof ? this.loaded : Number(pos);
    if (eof && idle && before !== this.at) this.goOn();
    return 200;
  }
}

/** Plays the reply while the network breaks once, of whose return the page may hear late, and the user pauses. */
async function hear(
  kind: 'list' | 'steps' | 'clock',
  { breaksAt = 0, lasts = 0, noticeMs = 0, pausesAt = 0, pausedFor = 0 },
) {
  const server = new Server(kind);
  const audio = new FakeAudio();
  const record = (text: string): ReadReply | null => {
    const at = sentences.indexOf(text);
    return at < 0 ? null : { session: 's', id: 1, sentences, at };
  };
  const speaker = new WebSpeaker({
    server: '',
    audio: audio as unknown as HTMLAudioElement,
    clock: systemClock,
    seq: createStore(0),
    openFrames: (after, { onOpen, onFrame }) => server.open(after, onOpen, onFrame),
    postState: (state) => server.report(state),
    async fetchClip(text) {
      await new Promise((later) => setTimeout(later, 300));
      if (!server.isOnline) throw new Error('offline');
      return new Blob([text]);
    },
    onClip(text) {
      audio.sentence = text;
    },
    onSilence() {},
    findReply: record,
    goToSentence: (_, sentence) => server.goTo(sentence),
    markUnheard: () => void server.unheard++,
    onChange() {},
  });
  speaker.start();
  server.begin();
  if (lasts) {
    setTimeout(() => server.setOnline(false), breaksAt);
    setTimeout(() => server.setOnline(true), breaksAt + lasts);
    setTimeout(() => speaker.reopen(), breaksAt + lasts + noticeMs);
  }
  if (pausedFor) {
    setTimeout(() => speaker.pressPause(true), pausesAt);
    setTimeout(() => speaker.pressPause(false), pausesAt + pausedFor);
  }
  // The second half is written at 25 s and takes 9 s to play, so 90 s leave room for a break of 10
  // s and a pause of 6 s.
  await vi.advanceTimersByTimeAsync(90_000);
  speaker.stop();
  vi.clearAllTimers();
  return { heard: audio.heard, server };
}

test.each(['list', 'steps', 'clock'] as const)(
  'whenever the network breaks, each sentence is heard once, in order: a server with a %s',
  async (kind) => {
    for (const lasts of [0, 1_000, 4_000, 10_000]) {
      for (const breaksAt of [700, 3_300, 7_900, 12_100, 24_500, 34_100]) {
        for (const pausedFor of [0, 500, 6_000]) {
          // The pause begins 400 ms into the break. One of 500 ms is over before a break of 1 s
          // ends, while one of 6 s outlasts a break of 4 s.
          const times = { breaksAt, lasts, pausedFor, pausesAt: breaksAt + 400 };
          const { heard, server } = await hear(kind, times);
          const { isOver, unheard } = server;
          const expected = { ...times, heard: sentences, isOver: true, unheard: 0 };
          expect({ ...times, heard, isOver, unheard }).toEqual(expected);
          // Only a clock server reads on while it hears nothing, so only after a break may the
          // page have to send that one back.
          if (!lasts || kind !== 'clock') expect(server.commands).toEqual([]);
        }
      }
    }
  },
);

test('a sentence that has only begun when the server turns out to have read on is said again', async () => {
  // The break outlasts the 5 s after which the server reads on by itself. The page's own retries
  // at about 1.5, 3.5 and 7.5 s fail and the next would come at 15.5 s, so it is `reopen` at 10.9
  // s that brings the frames back.
  const { heard } = await hear('clock', { breaksAt: 500, lasts: 10_000, noticeMs: 400 });
  expect(heard).toEqual(sentences);
});
