/*
 * Drives a WebSpeaker with a fake audio element, fake timers and mocked server calls, and checks
 * what sounds and what is reported back. A test sends operations through frame, lets time pass,
 * and looks at the element, the last report or the clips that were said. Timers fire only while
 * time is advanced, so the waits in a test decide how far the speaker has got. Turns between two
 * speakers, the reopening of streams and the clip cache are checked towards the end.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '~/core/model/apiError';
import { createStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { ClipCache } from './ClipCache';
import { VoiceTurns } from './VoiceTurns';
import { WebSpeaker, type WebSpeakerDeps } from './WebSpeaker';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The async variant lets promises settle between timers, so awaited clips and answers arrive in
 * their proper order.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

class FakeAudio extends EventTarget {
  src = '';
  currentSrc = '';
  currentTime = 0;
  paused = true;
  play = vi.fn(async () => {
    this.paused = false;
  });
  /**
   * As in a browser, paused changes at once and the event follows later. A pause of an element
   * that is already paused raises no event.
   */
  pause() {
    if (!this.paused) setTimeout(() => this.dispatchEvent(new Event('pause')));
    this.paused = true;
  }
  removeAttribute() {
    this.src = '';
  }
  load() {}
}

function start(server = '', onChange = () => {}) {
  const audio = new FakeAudio();
  const seq = createStore(4);
  const postState = vi.fn<WebSpeakerDeps['postState']>(async () => 200);
  // The stream stays open until its signal is aborted. A test that needs a break or a failure
  // replaces this mock.
  const openFrames = vi.fn<WebSpeakerDeps['openFrames']>(
    (_after, _handlers, signal) => new Promise((end) => signal.addEventListener('abort', () => end())),
  );
  const fetchClip = vi.fn<WebSpeakerDeps['fetchClip']>(async (text) => new Blob([text]));
  const onClip = vi.fn();
  const onSilence = vi.fn();
  const markUnheard = vi.fn();
  const sentences = ['One', 'Two', 'Three'];
  const findReply = (text: string) =>
    sentences.includes(text) ? { session: 'tides', id: 1, sentences, at: sentences.indexOf(text) } : null;
  const catchUp = { findReply, goToSentence() {}, markUnheard };
  const deps = { server, clock: systemClock, seq, postState, openFrames, fetchClip, onClip, onSilence, onChange };
  const speaker = new WebSpeaker({ ...deps, ...catchUp, audio: audio as unknown as HTMLAudioElement });
  // The first frame starts the speaker, which opens the stream. Nothing here raises seq: the
  // speaker has to store the number of a frame it took, so the first is 5 and the second 6. The
  // 120 ms leave time for the report that follows.
  const frame = async (...ops: object[]) => {
    if (!openFrames.mock.lastCall) speaker.start();
    openFrames.mock.lastCall?.[1].onFrame({ seq: seq.get() + 1, ops });
    await pass(120);
  };
  const report = () => postState.mock.lastCall?.[0];
  const said = () => onClip.mock.calls.flat();
  return { audio, speaker, frame, fetchClip, said, onSilence, markUnheard, postState, openFrames, report };
}

const load = (uri: string, mode?: string) => ({ op: 'load', uri, mode });
const two = [load('a'), load('b', 'append')];

// A row holds the operations of one frame, the source that must then be set, and part of the
// reported state. Positions count from 0: prev at entry 0 gives -1 and halts with both entries
// kept, while removing entry 1 when it is current leaves one entry and puts the position back to
// 0.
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
  // An empty frame is enough to start the reports again: two more follow the single one from
  // before, with the new number 6.
  await frame();
  await pass(2_000);
  expect(postState).toHaveBeenCalledTimes(3);
  expect(report()).toMatchObject({ seq: 6 });
});

const says = (sentence: string, mode?: string) => load(`tts:?text=${sentence}`, mode);
const three = [says('One'), says('Two', 'append'), says('Three', 'append')];

test('a sound that takes its time is no pause, and a pause from another device counts meanwhile', async () => {
  const { audio, speaker, frame, fetchClip, said, report } = start();
  // The sound takes 3 s. The first check comes after about 2.1 s, while it is still being fetched;
  // the second after about 4.2 s, when it has come but the pause sent in between keeps it silent.
  fetchClip.mockImplementation((text) => new Promise((come) => setTimeout(come, 3_000, new Blob([text]))));
  await frame(says('One'));
  await pass(2_000);
  expect([report()?.paused, speaker.state]).toEqual([false, 'reads']);
  await frame({ op: 'pause', on: true });
  await pass(2_000);
  expect([said(), audio.paused, speaker.state]).toEqual([['One'], true, 'paused']);
});

