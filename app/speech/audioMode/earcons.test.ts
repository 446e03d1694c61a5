/*
 * Runs the shared earcon context through its idle timer on fake time, with a stub for the
 * browser's audio class.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { ensureEarconContext } from './earcons';

class FakeContext {
  state = 'running';

  async resume() {
    // Set before the promise settles, so the state has already changed when the unawaited call
    // returns.
    this.state = 'running';
  }

  async suspend() {
    this.state = 'suspended';
  }
}

test('the context is suspended half a minute after its last use, and resumed for the next', () => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', FakeContext);
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals());

  const context = ensureEarconContext();
  vi.advanceTimersByTime(20_000);
  // Moves the deadline from 30 s to 50 s, so the context still runs at 40 s.
  ensureEarconContext();
  vi.advanceTimersByTime(20_000);
  expect(context?.state).toBe('running');
  vi.advanceTimersByTime(10_000);
  expect(context?.state).toBe('suspended');
  expect(ensureEarconContext()?.state).toBe('running');
});
