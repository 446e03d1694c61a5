import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { ClipCache } from './ClipCache';
import { VoiceTurns } from './VoiceTurns';
import { WebSpeaker, type WebSpeakerDeps } from './WebSpeaker';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

class FakeAudio extends EventTarget {
  src = '';
  currentSrc = '';
  currentTime = 0;
  paused = true;
  play = vi.fn(async () => {
    this.paused = false;
  });
  pause() {
    if (!this.paused) setTimeout(() => this.dispatchEvent(new Event('pause')));
    this.paused = true;
  }
  removeAttribute() {
    this.src = '';
  }
  load() {}
}

const sentences = ['One', 'Two', 'Three', 'Four'];
const tides = { server: '', session: 'tides', id: 1, sentences, sentence: 0, next: [], at: 0 };

function start(server = '', onChange = () => {}, paused: WebSpeakerDeps['paused'] = null) {
  const audio = new FakeAudio();
  const seq = createStore(4);
  const postState = vi.fn<WebSpeakerDeps['postState']>(async () => 200);
  const openFrames = vi.fn<WebSpeakerDeps['openFrames']>(() => new Promise(() => {}));
  const fetchClip = vi.fn<WebSpeakerDeps['fetchClip']>(async (text) => new Blob([text]));
  const onClip = vi.fn();
  const onSilence = vi.fn();
  const readFrom = vi.fn<WebSpeakerDeps['readFrom']>(async () => true);
  const findReply = (text: string) =>
    sentences.includes(text) ? { ...tides, sentence: sentences.indexOf(text) } : null;
  const leftReplyAt = vi.fn(() => 0);
  const told = { onClip, onSilence, findReply, readFrom, leftReplyAt, paused, onChange };
  const deps = { server, clock: systemClock, seq, postState, openFrames, fetchClip, ...told };
  const speaker = new WebSpeaker({ ...deps, audio: audio as unknown as HTMLAudioElement });
  const frame = async (...ops: object[]) => {
    if (!openFrames.mock.lastCall) speaker.start();
    openFrames.mock.lastCall?.[1].onFrame({ seq: seq.get() + 1, ops });
    await pass(120);
  };
  return {
    audio,
    speaker,
    frame,
    fetchClip,
    onClip,
    onSilence,
    readFrom,
    calledBackTo: () => readFrom.mock.calls.map(([, sentence]) => sentence),
    leftReplyAt,
    postState,
    openFrames,
    report: () => postState.mock.lastCall?.[0],
  };
}

const load = (uri: string, mode?: string) => ({ op: 'load', uri, mode });
const two = [load('a'), load('b', 'append')];

test.each([
  ['appending does not interrupt', two, 'a', { pos: 0, count: 2, idle: false }],
  ['append-play starts an idle player', [load('a', 'append-play')], 'a', { pos: 0, idle: false }],
  ['numbers may come as text', [...two, { op: 'pos', i: '1' }], 'b', { pos: 1 }],
  ['a place past the end is ignored', [...two, { op: 'pos', i: 2 }], 'a', { pos: 0 }],
  ['a place before the start halts', [...two, { op: 'prev' }], '', { pos: -1, count: 2, idle: true }],
  ['removing the current entry plays the next', [...two, { op: 'remove', i: 0 }], 'b', { pos: 0, count: 1 }],
  ['removing the last one halts', [...two, { op: 'next' }, { op: 'remove', i: 1 }], '', { pos: 0, idle: true }],
  ['clearing keeps the current entry', [...two, { op: 'next' }, { op: 'clear' }], 'b', { pos: 0, count: 1 }],
  ['an unknown operation is skipped', [{ op: 'dance' }, load('a')], 'a', { pos: 0 }],
])('%s', async (_, ops, playing, expected) => {
  const { audio, frame, report } = start();
  await frame(...ops);
  expect(audio.src).toBe(playing);
  expect(report()).toMatchObject({ ...expected, seq: 5 });
});

test('after a 409 nothing is reported until the next frame', async () => {
  const { frame, postState, report } = start();
  postState.mockResolvedValueOnce(409);
  await frame(load('a'));
  await pass(10_000);
  expect(postState).toHaveBeenCalledOnce();
  await frame();
  await pass(2_000);
  expect(postState).toHaveBeenCalledTimes(3);
  expect(report()).toMatchObject({ seq: 6 });
});

