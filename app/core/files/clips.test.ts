/*
 * Drives the clip player with a fake download and a fake audio element, so a test decides when
 * bytes arrive, when a download fails and when a clip ends. The active clip lives in the player's
 * module, so it is stopped before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const loads = new Map<string, { arrive: (bytes: Blob) => void; fail: () => void }>();
vi.mock('~/core/api/files/uploads', () => ({
  fetchUpload: (path: string) =>
    new Promise((arrive, reject) => loads.set(path, { arrive, fail: () => reject(new Error('gone')) })),
}));
const { playingClip, stopClip, toggleClip } = await import('./clips');

class FakeAudio extends EventTarget {
  static playing: FakeAudio[] = [];
  removeAttribute() {}
  async play() {
    FakeAudio.playing.push(this);
  }
  pause() {
    FakeAudio.playing = FakeAudio.playing.filter((audio) => audio !== this);
  }
}
// Vitest hoists this above the import of the player; FakeAudio is read only once a clip starts,
// when the class exists.
vi.mock('~/lib/dom/newAudio', () => ({ newAudio: () => new FakeAudio() }));

const settled = () => new Promise((done) => setTimeout(done));
const arrive = async (path: string) => {
  loads.get(path)?.arrive(new Blob([path]));
  await settled();
};
beforeEach(stopClip);

test('one clip plays at a time, and a superseded one never starts', async () => {
  toggleClip('a');
  expect(playingClip()).toBe('a');
  toggleClip('b');
  await arrive('a');
  // The tap on b aborted a's signal, so a's bytes are dropped before play().
  expect([playingClip(), FakeAudio.playing.length]).toEqual(['b', 0]);
  await arrive('b');
  const [b] = FakeAudio.playing;
  toggleClip('c');
  await arrive('c');
  // b's listeners went with its abort signal, so its late end must not stop c.
  b?.dispatchEvent(new Event('ended'));
  expect([playingClip(), FakeAudio.playing.length]).toEqual(['c', 1]);
  FakeAudio.playing[0]?.dispatchEvent(new Event('ended'));
  expect([playingClip(), FakeAudio.playing.length]).toEqual([null, 0]);
});

test('a second tap stops a clip that is still loading, and so does a failure', async () => {
  toggleClip('a');
  toggleClip('a');
  expect(playingClip()).toBeNull();
  toggleClip('a');
  loads.get('a')?.fail();
  await settled();
  expect(playingClip()).toBeNull();
});
