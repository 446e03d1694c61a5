/*
 * Drives voice clips from the microphone to a file named in the box of draft "s1", with a fake
 * recorder, a fake microphone and a server that answers from memory. Before each test the core is
 * loaded and the clock is then faked, so timers move only when a test advances them or waits. The
 * tests read the outcome from the box, the status line and the requests that were sent. The
 * recorder delivers its data a timer after it is stopped, so these have to be awaited.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';
import type { ClipDeps } from './ClipRecording';

let refuses = false;
let core: Awaited<ReturnType<typeof load>>;

async function load() {
  let draft = {};
  const { sent } = await startCore(pairedWithBoth(), ({ method, path, body }) => {
    // The last draft posted is what later reads under /draft get back.
    if (method === 'POST' && path === '/draft') draft = body as object;
    if (!path.startsWith('/upload')) return path.startsWith('/draft') ? draft : {};
    // An upload is stored under the name in its query, so name=a.m4a gives /up/a.m4a. With refuses
    // set it fails with status 507.
    return refuses ? 507 : { path: `/up/${new URLSearchParams(path.split('?')[1]).get('name')}` };
  });
  const { boxOf } = await import('~/core/sessions/drafts/box');
  return {
    ...(await import('./ClipRecording')),
    ...(await import('./arrivals')),
    ...(await import('./clipUploads')),
    ...(await import('./attachTarget')),
    ...(await import('./thrownAway')),
    ...(await import('~/core/sessions/sends/sends')),
    clock: (await import('~/lib/time')).systemClock,
    box: boxOf('s1'),
    uploads: () => sent.filter(({ path }) => path.startsWith('/upload')),
  };
}

beforeEach(async () => {
  refuses = false;
  core = await load();
  // File names come from this time: a clip that stops at once ends in 090307, one that runs five
  // minutes in 090807.
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 9, 3, 7) });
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
    // Like a real recorder, it turns inactive at once but hands over its data and calls onstop
    // later. Code that runs between the two sees a clip that is still being saved.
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
  const createRecorder = () => recorder as unknown as MediaRecorder;
  const claimMic = vi.fn<ClipDeps['claimMic']>();
  const deps = {
    clock: core.clock,
    claimMic,
    openMicrophone,
    createRecorder,
    holdMic: () => releaseHold,
    vibrate() {},
  };
  const clip = new core.ClipRecording(deps, () => ({ draftKey: 's1' }));
  return { clip, track, recorder, claimMic, openMicrophone, releaseHold };
}

/** What is said below the box. */
const status = () => core.statuses.get().s1;
const files = () => core.box.content().files;

test('after five minutes the clip is kept by itself, named after the time and its format', async () => {
  const { clip, track, releaseHold } = setUp();
  await clip.start();
  // Ten seconds more than the limit, to show that the count stays at 300 and that the clip ends
  // without a call to keep.
  await vi.advanceTimersByTimeAsync(310_000);
  expect(clip.seconds.get()).toBe(300);
  await vi.waitFor(() => expect(files()).toEqual(['/up/voice-clip-20260105-090807.m4a']));
  expect([clip.phase.get(), track.stop.mock.calls.length, releaseHold.mock.calls.length]).toEqual(['idle', 1, 1]);
});

test('a clip that could not be stored stays with its words, to be stored or thrown away', async () => {
  const { clip } = setUp();
  refuses = true;
  await clip.start();
  clip.keep();
  // A failed upload leaves the clip in endedClips with isSaving false, which tells it from one
  // still under way.
  const unsaved = () => Object.values(core.endedClips.get()).find((one) => one && !one.isSaving);
  await vi.waitFor(() => expect(unsaved()).toBeDefined());
  core.box.write('Listen');
  // The message takes the clip's pending path along with the words, so the later upload has to
  // fill in the path there and not in the emptied box.
  const id = core.addSend('s1', { text: core.box.text() }, { fromBox: true });
  expect(core.box.text()).toBe('');
  refuses = false;
  const [ended] = [unsaved()];
  if (ended) await core.saveClip(ended);
  expect(core.findSend('s1', id)?.text).toBe('Listen\n\nShared file: /up/voice-clip-20260105-090307.m4a');
  expect(core.box.text()).toBe('');
});

