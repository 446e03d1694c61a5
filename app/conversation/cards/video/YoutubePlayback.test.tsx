/*
 * Checks how a YouTube video's playback moves between an embedded frame and the server's music
 * player. The frame, the server calls and the clock are all replaced: tests send player reports as
 * window messages, move the clock by hand, then read the commands posted to the frame and the
 * actions sent to the server. Positions are in seconds on the player's side and in milliseconds on
 * the server's.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { ApiError } from '~/core/model/apiError';
import { YoutubePlayback } from './YoutubePlayback';

const id = 'abcdefghijk';
const uri = `yt:https://www.youtube.com/watch?v=${id}`;

/** A playback with a frame that records the commands it gets, and whose reports the test sends. */
function setUp() {
  const clock = { now: Date.now() };
  // The global clock follows the same variable as the injected one, so code that reads either sees
  // the same moment.
  vi.spyOn(Date, 'now').mockImplementation(() => clock.now);
  const deps = {
    fetchMusicState: vi.fn().mockResolvedValue({}),
    sendMusicAction: vi.fn().mockResolvedValue({}),
    now: () => clock.now,
  };
  const playback = new YoutubePlayback({ site: 'youtube', url: '', id, start: 5, tall: false }, deps);

  const frame = document.body.appendChild(document.createElement('iframe'));
  // Shadows the property on this one element: its origin reads as player.test, yet no page is
  // loaded.
  Object.defineProperty(frame, 'src', { value: 'https://player.test/embed' });
  const posted = vi.spyOn(frame.contentWindow as Window, 'postMessage').mockImplementation(() => {});
  const detach = playback.attach(frame);
  onTestFinished(() => {
    detach();
    frame.remove();
    vi.restoreAllMocks();
  });

  // Player state 1 means playing. The last argument overrides the window or origin that the
  // message claims to come from.
  const reportPlaying = (currentTime: number, from: MessageEventInit = {}) => {
    const data = JSON.stringify({ event: 'infoDelivery', info: { playerState: 1, currentTime } });
    dispatchEvent(
      new MessageEvent('message', { data, source: frame.contentWindow, origin: 'https://player.test', ...from }),
    );
  };
  return { ...deps, clock, playback, posted, detach, reportPlaying };
}

test('only the frame’s own window and origin are heard, and written to', () => {
  const { playback, reportPlaying, posted, sendMusicAction } = setUp();
  reportPlaying(40, { origin: 'https://evil.test' });
  reportPlaying(40, { source: window });
  // Had either report been accepted, the video would count as playing and this would start the
  // sound.
  playback.onScreenOff();
  expect(sendMusicAction).not.toHaveBeenCalled();
  expect(posted.mock.calls[0]).toEqual(['{"event":"listening","id":1,"channel":"widget"}', 'https://player.test']);
});

test('when the screen goes off, the sound carries on from the same point, once', async () => {
  const { playback, reportPlaying, clock, sendMusicAction } = setUp();
  sendMusicAction.mockRejectedValue(new ApiError('held', 409, { held: true }));
  reportPlaying(40);
  // The video was at 40 s and has played on for 2.5 s, so it stands at 42.5, which is rounded down
  // to 42 for the server.
  clock.now += 2_500;
  playback.onScreenOff();
  await expect.poll(playback.state.get).toMatchObject({ listening: false, note: { kind: 'held' } });
  // The video counts as playing again, but the clock has not moved since the first attempt, so the
  // three-second cool-down stops a second one, even though the first was refused.
  reportPlaying(43);
  playback.onScreenOff();
  expect(sendMusicAction.mock.calls).toEqual([['play', { uri, start: 42 }]]);
});

test('opening the video outside does not start the sound for ten seconds', () => {
  const { playback, reportPlaying, clock, sendMusicAction } = setUp();
  reportPlaying(40);
  playback.beforeOpeningOutside();
  clock.now += 9_999;
  playback.onScreenOff();
  expect(sendMusicAction).not.toHaveBeenCalled();
  // The hold ends at exactly 10,000 ms, as the comparison is strict.
  clock.now += 1;
  playback.onScreenOff();
  expect(sendMusicAction).toHaveBeenCalledOnce();
});

test('back to video pauses the server and seeks to where it stopped', async () => {
  const { playback, posted, fetchMusicState, sendMusicAction } = setUp();
  await playback.listen();
  fetchMusicState.mockResolvedValue({ now: { uri, pos_ms: 60_000 } });
  // The answer to the pause is newer than the state fetched before it, so 61.5 s wins over 60 s.
  sendMusicAction.mockResolvedValue({ now: { uri, pos_ms: 61_500 } });
  await playback.backToVideo();
  expect(posted.mock.calls.slice(-2).map(([text]) => JSON.parse(text))).toMatchObject([
    { func: 'seekTo', args: [61.5, true] },
    { func: 'playVideo' },
  ]);
  expect(playback.state.get()).toMatchObject({ listening: false, note: undefined });
});

test('playing the video moves its sound here from the server, also when that began on an earlier visit', async () => {
  const { playback, posted, fetchMusicState, sendMusicAction } = setUp();
  fetchMusicState.mockResolvedValue({ now: { uri, pos_ms: 60_000 } });
  // Nothing was listened to in this playback, so only the server's state reveals that the sound is
  // playing there.
  await playback.watch();
  expect(playback.state.get().viewerOpen).toBe(true);
  expect(sendMusicAction.mock.calls).toEqual([['pause']]);
  expect(posted.mock.calls.slice(-2).map(([text]) => JSON.parse(text).func)).toEqual(['seekTo', 'playVideo']);
});

test('when something else plays there, it is left alone, and the viewer reopens at the last known position', async () => {
  const { playback, reportPlaying, detach, clock, fetchMusicState, sendMusicAction } = setUp();
  fetchMusicState.mockResolvedValue({ now: { uri: 'song', pos_ms: 1_000 } });
  reportPlaying(40);
  // Detaching marks the video as paused at 40 s, so the minute that follows adds nothing. With no
  // frame left to seek, the position becomes the viewer's start.
  detach();
  clock.now += 60_000;
  await playback.backToVideo();
  expect(sendMusicAction).not.toHaveBeenCalled();
  expect(playback.state.get()).toMatchObject({ viewerOpen: true, startAt: 40 });
});
