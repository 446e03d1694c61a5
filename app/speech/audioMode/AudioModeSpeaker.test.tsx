/*
 * Runs AudioModeSpeaker and LineClips together in a browser, to check which voice says a line, how
 * often its clip is requested and which events the caller hears. The clip request is a function
 * passed in by the test, while playback and speech synthesis are mocked or stubbed wherever a test
 * must decide their outcome. A line is spoken only after its clip promise settles, so most
 * expectations poll.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ApiError } from '~/core/model/apiError';
import { chooseAudioDevice } from '~/core/native/speech/audioDevices';
import { systemClock } from '~/lib/time';
import silence from '~/speech/output/silence.flac';
import { AudioModeSpeaker, LineClips } from './AudioModeSpeaker';

// Restoring the mocks does not bring back a stubbed global, so both calls are needed to return
// `speechSynthesis` to the next test.
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * It has a size and an audio type, so LineClips accepts it and makes an object URL. Only playing
 * it fails.
 */
const brokenClip = async () => new Blob(['no sound'], { type: 'audio/wav' });

/**
 * The mocked `speak` records the text and fires no events, so a synthesised line stays in
 * `loading`.
 */
function speakerWith(answer: () => Promise<Blob>) {
  const fetchClip = vi.fn(answer);
  const synthesised: string[] = [];
  vi.spyOn(speechSynthesis, 'speak').mockImplementation(({ text }) => void synthesised.push(text));
  return { speaker: new AudioModeSpeaker(new LineClips(fetchClip, systemClock)), fetchClip, synthesised };
}

it('plays only the newest line, fetches none twice, and can pause it', async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  // Without a source the broken clip is never loaded, so no error event can push the line over to
  // synthesis.
  vi.spyOn(HTMLMediaElement.prototype, 'src', 'set').mockImplementation(() => {});
  const { speaker, fetchClip } = speakerWith(brokenClip);
  speaker.prefetch('two');
  speaker.say('one');
  speaker.pause();
  // Pausing during `loading` drops the line and its engine, so there is nothing to resume although
  // the state is `paused`.
  expect([speaker.state.get(), speaker.resume()]).toEqual(['paused', false]);
  speaker.say('two');
  await expect.poll(speaker.state.get).toBe('speaking');
  // Line one was cut off before its clip arrived, so only two plays. Its request still counts, and
  // two reuses the prefetched clip, which makes two requests.
  expect([play.mock.calls.length, fetchClip.mock.calls.length]).toEqual([1, 2]);
  speaker.pause();
  expect([speaker.resume(), speaker.state.get()]).toEqual([true, 'speaking']);
});

it('speaks each line on the speaker that is chosen by then', () => {
  const sinks = vi.spyOn(HTMLMediaElement.prototype, 'setSinkId').mockResolvedValue();
  const { speaker } = speakerWith(brokenClip);
  speaker.say('one');
  chooseAudioDevice('speaker', 'desk');
  speaker.say('two');
  expect(sinks.mock.lastCall).toEqual(['desk']);
  // Ends line two before its clip promise settles, so nothing starts to play after the test.
  speaker.halt();
  chooseAudioDevice('speaker', '');
});

it('plays a line from its start when a press repeats it', async () => {
  // A browser plays nothing before the first press.
  await userEvent.keyboard('{ArrowLeft}');
  const play = vi.spyOn(HTMLAudioElement.prototype, 'play');
  const { speaker } = speakerWith(async () => (await fetch(silence)).blob());
  // The element on which `play` was first called; undefined until then, which the poll below
  // treats as not yet.
  const place = () => (play.mock.contexts[0] as HTMLAudioElement | undefined)?.currentTime;
  speaker.say('one');
  await expect.poll(place).toBeGreaterThan(0);
  speaker.halt();
  // From here `play` no longer moves the position, so the last check sees where setting the source
  // again has left it.
  play.mockResolvedValue();
  // Speaking inside the key handler makes the repeat part of a real press.
  addEventListener('keydown', () => speaker.say('one'), { once: true });
  await userEvent.keyboard('{ArrowLeft}');
  await expect.poll(() => play.mock.calls.length).toBe(2);
  expect(place()).toBe(0);
});