// The columns are the failure, the sentences it hits, what is said meanwhile, and whether
// onSilence is told. A refused sentence is skipped if a later one can be had. If none can, or the
// status is 0, the speaker waits at the failed one.
test.each<[string, Error, string[], string[], boolean]>([
  ['that the server refuses is left out', new ApiError('No', 422), ['Two'], ['One', 'Three'], false],
  ['is left out with its neighbour', new ApiError('No', 500), ['One', 'Two'], ['Three'], false],
  ['is waited for if the server refuses them all', new ApiError('No voice', 503), ['Two', 'Three'], ['One'], true],
  ['is waited for while the server is away', new ApiError('offline', 0), ['Two'], ['One'], true],
])('a sentence %s', async (_, failure, failing, expected, tells) => {
  const { audio, frame, fetchClip, said, onSilence } = start();
  fetchClip.mockImplementation(async (text) => {
    if (failing.includes(text)) throw failure;
    return new Blob([text]);
  });
  await frame(...three);
  audio.dispatchEvent(new Event('ended'));
  await pass(6_000);
  expect([said(), onSilence.mock.calls]).toEqual([expected, tells ? [[failure]] : []]);
  // The mock reads this same array, so emptying it makes the fetches work again. A speaker that
  // waited now says Two, but not yet Three, as Two has not ended. One that went on does not return
  // to what it left out.
  failing.length = 0;
  await pass(2_000);
  expect(said()).toEqual(tells ? ['One', 'Two'] : expected);
});

test('a sound that just doesn’t come is told of, too', async () => {
  const { frame, fetchClip, onSilence } = start();
  // This promise never settles, so elapsed time and not a failure has to bring the message.
  fetchClip.mockImplementation(() => new Promise(() => {}));
  await frame(says('One'));
  await pass(5_000);
  expect(onSilence).toHaveBeenCalledOnce();
});

test('a reply of one sentence that the server refuses ends after a minute, unless the server was only away', async () => {
  const { frame, fetchClip, report } = start();
  fetchClip.mockRejectedValue(new ApiError('offline', 0));
  await frame(says('One'));
  await pass(90_000);
  // The minute runs from the refusals, not from the start: after 90 s offline and 50 s refused the
  // reply is still held, and 15 s later it has ended.
  fetchClip.mockRejectedValue(new ApiError('No', 422));
  await pass(50_000);
  expect(report()).toMatchObject({ idle: false, eof: false });
  await pass(15_000);
  expect(report()).toMatchObject({ idle: true, eof: true });
});

test('the end of a reply is reported until the server has taken that', async () => {
  const { audio, frame, postState, report } = start();
  await frame(says('One'));
  postState.mockResolvedValue(500);
  audio.dispatchEvent(new Event('ended'));
  await pass(3_000);
  // Clearing the earlier calls leaves those after the recovery to be counted. One accepted report
  // ends the repeating.
  postState.mockClear().mockResolvedValue(200);
  await pass(10_000);
  expect([postState.mock.calls.length, report()?.eof]).toEqual([1, true]);
});

test('a pause holds at once, and against the server, until that knows of it', async () => {
  const { audio, speaker, frame, postState, report } = start();
  await frame(says('One'));
  postState.mockResolvedValue(0);
  speaker.pressPause(true);
  // No time has passed since the press, so the pause cannot have waited for the server's answer.
  expect([audio.paused, speaker.state]).toEqual([true, 'paused']);
  await pass(5_000);
  // This would resume the voice, but the server has not taken the pause yet, so the speaker keeps
  // to it and goes on reporting it.
  await frame({ op: 'pause', on: false });
  expect([audio.paused, report()?.paused]).toEqual([true, true]);
  postState.mockResolvedValue(200);
  await pass(2_000);
  // Another device resumes.
  await frame({ op: 'pause', on: false });
  expect([audio.paused, speaker.state]).toEqual([false, 'reads']);
});

test('a pause that was pressed while another player read doesn’t hold up the next reply here', async () => {
  const { audio, speaker, frame, postState } = start();
  await frame(says('One'));
  postState.mockResolvedValueOnce(409);
  speaker.pressPause(true);
  await pass(1_000);
  await frame(says('Two'));
  expect([audio.paused, speaker.state]).toEqual([false, 'reads']);
});

// No answer yet and a status of 0 are different cases: in the first the new reply sounds, in the
// second the pause applies to it as well.
test.each([
  ['hasn’t acknowledged the pause yet, another reply sounds', new Promise<number>(() => {}), false],
  ['couldn’t be reached since the pause, it holds', Promise.resolve(0), true],
])('if the server %s', async (_, answer, isPaused) => {
  const { audio, speaker, frame, postState } = start();
  await frame(says('One'));
  postState.mockReturnValue(answer);
  speaker.pressPause(true);
  await pass(100);
  await frame(says('Berths'), says('Moorings', 'append'));
  expect(audio.paused).toBe(isPaused);
});

