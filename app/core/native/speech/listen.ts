import * as v from 'valibot';
import { callParsed, fireAndForget, isNative, registerNativePlugin } from '~/core/device/bridge';
import { errorText } from '~/core/model/apiError';
import { withMicOpen } from '~/core/native/micOpen';
import { pageHook } from '~/core/native/pageHooks';
import { field, flag, maybe, trimmed } from '~/lib/data/fields';
import { isSafari } from '~/lib/dom/isSafari';
import { storedFlag, useStore } from '~/lib/store';
import { chosenAudioDevice } from './audioDevices';
import { emitListenEvent, emitListenPartial, takeListenStop } from './listenEvents';
import { endWebListening, type Heard, recognizeInBrowser } from './webListen';

const blocked = storedFlag('mivora.blockOffensive');

/** Whether the phone's recogniser masks swear words in what the user says. */
const blocksOffensive = blocked.get;
export const setBlockOffensive = blocked.set;
export const useBlockOffensive = () => useStore(blocked);

export interface QuietListenOptions {
  /** Plays the listening cue first. */
  chime?: boolean;
  /** Silences the recogniser's own sounds more firmly. */
  hushAll?: boolean;
  /** Continues after a pause, emitting each segment as it ends. */
  segmented?: boolean;
  silenceMs?: number;
  quietMs?: number;
}

const heard = v.object({
  text: trimmed,
  /** "cancelled" when the user ended it, otherwise why nothing was heard. */
  error: maybe(v.string()),
  confidence: maybe(v.pipe(v.number(), v.gtValue(0))),
  /** The phone recogniser's statistics, for the listening log. */
  stats: maybe(v.record(v.string(), v.unknown())),
});

export type QuietListenResult = v.InferOutput<typeof heard> & Pick<Heard, 'brokeOff'>;

/** What the browser, the phone and a recording report when the app may not use the microphone. */
const refusals = ['not-allowed', 'service-not-allowed', 'error_9', 'refused', 'record_refused'];

/** Whether a listen ended because the app may not use the microphone. */
export const isRefused = (error: string | undefined) => error !== undefined && refusals.includes(error);

/** Whether a listen found no microphone. */
const isWithoutMic = (error = '') => ['no-mic', 'record_no-mic', 'audio-capture', 'error_3'].includes(error);

/** Whether a recording found no microphone, though a recogniser may. The phone's has a permission of its own. */
export const isMicMissing = (error: string | undefined) => isWithoutMic(error) || (isRefused(error) && isNative());

/** Whether a listener has ended only because nobody spoke. */
export const isSilence = (error = '') => ['no-speech', 'error_6', 'error_7'].includes(error);

/** Another listen took over. */
const harmless = ['cancelled', 'replaced'];

/** What the user is told when the microphone can't be used, or when their words could not be written down. */
export const micFailureTexts = {
  notWritten: 'composer.dictateFailed',
  noMic: 'composer.micFailed',
  refused: 'composer.micRefused',
} as const;

/** What a listener's error means to the user, if anything. */
export function micFailure(error: string | undefined): keyof typeof micFailureTexts | undefined {
  if (!error || isSilence(error) || harmless.includes(error)) return undefined;
  if (isRefused(error)) return 'refused';
  return isWithoutMic(error) ? 'noMic' : 'notWritten';
}

/** How a recording ends whose speech the server could not write down. */
export const isNotWritten = (error: string | undefined) => error === 'record_no-stt' || error === 'record_transcribe';

interface ListenPlugin {
  listen(request: { prompt: string; keepSwearing: boolean }): Promise<unknown>;
  listenQuiet(request: QuietListenOptions & { keepSwearing: boolean }): Promise<unknown>;
  stopQuiet(): Promise<unknown>;
  cancelQuiet(): Promise<unknown>;
  cue(request: { kind: Cue }): Promise<unknown>;
  openVoiceSettings(): Promise<unknown>;
}

const plugin = registerNativePlugin<ListenPlugin>('SpeechInput');

export const openVoiceSettings = () => callParsed(false, field('opened', flag), () => plugin.openVoiceSettings());

const keepSwearing = () => !blocksOffensive();