test('a sentence whose sound does not come is waited for, and not left out', async () => {
  const { audio, speaker, frame, fetchClip, onClip, onSilence, report } = start();
  const said = () => onClip.mock.calls.flat();
  await frame(load('tts:?text=One'), load('tts:?text=Two', 'append'), load('tts:?text=Three', 'append'));
  const offline = new Error('offline');
  fetchClip.mockRejectedValue(offline);
  audio.dispatchEvent(new Event('ended'));
  await pass(120);
  audio.dispatchEvent(new Event('ended'));
  await pass(2_000);
  // The server repeats the pause that was reported.
  expect(report()).toMatchObject({ pos: 2, paused: true, idle: false });
  await frame({ op: 'pause', on: true });
  await pass(10_000);
  expect([said(), onSilence.mock.calls]).toEqual([['One', 'Two'], [[offline]]]);

  fetchClip.mockResolvedValue(new Blob(['Three']));
  await pass(2_000);
  // Its last repetition comes late.
  await frame({ op: 'pause', on: true });
  expect([said(), audio.paused, report()?.paused]).toEqual([['One', 'Two', 'Three'], false, false]);
  speaker.pressPause(true);
  await pass(120);
  expect([audio.paused, report()?.paused]).toEqual([true, true]);
});

const says = (sentence: string) => load(`tts:?text=${sentence}`);
/** A sentence that the server reads, which doesn't know of a pause. */
const reads = (sentence: string) => [{ op: 'pause', on: false }, says(sentence)];

test('a server that could not be told of the silence is taken back to the sentence where the voice stopped', async () => {
  const { frame, fetchClip, postState, onClip, calledBackTo } = start();
  await frame(says('One'));
  fetchClip.mockRejectedValue(new Error('offline'));
  postState.mockResolvedValue(0);
  await frame(says('Two'));
  await frame(says('Three'));
  expect(calledBackTo()).toEqual([]);
  postState.mockResolvedValue(200);
  fetchClip.mockResolvedValue(new Blob(['Two']));
  await pass(3_000);
  expect([calledBackTo(), onClip.mock.calls.flat()]).toEqual([[1], ['One', 'Two']]);
});

test('a server that was lost when the last known sentence had been read is taken back to what follows', async () => {
  const { audio, frame, postState, onSilence, calledBackTo } = start();
  await frame(says('One'));
  postState.mockResolvedValue(0);
  audio.dispatchEvent(new Event('ended'));
  await pass(2_200);
  expect([onSilence.mock.calls.length, calledBackTo()]).toEqual([1, []]);
  postState.mockResolvedValue(200);
  await frame();
  expect(calledBackTo()).toEqual([1]);
});

test('a pause holds until the server knows of it, which then comes back to the sentence', async () => {
  const { audio, speaker, frame, postState, calledBackTo, report } = start();
  await frame(says('One'));
  postState.mockResolvedValue(0);
  speaker.pressPause(true);
  expect([audio.paused, speaker.isWaiting]).toEqual([true, true]);
  await pass(5_000);
  postState.mockResolvedValue(200);
  await frame(...reads('Three'));
  expect([audio.paused, report()?.paused, calledBackTo()]).toEqual([true, true, [0]]);
  await frame(...reads('One'));
  await pass(2_000);
  // Another device resumes.
  await frame({ op: 'pause', on: false });
  expect([audio.paused, speaker.isWaiting]).toEqual([false, false]);
});

test('after a pause that the server never heard of, the voice reads on where it stood', async () => {
  const { audio, speaker, frame, postState, onClip, calledBackTo } = start();
  await frame(says('One'));
  postState.mockResolvedValue(503);
  speaker.pressPause(true);
  await frame(...reads('Two'));
  speaker.pressPause(false);
  expect([audio.paused, onClip.mock.calls.flat()]).toEqual([false, ['One']]);
  audio.dispatchEvent(new Event('ended'));
  await pass(120);
  expect(onClip.mock.calls.flat()).toEqual(['One', 'Two']);
  postState.mockResolvedValue(200);
  await pass(2_000);
  expect(calledBackTo()).toEqual([]);
  audio.dispatchEvent(new Event('ended'));
  await pass(200);
  expect(calledBackTo()).toEqual([2]);
});

test('a voice that is behind says the last sentence once, and goes on with what follows from its beginning', async () => {
  const { audio, speaker, frame, postState, onClip, calledBackTo } = start();
  await frame(says('Three'));
  postState.mockResolvedValue(503);
  speaker.pressPause(true);
  await frame(...reads('Four'));
  speaker.pressPause(false);
  postState.mockResolvedValue(200);
  audio.dispatchEvent(new Event('ended'));
  await frame({ op: 'stop' });
  await frame(...reads('Another'));
  await pass(5_000);
  expect([onClip.mock.calls.flat(), calledBackTo()]).toEqual([['Three', 'Four'], []]);
  audio.dispatchEvent(new Event('ended'));
  await pass(200);
  await frame(...reads('Another'));
  expect([onClip.mock.calls.flat(), calledBackTo()]).toEqual([['Three', 'Four', 'Another'], [4]]);
});

