/*
 * Runs the `useHandsFree` hook in a browser page, with a fake phone speech object in place of the
 * real one, and follows one conversation from the first hearing to the unmount. A single button
 * shows the phase and `sendIn`, so the assertions read the loop's state from the page. Each step
 * starts from the phase the one before has reached, so their order matters.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type ComposerText, createComposerText } from '~/composer/composerText';
import type { FakeSpeech } from '~/core/native/speech/fakeSpeech';
import type { QuietListenResult } from '~/core/native/speech/listen';
import { render } from '~/lib/testing/render';
import { setDictationMode } from '~/speech/dictation/dictationMode';
import { useDictation } from '~/speech/dictation/useDictation';
import { draftIn } from './testLoop';
import { useHandsFree } from './useHandsFree';

// The stubbed global and the dictation mode outlive a test, so both are put back.
afterEach(() => {
  vi.unstubAllGlobals();
  setDictationMode('transcribe');
});

/**
 * `speechHere` has to be true: together with `onInterrupt` it is what lets the hook report the
 * loop as interruptible while a reply is awaited.
 */
const reading = { isRunning: false, working: false, speechBusy: false, speechHere: true, speechThinking: false };

function Talk({ box, send, onInterrupt }: { box: ComposerText; send(): void; onInterrupt(): Promise<void> }) {
  const { controller } = useDictation(box, { send });
  const inputs = {
    ...reading,
    draft: draftIn(box),
    speechOff: false,
    checkWords: false,
    replies: () => [],
    onInterrupt,
  };
  const { phase, sendIn, loop } = useHandsFree({ ...inputs, dictation: controller, session: 'tides' });
  return (
    <button type="button" onClick={phase === 'off' ? loop.start : loop.sent}>
      {phase} {sendIn}
    </button>
  );
}

it('talks through the dictation’s box, obeys the phone’s interrupt key, and ends with its page', async () => {
  let say: ((result: QuietListenResult) => void) | undefined;
  const phone: FakeSpeech = {
    // The hearing stays open until the test calls `say`, or the loop cancels.
    quiet: () => new Promise((resolve) => (say = resolve)),
    cancel: () => say?.({ text: '', error: 'cancelled' }),
  };
  vi.stubGlobal('__fakeSpeech', phone);
  setDictationMode('phone');
  const box = createComposerText();
  const send = vi.fn();
  const onInterrupt = vi.fn(async () => {});
  const show = await render(<Talk box={box} send={send} onInterrupt={onInterrupt} />);
  const key = page.getByRole('button');

  await key.click();
  await expect.element(key).toHaveTextContent('listening');
  say?.({ text: 'run the tests' });
  await expect.poll(box.get).toBe('run the tests');
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await expect.element(key).toHaveTextContent('countdown 0');
  expect(send).not.toHaveBeenCalled();

  // The phase is no longer 'off', so this click calls `loop.sent` and the loop begins to await a
  // reply.
  await key.click();
  await expect.poll(() => phone.controls).toEqual({ session: 'tides', on: true, interruptible: true });
  // The hook compares the session, so the first call must do nothing; that is why `onInterrupt` is
  // expected once after two calls.
  phone.interrupt?.('another');
  phone.interrupt?.('tides');
  await expect.element(key).toHaveTextContent('listening');
  expect(onInterrupt).toHaveBeenCalledOnce();

  phone.partial?.('and the linter');
  // The end of the page closes the loop in mid-sentence, and the partial words must still reach
  // the box.
  dispatchEvent(new Event('pagehide'));
  await expect.element(key).toHaveTextContent('off');
  expect(box.get()).toContain('and the linter');

  await show(null);
  expect([phone.controls?.on, phone.partial, phone.interrupt]).toEqual([false, undefined, undefined]);
});
