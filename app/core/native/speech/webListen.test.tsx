/*
 * Runs listenQuiet against a scripted speech recogniser and checks both its result and the events
 * it emits. Each test sets the static script, which start replays synchronously: a script that
 * ends the recogniser settles the session by itself, while one that only hears words leaves it
 * open for stop or cancel. The started list records how many sessions got as far as starting, and
 * on which track.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { chooseAudioDevice } from './audioDevices';
import { onListenReady, onQuietPartial, onQuietSpeech } from './hearing';
import { cancelQuietListen, listenQuiet, stopQuietListen } from './listen';
import { setActiveRecording } from './listenEvents';

type Play = (recogniser: StubRecogniser) => void;

/** A recogniser that replays a scripted sequence of events. */
class StubRecogniser {
  /**
   * Static because the code under test constructs the instances itself, so a test has no other
   * hold on them.
   */
  static play: Play = () => {};
  static started: (MediaStreamTrack | undefined)[] = [];
  onaudiostart = () => {};
  onspeechstart = () => {};
  onresult = (_: object) => {};
  onerror = (_: object) => {};
  onend = () => {};

  start(track?: MediaStreamTrack) {
    StubRecogniser.started.push(track);
    StubRecogniser.play(this);
  }
  stop() {
    this.onend();
  }
  /**
   * The error comes before the end, since the end handler drops the words only if it already knows
   * of the abort.
   */
  abort() {
    this.onerror({ error: 'aborted' });
    this.onend();
  }
  /**
   * Each stretch becomes one result with a single alternative, the shape from which the
   * transcripts are read.
   */
  hear(...stretches: string[]) {
    this.onresult({ results: stretches.map((transcript) => [{ transcript }]) });
  }
}

const getUserMedia = vi.spyOn(navigator.mediaDevices, 'getUserMedia');

beforeEach(() => {
  vi.stubGlobal('SpeechRecognition', StubRecogniser);
  StubRecogniser.started = [];
});

const fails =
  (error: string, ...words: string[]): Play =>
  (recogniser) => {
    if (words.length) recogniser.hear(...words);
    recogniser.onerror({ error });
    recogniser.onend();
  };

// The stretches 'pull ' and ' the weeds' lose their outer spaces and are joined by one. A network
// error keeps the words and marks them as broken off, but an abort discards them.
test.each<[string, Play, object]>([
  ['words', (recogniser) => [recogniser.hear('pull ', ' the weeds'), recogniser.onend()], { text: 'pull the weeds' }],
  ['silence', fails('no-speech'), { text: '' }],
  ['a refusal', fails('not-allowed'), { text: '', error: 'not-allowed' }],
  ['words before the line broke', fails('network', 'pull'), { text: 'pull', brokeOff: true }],
  ['words that were taken back', fails('aborted', 'pull'), { text: '', error: 'cancelled' }],
])('%s', async (_, play, heard) => {
  StubRecogniser.play = play;
  expect(await listenQuiet()).toEqual(heard);
});

test('emits ready, speech and partial results', async () => {
  const notified: unknown[] = [];
  const stops = [
    onListenReady(() => notified.push('ready')),
    onQuietSpeech(() => notified.push('speech')),
    onQuietPartial((text) => notified.push(text)),
  ];
  StubRecogniser.play = (recogniser) => {
    recogniser.onaudiostart();
    recogniser.onspeechstart();
    // A blank transcript collapses to empty text and gives no partial, so the list holds three
    // entries, not four.
    recogniser.hear(' ');
    recogniser.hear('pull');
    recogniser.onend();
  };
  await listenQuiet();
  expect(notified).toEqual(['ready', 'speech', 'pull']);
  for (const stop of stops) stop();
  await listenQuiet();
  expect(notified).toHaveLength(3);
});

test('stop keeps the words, cancel drops them, and a new session ends the previous one', async () => {
  // This script never ends the recogniser, so each session stays pending until something outside
  // ends it.
  StubRecogniser.play = (recogniser) => recogniser.hear('pull');
  const started = (times: number) => expect.poll(() => StubRecogniser.started).toHaveLength(times);
  const first = listenQuiet();
  // The microphone opens asynchronously. Waiting for the start makes the second call abort a
  // running recogniser, not one that is still opening.
  await started(1);
  const second = listenQuiet();
  expect(await first).toEqual({ text: '', error: 'cancelled' });
  await started(2);
  stopQuietListen();
  expect(await second).toEqual({ text: 'pull' });

  const third = listenQuiet();
  await started(3);
  const recording = { stop: vi.fn(), cancel: vi.fn(), done: Promise.resolve() };
  setActiveRecording(recording);
  cancelQuietListen();
  expect(recording.cancel).toHaveBeenCalled();
  setActiveRecording(null);
  cancelQuietListen();
  expect(await third).toEqual({ text: '', error: 'cancelled' });
});

test('the chosen microphone is used, skipped when missing, and not left open after a cancel', async () => {
  chooseAudioDevice('mic', 'desk');
  StubRecogniser.play = (recogniser) => recogniser.onend();
  // The failed request for the chosen device is swallowed, and the recogniser starts without a
  // track.
  getUserMedia.mockRejectedValueOnce(new Error('gone'));
  expect(await listenQuiet()).toEqual({ text: '' });
  expect(getUserMedia).toHaveBeenCalledWith({ audio: { deviceId: { exact: 'desk' } } });

  const stream = new AudioContext().createMediaStreamDestination().stream;
  const [track] = stream.getAudioTracks();
  getUserMedia.mockResolvedValue(stream);
  const cancelled = listenQuiet();
  // Cancelled before the microphone request settles, so no second start is recorded, and the
  // stream is stopped once it arrives.
  cancelQuietListen();
  expect(await cancelled).toEqual({ text: '', error: 'cancelled' });
  expect(StubRecogniser.started).toEqual([undefined]);
  expect(track?.readyState).toBe('ended');

  // The mock returns the same stream again. Its track has already ended, but the stub takes it
  // regardless.
  await listenQuiet();
  expect(StubRecogniser.started).toEqual([undefined, track]);
  chooseAudioDevice('mic', '');
});