test.each([
  ['read nothing else', [], 0],
  ['ended the reply', [{ op: 'stop' }], 1],
  ['begun another one', [says('Berths')], 1],
])('after a break in which the server has %s, it is marked unheard if need be', async (_, ops, times) => {
  const { frame, openFrames, markUnheard } = start();
  let cut = () => {};
  // Just the first stream can be cut; the next opening falls back to the mock that stays open.
  openFrames.mockImplementationOnce(() => new Promise((end) => (cut = end)));
  await frame(...three);
  cut();
  await pass(1_000);
  await frame(...ops);
  await pass(5_000);
  expect(markUnheard).toHaveBeenCalledTimes(times);
});

test('a break in which the server has sent nothing is forgotten soon', async () => {
  const { frame, openFrames, markUnheard } = start();
  const ends: (() => void)[] = [];
  openFrames.mockImplementation((_after, { onOpen }) => {
    onOpen();
    return new Promise((end) => void ends.push(end));
  });
  await frame(...three);
  ends[0]?.();
  // Unlike in the test above, the stream has said that it is open and two more quiet seconds pass.
  // The stop then counts as a new event and not as something missed in the break.
  await pass(1_000 + 2_000);
  // The user ends the reply.
  await frame({ op: 'stop' });
  await pass(5_000);
  expect(markUnheard).not.toHaveBeenCalled();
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
  // Called on the element and not through the speaker, as a pause by the system would come.
  audio.pause();
  await pass(300);
  expect([audio.paused, report()?.paused]).toEqual([false, false]);
  audio.pause();
  await pass(300);
  expect([audio.paused, report()?.paused]).toEqual([true, true]);
});

test('one server speaks at a time: a second reply waits for the first, or until the user asks for it', async () => {
  const voice = createStore('desk');
  // The speakers and the turns need one another, so turns is looked up when this is called. A call
  // before the constant below is set would throw.
  const update = () => turns.update();
  const [desk, boat] = [start('desk', update), start('boat', update)];
  const turns = new VoiceTurns([desk.speaker, boat.speaker], systemClock, {
    has: (server) => server === voice.get(),
    give: voice.set,
    onEnd: update,
  });
  const sounding = () => [desk, boat].map(({ audio }) => !audio.paused);
  // Desk is silent, so boat gets the turn although the voice was at desk, and the voice moves to
  // boat. Desk's own load is then held.
  await boat.frame(load('a'));
  await desk.frame(load('b'));
  expect([sounding(), voice.get()]).toEqual([[false, true], 'boat']);
  // The server repeats the pause that it was told of.
  expect(desk.report()).toMatchObject({ paused: true, idle: false });
  await desk.frame({ op: 'pause', on: true });

  // The next sentence comes a moment late.
  await boat.frame({ op: 'stop' });
  // With the stop's 120 ms this makes 1,120 ms, less than the 1,500 ms that a turn outlasts its
  // last sentence, so boat still has the turn when c comes.
  await pass(1_000);
  await boat.frame(load('c'));
  expect(sounding()).toEqual([false, true]);
  voice.set('desk');
  update();
  await pass(120);
  expect([sounding(), desk.report()?.paused, boat.report()?.paused]).toEqual([[true, false], false, true]);

  await desk.frame({ op: 'stop' });
  // Now the gap runs out: the turn ends, onEnd updates the turns, and boat, still busy with c,
  // gets the voice back.
  await pass(1_500);
  expect([sounding(), voice.get()]).toEqual([[false, true], 'boat']);
});

test('a failing stream is opened again ever more slowly, until the speaker is stopped', async () => {
  const { speaker, openFrames } = start();
  openFrames.mockRejectedValue(new Error('offline'));
  speaker.start();
  // The stream is opened at 0, 1, 3 and 7 s. No frame came in, so the number asked after stays 4.
  await pass(1_000 + 2_000 + 4_000);
  speaker.stop();
  await pass(60_000);
  expect(openFrames.mock.calls.map(([after]) => after)).toEqual([4, 4, 4, 4]);
});

test('a stream that has gone dead is opened again after the last frame, but not while a reply is read', async () => {
  const { frame, openFrames } = start();
  await frame(says('One'));
  await pass(120_000);
  expect(openFrames).toHaveBeenCalledOnce();
  await frame({ op: 'stop' });
  openFrames.mock.lastCall?.[1].onBytes();
  // A silence of 58 s is borne, one of 64 s is not. The new stream asks for what follows 6, as two
  // frames have raised the number from 4.
  await pass(58_000);
  expect(openFrames).toHaveBeenCalledOnce();
  await pass(6_000);
  expect(openFrames.mock.calls.map(([after]) => after)).toEqual([4, 6]);
});

test('the 41st clip releases the oldest', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  const clips = new ClipCache(async (text) => new Blob([text]));
  // The cache keeps 40 clips, so the 41st pushes out number 0. Number 1 still gives the same URL,
  // which shows that it was kept.
  const urls = await Promise.all(Array.from({ length: 41 }, (_, n) => clips.get(`tts:text=${n}&voice=v`)));
  expect(revoke.mock.calls).toEqual([[urls[0]]]);
  expect(await clips.get('tts:text=1&voice=v')).toBe(urls[1]);
});