test.each([
  ['a reply that somebody else asks for ends the pause before it', [], 0, false],
  ['what the server reads next by itself stays silent', ['Two', 'Three', 'Four'], 0, true],
  ['a reply that the user asks for is heard, whatever the server has read', ['Two', 'Three', 'Four'], Infinity, false],
])('%s', async (_, readOn, askedAt, silent) => {
  const { audio, speaker, frame, postState, leftReplyAt, calledBackTo } = start();
  leftReplyAt.mockReturnValue(askedAt);
  await frame(says('One'));
  postState.mockResolvedValue(503);
  speaker.pressPause(true);
  await pass(500);
  for (const sentence of readOn) await frame(...reads(sentence));
  await frame({ op: 'stop' });
  await frame(...reads('Another'));
  expect(audio.paused).toBe(silent);
  postState.mockResolvedValue(200);
  await pass(2_000);
  expect(calledBackTo()).toEqual(silent ? [0] : []);
});

test('a page that takes over from one that was paused stays silent there', async () => {
  const { audio, speaker, frame, calledBackTo } = start('', () => {}, { ...tides, sentence: 1 });
  expect([speaker.isWaiting, speaker.pausedReply?.sentence]).toEqual([true, 1]);
  await frame(...reads('Three'));
  expect([audio.paused, calledBackTo()]).toEqual([true, [1]]);
  await frame(...reads('Two'));
  await pass(2_000);
  expect([audio.paused, audio.src !== '', speaker.pausedReply]).toEqual([true, true, null]);
});

test('while the frames of a server do not come, its answers to reports mean nothing', async () => {
  const { speaker, openFrames, postState, calledBackTo, frame } = start();
  let cut = () => {};
  openFrames.mockImplementationOnce(() => new Promise((resolve) => (cut = resolve)));
  await frame(says('One'));
  postState.mockResolvedValue(0);
  cut();
  speaker.pressPause(true);
  await pass(500);
  openFrames.mockClear();
  postState.mockResolvedValue(200);
  await pass(2_000);
  expect([openFrames.mock.calls.length, calledBackTo()]).toEqual([1, []]);
  openFrames.mock.lastCall?.[1].onOpen();
  await frame(...reads('Four'));
  expect([speaker.isWaiting, calledBackTo()]).toEqual([true, [0]]);
});

test('a browser that refuses to play is reported as paused', async () => {
  const { audio, frame, report } = start();
  audio.play.mockRejectedValue(new DOMException('', 'NotAllowedError'));
  await frame(load('a'));
  expect(report()).toMatchObject({ paused: true });
});

test('a pause by the system is undone once, and accepted the second time', async () => {
  const { audio, frame, report } = start();
  await frame(load('a'));
  await frame(load('b'));
  audio.pause();
  await pass(300);
  expect([audio.paused, report()?.paused]).toEqual([false, false]);
  audio.pause();
  await pass(300);
  expect([audio.paused, report()?.paused]).toEqual([true, true]);
});

test('one server speaks at a time: a second reply waits for the first, or until the user asks for it', async () => {
  const voice = createStore('desk');
  const update = () => turns.update();
  const [desk, boat] = [start('desk', update), start('boat', update)];
  const turns = new VoiceTurns([desk.speaker, boat.speaker], systemClock, {
    has: (server) => server === voice.get(),
    give: voice.set,
  });
  const sounding = () => [desk, boat].map(({ audio }) => !audio.paused);
  await boat.frame(load('a'));
  await desk.frame(load('b'));
  expect([sounding(), voice.get()]).toEqual([[false, true], 'boat']);
  // The server repeats the pause that it was told of.
  expect(desk.report()).toMatchObject({ paused: true, idle: false });
  await desk.frame({ op: 'pause', on: true });

  // The next sentence comes a moment late.
  await boat.frame({ op: 'stop' });
  await pass(1_000);
  await boat.frame(load('c'));
  expect(sounding()).toEqual([false, true]);
  voice.set('desk');
  update();
  await pass(120);
  expect([sounding(), desk.report()?.paused, boat.report()?.paused]).toEqual([[true, false], false, true]);

  await desk.frame({ op: 'stop' });
  await pass(1_500);
  expect([sounding(), voice.get()]).toEqual([[false, true], 'boat']);
});

test('a failing stream is opened again ever more slowly, until the speaker is stopped', async () => {
  const { speaker, openFrames } = start();
  openFrames.mockRejectedValue(new Error('offline'));
  speaker.start();
  await pass(1_000 + 2_000 + 4_000);
  speaker.stop();
  await pass(60_000);
  expect(openFrames.mock.calls.map(([after]) => after)).toEqual([4, 4, 4, 4]);
});

test('the 41st clip releases the oldest', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  const clips = new ClipCache(async (text) => new Blob([text]));
  const urls = await Promise.all(Array.from({ length: 41 }, (_, n) => clips.get(`tts:text=${n}&voice=v`)));
  expect(revoke.mock.calls).toEqual([[urls[0]]]);
  expect(await clips.get('tts:text=1&voice=v')).toBe(urls[1]);
});
