import { beforeEach, expect, test, vi } from 'vitest';
import { systemClock } from '~/lib/time';
import { type ClipDeps, ClipRecording } from './ClipRecording';
import { incomingOf, moveIncoming } from './incoming';
import { thrownAway } from './thrownAway';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 9, 3, 7) });
  // What another test has left in the box.
  moveIncoming('s1', '', crypto.randomUUID());
});

function setUp({ heard = 'sound', mimeType = 'audio/mp4;codecs=aac' } = {}) {
  const track = { stop: vi.fn() };
  const stream = { getTracks: () => [track] } as unknown as MediaStream;
  const recorder = {
    mimeType,
    state: 'recording',
    ondataavailable: (_: { data: Blob }) => {},
    onstop: null as (() => void) | null,
    start: vi.fn(),
    stop() {
      recorder.state = 'inactive';
      setTimeout(() => {
        recorder.ondataavailable({ data: new Blob([heard]) });
        recorder.onstop?.();
      });
    },
  };
  const openMicrophone = vi.fn(async () => stream);
  const releaseHold = vi.fn();
  const target = {
    draftKey: 's1',
    onFiles: vi.fn(),
    onStatus: vi.fn(),
    keep: vi.fn(async (file: File) => `/up/${file.name}`),
  };
  const createRecorder = () => recorder as unknown as MediaRecorder;
  const claimMic = vi.fn<ClipDeps['claimMic']>();
  const deps = {
    clock: systemClock,
    claimMic,
    openMicrophone,
    createRecorder,
    holdMic: () => releaseHold,
    vibrate() {},
  };
  return {
    clip: new ClipRecording(deps, () => target),
    track,
    recorder,
    claimMic,
    openMicrophone,
    releaseHold,
    ...target,
  };
}

test('after five minutes the clip is kept by itself, named after the time and its format', async () => {
  const { clip, track, releaseHold, keep, onFiles } = setUp();
  await clip.start();
  await vi.advanceTimersByTimeAsync(310_000);
  expect(clip.seconds.get()).toBe(300);
  expect(onFiles).toHaveBeenCalledExactlyOnceWith(['/up/voice-clip-20260105-090807.m4a'], '');
  expect(keep.mock.calls[0]?.[0].type).toBe('audio/mp4');
  expect([clip.phase.get(), track.stop.mock.calls.length, releaseHold.mock.calls.length]).toEqual(['idle', 1, 1]);
});

test('a clip that fails after its message has left the box belongs to that message alone', async () => {
  const { clip, keep, onFiles, onStatus } = setUp();
  keep.mockRejectedValueOnce(new Error('offline'));
  await clip.start();
  clip.keep();
  moveIncoming('s1', '', 'm1');
  await vi.runAllTimersAsync();
  const [waiting] = incomingOf('s1', 'm1');
  expect([waiting?.failure, incomingOf('s1')]).toEqual(['offline', []]);
  const next = setUp();
  next.clip.open();
  expect(next.clip.phase.get()).toBe('idle');
  expect(await waiting?.finish()).toBe(true);
  expect([onFiles.mock.calls, onStatus.mock.calls.flat().filter((status) => status?.failed)]).toEqual([[], []]);
});

test('a clip that could not be stored waits for the user to return, and to store it or throw it away', async () => {
  for (const ending of ['keep', 'discard'] as const) {
    const left = setUp();
    left.keep.mockRejectedValueOnce(new Error('offline'));
    const leave = left.clip.open();
    await left.clip.start();
    left.clip.keep();
    leave();
    await vi.runAllTimersAsync();
    expect(left.onStatus).toHaveBeenLastCalledWith({ text: 'offline', failed: true });

    const { clip, onFiles, onStatus } = setUp();
    clip.open();
    expect(clip.phase.get()).toBe('failed');

    clip[ending]();
    await vi.runAllTimersAsync();
    expect(clip.phase.get()).toBe('idle');
    expect(onStatus).toHaveBeenLastCalledWith(null);
    expect(onFiles).toHaveBeenCalledTimes(ending === 'keep' ? 1 : 0);
  }
});

test.each([
  ['goes', 'The microphone has gone.'],
  ['is left', 'You left while recording.'],
  ['is opened elsewhere', 'The microphone has gone.'],
])('when the microphone %s, what was recorded is attached, with the reason', async (end, why) => {
  const { clip, recorder, claimMic, onFiles, onStatus, releaseHold } = setUp();
  const leave = clip.open();
  await clip.start();
  // The browser stops the recorder of a microphone that has gone.
  if (end === 'goes') recorder.stop();
  else if (end === 'is left') leave();
  else claimMic.mock.lastCall?.[0]();
  await vi.runAllTimersAsync();
  expect(onFiles).toHaveBeenCalledExactlyOnceWith(['/up/voice-clip-20260105-090307.m4a'], '');
  expect(onStatus).toHaveBeenLastCalledWith({ text: expect.stringContaining(why) });
  expect([clip.phase.get(), releaseHold.mock.calls.length]).toEqual(['idle', 1]);
});

test('a clip that was thrown away can be brought back, also while the next one is recorded', async () => {
  const { clip, recorder, onFiles, keep, releaseHold } = setUp();
  await clip.start();
  clip.discard();
  expect(clip.phase.get()).toBe('idle');
  await vi.advanceTimersByTimeAsync(1);
  expect([keep.mock.calls, releaseHold.mock.calls.length]).toEqual([[], 1]);
  expect(thrownAway.get()).toMatchObject({ draftKey: 's1', name: 'Voice note' });
  recorder.state = 'recording';
  await clip.start();
  thrownAway.get()?.undo();
  await vi.advanceTimersByTimeAsync(1);
  expect([onFiles.mock.calls.length, clip.phase.get()]).toEqual([1, 'recording']);
  await vi.advanceTimersByTimeAsync(6_000);
  expect(thrownAway.get()).toBeNull();
});

test('a microphone that is granted after the user has left is closed at once', async () => {
  const { clip, track, recorder } = setUp();
  const starting = clip.start();
  clip.discard();
  await starting;
  expect(track.stop).toHaveBeenCalled();
  expect(recorder.start).not.toHaveBeenCalled();
  expect(clip.phase.get()).toBe('idle');
});

test('a refused microphone says why, and an empty recording is dropped silently', async () => {
  const { clip, openMicrophone, keep, onStatus } = setUp({ heard: '' });
  openMicrophone.mockRejectedValueOnce(new Error('Device not found'));
  await clip.start();
  expect(onStatus).toHaveBeenLastCalledWith({ text: 'No microphone — Device not found.', failed: true });
  openMicrophone.mockRejectedValueOnce(new DOMException('Permission denied', 'NotAllowedError'));
  await clip.start();
  expect(onStatus).toHaveBeenLastCalledWith({ text: expect.stringContaining('blocked for this app'), failed: true });

  await clip.start();
  clip.keep();
  await vi.runAllTimersAsync();
  expect(keep).not.toHaveBeenCalled();
  expect(onStatus).toHaveBeenLastCalledWith(null);
  expect(clip.phase.get()).toBe('idle');
});