// The number is how many requests two lines cause. A 404 switches clips off for that server, so
// the second line goes straight to synthesis; after the other failures it is requested too.
it.each([
  ['a clip that does not play', brokenClip, 2],
  ['a failed request', () => Promise.reject(new ApiError('broken', 500)), 2],
  ['a proxy’s answer', () => Promise.reject(new ApiError('away', 503, {}, undefined, 'https://home.test')), 2],
  ['a server without clips', () => Promise.reject(new ApiError('not found', 404)), 1],
])('says each line once in the page’s voice after %s', async (_, answer, requests) => {
  const { speaker, fetchClip, synthesised } = speakerWith(answer);
  speaker.say('one');
  await expect.poll(() => synthesised).toEqual(['one']);
  speaker.say('two');
  await expect.poll(() => synthesised).toEqual(['one', 'two']);
  expect(fetchClip).toHaveBeenCalledTimes(requests);
  // Clips and switched-off servers are both kept by server, so another server gets a request of
  // its own even for a text that is already known.
  speaker.prefetch('two', 'https://other.test');
  expect(fetchClip).toHaveBeenCalledTimes(requests + 1);
});

it.each([0, 503])(
  'asks again for a line without a sound (%d), where the page has no voice of its own',
  async (status) => {
    const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
    const { speaker, fetchClip } = speakerWith(brokenClip);
    // This must follow `speakerWith`, which spies on the real `speechSynthesis`.
    vi.stubGlobal('speechSynthesis', undefined);
    // Only the first request fails; the next one gets the clip, which the mocked `play` accepts.
    fetchClip.mockRejectedValueOnce(new ApiError('away', status));
    const onEnd = vi.fn();
    speaker.say('one', { onEnd });
    // LineClips forgets the failed clip before `onEnd` is called, so waiting for it ensures that
    // the second `say` makes a new request.
    await expect.poll(() => onEnd.mock.calls.length).toBe(1);
    speaker.say('one');
    await expect.poll(() => play.mock.calls.length).toBe(1);
  },
);

it('lets each part of a line be read by a voice of its language', async () => {
  document.documentElement.lang = 'de';
  const speak = vi.spyOn(speechSynthesis, 'speak').mockImplementation(() => {});
  const noClip = () => Promise.reject(new ApiError('not found', 404));
  const speaker = new AudioModeSpeaker(new LineClips(noClip, systemClock));
  // The second part names no language and takes the page's `de`; the third has nothing to say and
  // gets no utterance.
  speaker.say([{ text: 'You said: ', lang: 'en' }, { text: 'Bis morgen.' }, { text: '', lang: 'en' }]);
  await expect.poll(() => speak.mock.calls.map(([{ lang }]) => lang)).toEqual(['en', 'de']);
});

it('goes on without any voice, and tells nothing more of a line that was cut off', async () => {
  const events: string[] = [];
  const told = (line: string) => ({
    onBegin: () => void events.push(`${line} begins`),
    onEnd: () => void events.push(`${line} ends`),
  });
  // An empty blob does not count as sound. Without synthesis either, the line begins and ends at
  // once, so a caller that waits for `onEnd` is not left hanging.
  const { speaker } = speakerWith(async () => new Blob([]));
  vi.stubGlobal('speechSynthesis', undefined);
  speaker.say('one', told('one'));
  speaker.say('two', told('two'));
  await expect.poll(() => events).toEqual(['two begins', 'two ends']);
  expect(speaker.state.get()).toBe('idle');
});

it('releases the oldest clip beyond twelve, and the rest in the end', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  const { speaker } = speakerWith(brokenClip);
  for (let line = 0; line < 13; line++) speaker.prefetch(`line ${line}`);
  await expect.poll(() => revoke.mock.calls.length).toBe(1);
  speaker.dispose();
  await expect.poll(() => revoke.mock.calls.length).toBe(13);
});

// Keep this test last: the failure sets a flag in the module that is not reset, and from then on a
// synthesis that lists no voices counts as absent.
it('without a voice, ends a line that never begins, also if the page’s synthesis says that it is speaking', async () => {
  vi.useFakeTimers();
  const speak = vi.fn((utterance: SpeechSynthesisUtterance) => {
    // Only the long line reports a start, which takes it out of `loading` and so past both checks
    // for a stuck synthesis.
    if (utterance.text === 'long') utterance.onstart?.(new SpeechSynthesisEvent('start', { utterance }));
  });
  vi.stubGlobal('speechSynthesis', { speak, speaking: true, getVoices: () => [], cancel() {}, resume() {} });
  const speaker = new AudioModeSpeaker(new LineClips(async () => new Blob([]), systemClock));
  speaker.say('long');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(speaker.state.get()).toBe('speaking');
  const onEnd = vi.fn();
  speaker.say('silent', { onEnd });
  // As `speaking` is true, the check after 2 seconds is passed over and the one after 10 decides:
  // nothing at 9,000 ms, the end by 10,100 ms.
  await vi.advanceTimersByTimeAsync(9_000);
  expect(onEnd).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1_100);
  expect(onEnd).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
