/*
 * Checks that the server and a simulated browser page agree on what is being read aloud. `open()`
 * streams frames to the page, which applies each batch and posts back where it stands; commands go
 * out by POST, and their effect returns through the stream. That second path is not awaited, so
 * the tests poll the page before they compare. `seq` outlives `close()`, which lets a reopened
 * page ask for what came after the last frame it applied.
 */
import { EventSourceParserStream } from 'eventsource-parser/stream';
import { expect, onTestFinished, test, vi } from 'vitest';
import { sampleThread } from './fixtures';
import type { Json } from './http/answers';
import { message } from './SampleThread';
import { StandIn } from './StandIn';
import { readAloud, speech } from './subjects/speech/speech';

/** A page that speaks: it does what the server's frames say, and reports it. */
class Page {
  entries: string[] = [];
  pos = -1;
  paused = false;
  eof = false;
  sound: Json = {};
  private seq = 0;
  private stream = new AbortController();
  private lastReport = Promise.resolve(0);

  constructor(private readonly server: StandIn) {}

  get sentence(): string | null {
    // With no entry at `pos`, the search parameters are empty and `get` returns null, which the
    // tests read as silence. An entry `tts:text=One+is+low.` gives "One is low.".
    return new URLSearchParams(this.entries[this.pos]?.replace('tts:', '')).get('text');
  }

  async open(): Promise<void> {
    this.stream = new AbortController();
    const { signal } = this.stream;
    const stream = await this.request(`/sessions/events?speech=frames&speech_after=${this.seq}`, { signal });
    const events = stream.body?.pipeThrough(new TextDecoderStream()).pipeThrough(new EventSourceParserStream());
    // Runs until the stream ends, so it is not awaited; an abort rejects it, which `catch`
    // absorbs. `write` returns the promise of `take`, so the next event waits until the report on
    // this one is done.
    void events
      ?.pipeTo(new WritableStream({ write: ({ event, data }) => this.take(event, JSON.parse(data)) }))
      .catch(() => {});
  }

  async close(): Promise<void> {
    this.stream.abort();
    // The server notices the abort later. Waiting keeps a following command from being pushed into
    // the old stream.
    await expect.poll(() => this.server.feed('speech').followers).toBe(0);
  }

  /** The voice reaches the end of the present sentence. */
  async finishSentence(): Promise<void> {
    this.eof = this.pos === this.entries.length - 1;
    if (!this.eof) this.pos += 1;
    await this.report();
  }

  /** One at a time, so that no older state arrives last. */
  report(seconds = 0): Promise<number> {
    this.lastReport = this.lastReport.then(() => this.sendReport(seconds));
    return this.lastReport;
  }

  private async sendReport(seconds: number): Promise<number> {
    const idle = this.eof || this.pos < 0;
    // Read when the report's turn comes, not when it was asked for, so a queued report carries the
    // newest state.
    const { pos, paused, eof, seq, entries } = this;
    const state = { pos, count: entries.length, paused, eof, idle, time_pos: idle ? -1 : seconds, seq };
    return (await this.post('/speech/state', state)).status;
  }

  command = async (action: string, more: Json = {}): Promise<Json> =>
    (await this.post('/speech/ctl', { action, ...more })).json() as Promise<Json>;

  post = (path: string, body: Json) => this.request(path, { method: 'POST', body: JSON.stringify(body) });

  private request = (path: string, init: RequestInit) =>
    fetch(this.server.base + path, { ...init, headers: { authorization: `Bearer ${this.server.token}` } });

  private async take(event: string | undefined, { ops, seq }: { ops: Json[]; seq: number }): Promise<void> {
    if (event !== 'speech') return;
    // The whole batch is applied before `seq` moves and the report goes out, so the server never
    // hears of a state halfway through.
    for (const operation of ops) this.apply(operation);
    this.seq = seq;
    await this.report();
  }

  private apply({ op, uri, mode, i, on, v }: Json): void {
    switch (op) {
      case 'stop':
        this.entries = [];
        this.goTo(-1);
        break;
      case 'load':
        this.entries = mode === 'append' ? [...this.entries, String(uri)] : [String(uri)];
        if (mode !== 'append') this.goTo(0);
        break;
      case 'pos':
        this.goTo(Number(i));
        break;
      case 'next':
      case 'prev':
        this.goTo(this.pos + (op === 'next' ? 1 : -1));
        break;
      case 'pause':
        this.paused = on === true;
        break;
      default:
        this.sound = { ...this.sound, [String(op)]: v ?? on };
    }
  }

  private goTo(pos: number): void {
    // A step past the end changes nothing, not even `eof`. -1 passes, because `stop` uses it to
    // leave the list.
    if (pos >= this.entries.length) return;
    this.pos = pos;
    this.eof = false;
  }
}