test.each([
  ['goes', 'The microphone has gone.'],
  ['is left', 'You left while recording.'],
  ['is opened elsewhere', 'The microphone has gone.'],
])('when the microphone %s, what was recorded is attached, with the reason', async (end, why) => {
  const { clip, recorder, claimMic, releaseHold } = setUp();
  await clip.start();
  // The browser stops the recorder of a microphone that has gone.
  if (end === 'goes') recorder.stop();
  else if (end === 'is left') clip.breakOff('composer.clip.left');
  else claimMic.mock.lastCall?.[0]();
  await vi.waitFor(() => expect(files()).toEqual(['/up/voice-clip-20260105-090307.m4a']));
  expect(status()).toEqual({ text: expect.stringContaining(why) });
  expect([clip.phase.get(), releaseHold.mock.calls.length]).toEqual(['idle', 1]);
});

test('a clip that was thrown away can be brought back, also while the next one is recorded', async () => {
  const { clip, recorder, releaseHold } = setUp();
  await clip.start();
  clip.discard();
  expect(clip.phase.get()).toBe('idle');
  // Lets the stopped recorder deliver its part. Only then does the discarded clip reach throwAway,
  // which offers the undo.
  await vi.advanceTimersByTimeAsync(1);
  expect([core.uploads(), core.box.text(), releaseHold.mock.calls.length]).toEqual([[], '', 1]);
  expect(core.thrownAway.get()).toMatchObject({ draftKey: 's1', name: 'Voice note' });
  // Both recordings share this fake, which stop() has left inactive. Ending a recording does
  // nothing while its recorder is inactive.
  recorder.state = 'recording';
  await clip.start();
  core.thrownAway.get()?.undo();
  await vi.waitFor(() => expect(files()).toHaveLength(1));
  expect(clip.phase.get()).toBe('recording');
  await vi.advanceTimersByTimeAsync(6_000);
  expect(core.thrownAway.get()).toBeNull();
});

test('a microphone that is granted after the user has left is closed at once', async () => {
  const { clip, track, recorder } = setUp();
  const starting = clip.start();
  // Comes while start() still awaits the microphone. It changes the attempt number, so start()
  // closes the stream it is then given instead of recording.
  clip.discard();
  await starting;
  expect(track.stop).toHaveBeenCalled();
  expect(recorder.start).not.toHaveBeenCalled();
  expect(clip.phase.get()).toBe('idle');
});

test('a refused microphone says why, and an empty recording is dropped silently', async () => {
  const { clip, openMicrophone } = setUp({ heard: '' });
  openMicrophone.mockRejectedValueOnce(new Error('Device not found'));
  await clip.start();
  expect(status()).toEqual({ text: 'No microphone — Device not found.', failed: true });
  openMicrophone.mockRejectedValueOnce(new DOMException('Permission denied', 'NotAllowedError'));
  await clip.start();
  expect(status()).toEqual({ text: expect.stringContaining('blocked for this app'), failed: true });

  // The two rejections were for one call each, so this start gets the stream. Its only chunk has
  // size 0 and is skipped, which leaves no clip to upload.
  await clip.start();
  clip.keep();
  await vi.runAllTimersAsync();
  expect([core.uploads(), core.box.text(), status()]).toEqual([[], '', null]);
  expect(clip.phase.get()).toBe('idle');
});

test('a message that waits for a recording in which nothing was heard doesn’t wait for ever', async () => {
  const { clip } = setUp({ heard: '' });
  await clip.start();
  core.box.write('Listen');
  const id = core.addSend('s1', { text: core.box.text(), waitsFor: ['clip'] }, { fromBox: true });
  // Nobody calls keep() here: waiting for the message asks its pending clip to finish, and that
  // ends the recording.
  const ready = core.messageReady('s1', id);
  await vi.runAllTimersAsync();
  expect(core.findSend('s1', id)).toMatchObject({ state: 'failed', error: 'clip: Nothing was said.' });
  expect(await ready).toBeUndefined();
  core.takeUpFailed('s1', id);
  expect(core.box.content().words).toBe('Listen');
});
