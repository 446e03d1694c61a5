import * as v from 'valibot';
import { callParsed, isNative, once, registerNativePlugin } from '~/core/device/bridge';
import { pageHook } from '~/core/native/pageHooks';
import { flag } from '~/lib/data/fields';
import { readStored } from '~/lib/storage';

/** The subset of the browser's speech recogniser that is used here. */
export interface Recogniser {
  lang: string;
  continuous: boolean;
  interimResults: boolean;
  maxAlternatives: number;
  onaudiostart: (() => void) | null;
  onspeechstart: (() => void) | null;
  onresult: ((event: SpeechRecognitionEvent) => void) | null;
  onerror: ((event: { error: string }) => void) | null;
  onend: (() => void) | null;
  start(track?: MediaStreamTrack): void;
  stop(): void;
  abort(): void;
}

interface RecognitionScope {
  SpeechRecognition?: new () => Recogniser;
  webkitSpeechRecognition?: new () => Recogniser;
}

/** The browser's speech recogniser, if it has one. */
export const recogniserClass = () => {
  const { SpeechRecognition, webkitSpeechRecognition } = globalThis as RecognitionScope;
  return SpeechRecognition ?? webkitSpeechRecognition;
};

/** Whether this browser turns speech into text. */
export const hasWebSpeechRecognition = () => recogniserClass() !== undefined;

interface AbilitiesPlugin {
  available(): Promise<unknown>;
}

const plugin = registerNativePlugin<AbilitiesPlugin>('SpeechInput');

const abilities = once(() => callParsed(null, v.object({ available: flag, borrow: flag }), () => plugin.available()));

/** Whether the user can speak to the page here. */
export async function canListen(): Promise<boolean> {
  if (pageHook('__fakeSpeech')) return true;
  return isNative() ? (await abilities())?.available === true : hasWebSpeechRecognition();
}

/** Whether this device can use the microphone of the user's phone. */
export const canBorrowMic = async () => readStored('mivora.borrowMic') === '1' || (await abilities())?.borrow === true;