/** A page listens while one reply of four sentences is read and another waits. */
async function listen() {
  const thread = sampleThread('Tides');
  const server = await new StandIn().add(thread).start();
  onTestFinished(() => server.stop());
  const state = server.state(speech);
  readAloud(state, thread, thread.say(message('assistant', 'One is low. Two is high.\n\nThree is low. Four is high.')));
  readAloud(state, thread, thread.say(message('assistant', 'Five is late.')));
  const page = new Page(server);
  await page.open();
  await expect.poll(() => page.sentence).toBe('One is low.');
  return { page, server, thread, reader: state.reader };
}

test('a page reads replies in its own time, and the server knows where it is from its reports', async () => {
  const { page, reader, thread } = await listen();
  // Only `Date` is faked, so that requests and polls keep their real timers.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  // The clock alone carries the position only to `offsets[1]`, where the second sentence starts;
  // it takes a report to change the sentence.
  expect(reader.now()).toMatchObject({ live: true, sentence: 'One is low.', pos: reader.current?.offsets[1] });
  await page.finishSentence();
  await page.report(0.5);
  expect(reader.now()).toMatchObject({ sentence: 'Two is high.', pos: Number(reader.current?.offsets[1]) + 0.5 });
  page.paused = true;
  await page.report(0.5);
  expect(reader.now()).toMatchObject({ paused: true, speaking: false });

  page.paused = false;
  await page.finishSentence();
  await page.finishSentence();
  // The page is now at the fourth sentence, so the first reply is not yet heard to its end and
  // both still count.
  expect(thread.unheard).toBe(2);
  await page.finishSentence();
  expect(thread.unheard).toBe(1);
  await expect.poll(() => page.sentence).toBe('Five is late.');
  await page.finishSentence();
  expect([thread.unheard, reader.now().live]).toEqual([0, false]);
});

test('commands and heard marks steer the page', async () => {
  const { page, server, reader } = await listen();
  // Each step starts where the one before left the voice. `goto-sentence` and `replay-id` count
  // sentences from 0, and the id is read while the first reply is still current, before `jump-end`
  // moves on.
  const steps: [action: string, more: Json, sentence: string | null][] = [
    ['skip+', {}, 'Two is high.'],
    ['skip-', {}, 'One is low.'],
    ['skip-', {}, 'One is low.'],
    ['para+', {}, 'Three is low.'],
    ['goto-sentence', { arg: 3 }, 'Four is high.'],
    ['jump-end', {}, 'Five is late.'],
    ['replay', { arg: 2 }, 'One is low.'],
    ['replay-id', { arg: reader.current?.id, sentence: 2 }, 'Three is low.'],
    ['stop', {}, null],
  ];
  for (const [action, more, sentence] of steps) {
    await page.command(action, more);
    await expect.poll(() => page.sentence, { message: action }).toBe(sentence);
    expect(reader.now().sentence ?? null, action).toBe(sentence);
  }

  await page.command('replay-unheard');
  for (const action of ['toggle', 'mute', 'speed+', 'vol-']) await page.command(action);
  await expect.poll(() => [page.paused, page.sound]).toEqual([true, { mute: true, speed: 1.2, volume: 90 }]);
  await page.post('/speech/heard', { now: true });
  expect(server.state(speech).reader.current).toBeUndefined();
  await expect.poll(() => page.sentence).toBe(null);
});

test('a page that was away gets what it has missed, and one that was loaded anew goes on where the voice was', async () => {
  const { page, server } = await listen();
  await page.close();
  // Reports still go out by POST without a stream, so the server knows of the second sentence and
  // `skip+` leads to the third. The page itself stays at the second until it opens again.
  await page.finishSentence();
  for (const action of ['skip+', 'toggle']) await page.command(action);
  expect([page.sentence, page.paused]).toEqual(['Two is high.', false]);
  await page.open();
  await expect.poll(() => [page.sentence, page.paused]).toEqual(['Three is low.', true]);

  await page.close();
  // Only the list is lost, not `seq`; the report then shows the server a page with count 0 and
  // position -1.
  page.entries = [];
  page.pos = -1;
  await page.open();
  await page.report();
  await expect.poll(() => [page.sentence, page.paused]).toEqual(['Three is low.', true]);

  await page.close();
  const other = new Page(server);
  await other.open();
  await expect.poll(() => [other.sentence, other.paused]).toEqual(['Three is low.', true]);
});

test('a page stays silent while another output speaks', async () => {
  const { page } = await listen();
  await page.command('skip+');
  await page.post('/audio/target', { channel: 'speech', target: 'phone' });
  await expect.poll(() => page.sentence).toBe(null);
  // A report from a page that is not the chosen output is refused. After the switch back, reading
  // resumes at the same sentence, not at the first.
  expect(await page.report()).toBe(409);
  await page.post('/audio/target', { channel: 'speech', target: 'this browser' });
  await expect.poll(() => page.sentence).toBe('Two is high.');
});