/** Listens once, using the system dialog on the phone, and returns the words. */
export const listenOnce = (prompt: string): Promise<string> =>
  withMicOpen(async () =>
    isNative()
      ? callParsed('', field('text', trimmed), () => plugin.listen({ prompt, keepSwearing: keepSwearing() }))
      : (await recognizeInBrowser()).text,
  );

async function listenOnPhone(options: QuietListenOptions): Promise<QuietListenResult> {
  try {
    return v.parse(heard, await plugin.listenQuiet({ ...options, keepSwearing: keepSwearing() }));
  } catch (error) {
    return { text: '', error: errorText(error) };
  }
}

async function listenInBrowser({ chime }: QuietListenOptions): Promise<QuietListenResult> {
  if (chime) void playChime('listen');
  const { error, ...result } = await recognizeInBrowser({
    onReady: () => emitListenEvent('ready'),
    onSpeech: () => emitListenEvent('speech'),
    onPartial: emitListenPartial,
  });
  if (error === 'no-speech') return result;
  return { ...result, error: error === 'aborted' ? 'cancelled' : error };
}

/** Listens without a dialog, emitting progress through `listenEvents`; subscribe before calling. Never rejects. */
export const listenQuiet = (options: QuietListenOptions = {}): Promise<QuietListenResult> =>
  withMicOpen(() => {
    const fake = pageHook('__fakeSpeech');
    if (fake) return fake.quiet(options);
    return isNative() ? listenOnPhone(options) : listenInBrowser(options);
  });

function endListening(cancel: boolean): void {
  if (takeListenStop(cancel)) return;
  const fake = pageHook('__fakeSpeech');
  if (fake) {
    if (cancel) fake.cancel?.();
  } else if (isNative()) fireAndForget(() => (cancel ? plugin.cancelQuiet() : plugin.stopQuiet()));
  else endWebListening(cancel ? 'abort' : 'stop');
}

/** Ends the listening and keeps what was heard. */
export const stopQuietListen = () => endListening(false);

/** Ends the listening and forgets what was heard. */
export const cancelQuietListen = () => endListening(true);

const tones = { listen: [660, 880], end: [520, 390] };
type Cue = keyof typeof tones;

const cueMs = 600;

interface SinkContext extends AudioContext {
  setSinkId?(id: string): Promise<void>;
}

/** In Safari, a context can sound only once a press has started it. So one plays all cues there, and rests in between. */
let kept: AudioContext | undefined;
let lastOutput: AudioNode | undefined;

function playTone(context: AudioContext, output: AudioNode, frequency: number, start: number): void {
  const tone = context.createOscillator();
  const volume = context.createGain();
  tone.frequency.value = frequency;
  volume.gain.setValueAtTime(0.0001, start);
  volume.gain.exponentialRampToValueAtTime(0.15, start + 0.02);
  volume.gain.exponentialRampToValueAtTime(0.0001, start + 0.1);
  tone.connect(volume).connect(output);
  tone.start(start);
  tone.stop(start + 0.11);
}

/** Two short tones: rising when listening begins, falling when it ends. */
async function playChime(cue: Cue): Promise<void> {
  try {
    const context: SinkContext = kept ?? new AudioContext();
    const output = context.createGain();
    output.connect(context.destination);
    lastOutput = output;
    if (isSafari()) {
      kept = context;
      context.resume().catch(() => {});
    }
    setTimeout(() => {
      // A cue that could not sound must not do so together with a later one.
      output.disconnect();
      if (!kept) void context.close();
      else if (output === lastOutput) context.suspend().catch(() => {});
    }, cueMs);
    const speaker = chosenAudioDevice('speaker');
    if (speaker) await context.setSinkId?.(speaker).catch(() => {});
    for (const [at, frequency] of tones[cue].entries())
      playTone(context, output, frequency, context.currentTime + at * 0.12);
  } catch {
    // Listening works without the chime if audio is unavailable.
  }
}

/** Plays the sound for the start or end of listening. */
export function playCue(kind: Cue): void {
  if (pageHook('__fakeSpeech')) return;
  if (isNative()) fireAndForget(() => plugin.cue({ kind }));
  else void playChime(kind);
}
