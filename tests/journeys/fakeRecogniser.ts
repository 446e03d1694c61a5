import { numberedMessages, sampleThread } from '../server/fixtures';
import { go, openPaired, type Page, startServer, threadPath } from './driver';

interface Recogniser {
  /** Ends the present hearing with a result; absent while the microphone is closed. */
  finish?: (result: { text: string; error?: string }) => void;
  partial?: (text: string) => void;
  speech?: () => void;
}

type Window = typeof globalThis & { __fakeSpeech: Recogniser };

/** Gives the page a speech recogniser that hears what the test says. Takes effect with the next load. */
export const installRecogniser = (page: Page) =>
  page.addInitScript(() => {
    const fake = {
      finish: undefined as Recogniser['finish'],
      quiet: () =>
        new Promise((resolve) => {
          fake.finish = (result) => {
            fake.finish = undefined;
            resolve(result);
          };
        }),
      cancel: () => fake.finish?.({ text: '', error: 'cancelled' }),
    };
    Object.assign(globalThis, { __fakeSpeech: fake });
    localStorage.setItem('mivora.dictationMode', 'phone');
  });

export const isMicOpen = (page: Page) => page.evaluate(() => (globalThis as Window).__fakeSpeech.finish !== undefined);

/** Waits until the page listens, and then says something, or fails with an error. */
export async function speak(page: Page, text: string, error?: string): Promise<void> {
  await page.waitForFunction(() => (globalThis as Window).__fakeSpeech.finish, undefined, { timeout: 20_000 });
  await page.evaluate(
    (result) => {
      const recogniser = (globalThis as Window).__fakeSpeech;
      if (result.text) recogniser.speech?.();
      recogniser.finish?.(result);
    },
    { text, error },
  );
}

/**
 * Gives the page a microphone that hears somebody talk without a pause. The body's `data-mic` says whether it is "open"
 * or "closed", and `data-talked` is set once there is enough speech for a recording.
 */
export const installTalker = (page: Page) =>
  page.addInitScript(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      const audio = new AudioContext();
      const output = audio.createMediaStreamDestination();
      // Together they swell three times a second: a steady sound is no speech.
      for (const frequency of [440, 443]) {
        const tone = new OscillatorNode(audio, { frequency });
        tone.connect(output);
        tone.start(audio.currentTime + 0.6);
      }
      const timer = new ConstantSourceNode(audio, { offset: 0 });
      timer.connect(output);
      timer.onended = () => document.body.toggleAttribute('data-talked', true);
      timer.start();
      timer.stop(audio.currentTime + 2);
      document.body.dataset.mic = 'open';
      for (const track of output.stream.getTracks())
        track.stop = () => document.body.setAttribute('data-mic', 'closed');
      return output.stream;
    };
  });

/** Gives the page a microphone into which the test speaks with `talk`. There is no recogniser to stand in for it. */
export const installVoice = (page: Page) =>
  page.addInitScript(() => {
    Reflect.deleteProperty(globalThis, 'SpeechRecognition');
    Reflect.deleteProperty(globalThis, 'webkitSpeechRecognition');
    navigator.mediaDevices.getUserMedia = async () => {
      const audio = new AudioContext();
      const output = audio.createMediaStreamDestination();
      const voice = new GainNode(audio, { gain: 0.001 });
      const tone = new OscillatorNode(audio);
      tone.connect(voice).connect(output);
      tone.start();
      // On a busy machine the sound starts late. What is said before that isn't heard as speech.
      await audio.resume();
      const talk = () => {
        voice.gain.setValueAtTime(1, audio.currentTime);
        voice.gain.setValueAtTime(0.001, audio.currentTime + 0.5);
      };
      Object.assign(globalThis, { talk });
      for (const track of output.stream.getTracks()) track.stop = () => Object.assign(globalThis, { talk: undefined });
      return output.stream;
    };
  });

/** Waits until the microphone is open, and says something. The server's script has the words. */
export async function talk(page: Page): Promise<void> {
  await page.waitForFunction(() => (globalThis as { talk?: unknown }).talk, undefined, { timeout: 20_000 });
  // The level of a new recording is measured first.
  await page.waitForTimeout(500);
  await page.evaluate(() => (globalThis as never as { talk(): void }).talk());
  await page.waitForTimeout(500);
}

/** Hides the page or shows it, and leaves its timers as they are. */
export const setVisible = (page: Page, isVisible: boolean) =>
  page.evaluate(
    (state) => {
      Object.defineProperty(document, 'visibilityState', { value: state, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    },
    isVisible ? 'visible' : 'hidden',
  );

/** Hides the page. As in a real browser, its timers then run once a second. */
export const hidePage = (page: Page) =>
  page.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
    const { setTimeout } = globalThis;
    const slow = (run: () => void, ms = 0) => setTimeout(run, 1_000 - ((performance.now() + ms) % 1_000) + ms);
    Object.assign(globalThis, { setTimeout: slow });
  });

/** Lets the browser refuse the microphone, to a recording as well as to its own recogniser. */
export const blockMicrophone = (page: Page) =>
  page.addInitScript(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      throw new DOMException('Permission denied', 'NotAllowedError');
    };
    class Recogniser {
      onerror?: (event: { error: string }) => void;
      onend?: () => void;
      start() {
        setTimeout(() => {
          this.onerror?.({ error: 'not-allowed' });
          this.onend?.();
        });
      }
    }
    Object.assign(globalThis, { SpeechRecognition: Recogniser, webkitSpeechRecognition: Recogniser });
  });

/** Opens a short conversation on a device that can listen. */
export async function openTalk(
  prepare: (page: Page) => Promise<unknown> = installRecogniser,
  options?: Parameters<typeof startServer>[1],
) {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread], options);
  const page = await openPaired(server);
  await prepare(page);
  await go(page, threadPath(thread));
  await page.getByText('Message 4').waitFor();
  const sent = (path = '/reply') => server.seen(path, 'POST').map(({ body }) => body);
  return { thread, server, page, sent, mic: page.getByTestId('mic'), box: page.locator('.composer textarea') };
}
