/*
 * Mounts the dictation hook inside a small composer in a real browser page and checks what reaches
 * the text box. The page's own parts are real, while the ends are played: a stubbed `getUserMedia`
 * supplies sound, a mock answers the transcription, and a fake recogniser stands in for the phone
 * mode. Words arrive by recording, by a launch request or by being carried over, and the tests
 * read them back from the box or the text field. The dictation mode outlives a test, so it is put
 * back after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutoGrow } from '~/composer/box/AutoGrow';
import { type ComposerText, createComposerText, textWithLive, typeInto, useShownText } from '~/composer/composerText';
import { ServerContext } from '~/core/net/pageServer';
import { render } from '~/lib/testing/render';
import { keepFocus } from '~/shell/gestures/keyboard';
import { setDictationMode } from './dictationMode';
import { type DictationInputs, useDictation } from './useDictation';

/**
 * `vi.mock` is moved above the imports, so the mock its factory uses must be hoisted too. Unless a
 * test overrides it, a recording is written down as "there".
 */
const transcribeAudio = vi.hoisted(() => vi.fn(async (_audio: Blob, _server: string) => 'there'));
vi.mock('~/core/api/speech/voiceInput', async (real) => ({ ...(await real<object>()), transcribeAudio }));

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  setDictationMode('transcribe');
});

/**
 * The least composer that can show the hook's state. `data-counting` is true while a countdown to
 * sending runs, and the one button starts or stops listening depending on `listening`. Further
 * inputs such as `start` and `carry` go straight to the hook.
 */
function Composer({ box, ...inputs }: { box: ComposerText } & Partial<DictationInputs>) {
  const { listening, sendIn, controller } = useDictation(box, { send: () => {}, ...inputs });
  return (
    <div className="composer" data-counting={sendIn > 0}>
      <AutoGrow value={useShownText(box)} onChange={({ target }) => typeInto(box, target.value, target.selectionEnd)} />
      <button
        type="button"
        data-testid="mic"
        aria-pressed={listening}
        onMouseDown={keepFocus}
        onClick={listening ? controller.stop : controller.listen}
      >
        Dictate
      </button>
    </div>
  );
}

/** A microphone that hears a voice: two tones that swell three times a second. Needs a tap on the page first. */
function humIntoMicrophone() {
  // Tones of 440 and 443 Hz drift in and out of step 443 − 440 = 3 times a second, which makes the
  // swelling. The caller closes the context.
  const context = new AudioContext();
  const output = context.createMediaStreamDestination();
  for (const frequency of [440, 443]) {
    const tone = new OscillatorNode(context, { frequency });
    tone.connect(output);
    tone.start();
  }
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(output.stream);
  return { context, stream: output.stream };
}

test('recorded words replace the selection, also when the mic key cuts them off', async () => {
  const box = createComposerText();
  box.set('hello world, bye');
  await render(
    <ServerContext value="https://boat.test">
      <Composer box={box} />
    </ServerContext>,
  );
  await userEvent.click(page.getByRole('textbox'));
  const field = page.getByRole('textbox').element() as HTMLTextAreaElement;
  // "hello " takes up 0 to 5, so 6 to 11 selects "world".
  field.setSelectionRange(6, 11);
  const { context, stream } = humIntoMicrophone();

  await page.getByTestId('mic').click();
  // Time is taken from the audio clock, which stands still while the context is suspended, so more
  // than a second of sound has really been played before the mic key is pressed again.
  const openedAt = context.currentTime;
  await expect.poll(() => context.currentTime - openedAt).toBeGreaterThan(1);
  await page.getByTestId('mic').click();

  // "there" replaces "world" from 6 on and is five letters long, so the caret ends at 6 + 5 = 11.
  await expect.poll(() => [field.value, field.selectionStart]).toEqual(['hello there, bye', 11]);
  await expect.element(page.getByTestId('mic')).toHaveAttribute('aria-pressed', 'false');
  // Index 0 takes this to be the first test here that transcribes. The address must be the one
  // given by `ServerContext`.
  const [audio, server] = transcribeAudio.mock.calls[0] ?? [];
  expect([audio?.type, server]).toEqual(['audio/webm', 'https://boat.test']);
  // A stream is inactive once its tracks have ended, so this shows that the microphone was let go.
  expect(stream.active).toBe(false);
  await context.close();
});

test('what is typed after the “…” of waiting words follows them', async () => {
  let answer = (_words: string) => {};
  // The answer is held back until the test calls `answer`, which keeps the words waiting while the
  // user types.
  transcribeAudio.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const box = createComposerText();
  await render(<Composer box={box} />);
  await userEvent.click(page.getByRole('textbox'));
  const { context } = humIntoMicrophone();
  await page.getByTestId('mic').click();
  const openedAt = context.currentTime;
  await expect.poll(() => context.currentTime - openedAt).toBeGreaterThan(1);
  await page.getByTestId('mic').click();
  await expect.poll(() => textWithLive(box)).toBe('…');

  // Backspace right after the "…" must not remove it: it stands for words still to come and is no
  // part of the box's own text, which is why `box.get()` lacks it.
  await userEvent.keyboard('{End}{Backspace} and eggs');
  expect([box.get(), textWithLive(box)]).toEqual([' and eggs', '… and eggs']);
  answer('Milk');
  await expect.element(page.getByRole('textbox')).toHaveValue('Milk and eggs');
  await context.close();
});

test('a launch listens once per tab and only while fresh, and leaving closes the microphone', async () => {
  // `quiet` never settles, so listening goes on until something cancels it.
  const recogniser = { quiet: vi.fn(() => new Promise(() => {})), cancel: vi.fn() };
  vi.stubGlobal('__fakeSpeech', recogniser);
  setDictationMode('phone');
  const box = createComposerText();
  const start = { kind: 'assist', at: Date.now() } as const;
  const draw = await render(<Composer box={box} start={start} />);
  await expect.poll(() => recogniser.quiet).toHaveBeenCalledOnce();
  // The new key unmounts the first composer, which must cancel its listening, and mounts another
  // with the same stamp, which must not listen again.
  await draw(<Composer key="again" box={box} start={start} />);
  // This stamp was not used before, so only its age of 16 s can keep it from starting.
  await draw(<Composer key="again" box={box} start={{ ...start, at: start.at - 16_000 }} />);
  expect(recogniser.quiet).toHaveBeenCalledOnce();
  expect(recogniser.cancel).toHaveBeenCalledOnce();
});

test('carried words are placed once and count down', async () => {
  const box = createComposerText();
  const draw = await render(<Composer box={box} carry={{ text: 'hello', at: 1 }} />);
  await expect.poll(() => document.querySelector('[data-counting="true"]')).not.toBeNull();
  // A new object with the same `at`: the words must not be placed a second time, which would leave
  // more than one "hello" in the box.
  await draw(<Composer box={box} carry={{ text: 'hello', at: 1 }} />);
  expect(box.get()).toBe('hello');
});

test('outside the box, Ctrl+Enter lets a countdown go on, and Enter ends it', async () => {
  // The current time gives a fresh `at`, since words are placed once for each and the test above
  // has used 1.
  await render(<Composer box={createComposerText()} carry={{ text: 'hello', at: Date.now() }} />);
  const isCounting = () => document.querySelector('[data-counting="true"]') !== null;
  await expect.poll(isCounting).toBe(true);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  expect(isCounting()).toBe(true);
  await userEvent.keyboard('{Enter}');
  await expect.poll(isCounting).toBe(false);
});
