/*
 * Checks `playCue` against a fake audio graph that, like Safari, runs only after a press. A tone
 * counts as sounding when its context runs and its connections still lead to the destination. The
 * steps depend on their order, because `listen.ts` keeps one context between cues.
 */
import { expect, test, vi } from 'vitest';
import { playCue } from './listen';

class FakeNode {
  frequency = {};
  gain = { setValueAtTime() {}, exponentialRampToValueAtTime() {} };
  to?: FakeNode;

  connect(to: FakeNode) {
    this.to = to;
    return to;
  }
  disconnect() {
    this.to = undefined;
  }
  start() {}
  stop() {}
  get end(): FakeNode {
    // Follows tone, volume and output to the destination. Once the output is disconnected, the
    // chain ends there and the tone no longer counts.
    return this.to?.end ?? this;
  }
}

let isPressed = false;
const contexts: SafariContext[] = [];

/** Can run only once it was made or resumed in a press. */
class SafariContext {
  state = 'suspended';
  currentTime = 0;
  destination = new FakeNode();
  tones: FakeNode[] = [];
  private isAllowed = false;

  constructor() {
    contexts.push(this);
    void this.resume();
  }
  async resume() {
    // Permission sticks, so a later resume outside a press succeeds too.
    this.isAllowed ||= isPressed;
    if (this.isAllowed) this.state = 'running';
  }
  async suspend() {
    this.state = 'suspended';
  }
  async close() {
    this.state = 'closed';
  }
  createGain = () => new FakeNode();
  createOscillator() {
    const tone = new FakeNode();
    this.tones.push(tone);
    return tone;
  }
}

const running = () => contexts.filter(({ state }) => state === 'running');
const sounding = () => running().flatMap(({ tones, destination }) => tones.filter(({ end }) => end === destination));

function play(inPress = false): number {
  isPressed = inPress;
  playCue('listen');
  isPressed = false;
  return sounding().length;
}

test('in Safari, each cue sounds from the first one in a press on, and no context runs in between', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', SafariContext);
  vi.stubGlobal('navigator', { vendor: 'Apple Computer, Inc.' });
  expect(play()).toBe(0);
  await vi.advanceTimersByTimeAsync(1_000);
  // Without the tones that could not sound before.
  expect(play(true)).toBe(2);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(running()).toEqual([]);
  expect(play()).toBe(2);
  // The cue before has its timer at 600 ms: the next cue starts 100 ms ahead of it, and the last
  // check comes 100 ms after it.
  await vi.advanceTimersByTimeAsync(500);
  play();
  // The end of the cue before doesn't cut this one off.
  await vi.advanceTimersByTimeAsync(200);
  expect(sounding()).toHaveLength(2);
});
