import { errorText } from '~/core/model/apiError';
import { formatLocale } from '~/i18n/runtime';
import { collapseSpaces, joinWords } from '~/lib/text';
import { chosenAudioDevice, stopTracks } from './audioDevices';
import { type Recogniser, recogniserClass } from './canListen';

export interface Heard {
  text: string;
  /** "unavailable", "no-speech", "aborted" or the recogniser's own word. */
  error?: string;
  /** The recogniser has failed after these words, so their end may be missing. */
  brokeOff?: boolean;
}

interface HearingEvents {
  onReady?(): void;
  onSpeech?(): void;
  onPartial?(text: string): void;
}

/** The active recogniser. Set while its microphone is still opening, so it can be cancelled then too. */
let running: { recogniser: Recogniser; started: boolean; end?: () => void } | undefined;

/** Some browsers have a recogniser that never answers, not even that it has ended. */
const longestEndMs = 2_000;

/** Ends what the browser hears now: "stop" keeps the words so far, "abort" drops them. */
export function endWebListening(how: 'stop' | 'abort'): void {
  const ended = running;
  if (!ended?.started) {
    running = undefined;
    return;
  }
  ended.recogniser[how]();
  setTimeout(() => ended.end?.(), longestEndMs);
}

async function openChosenMic(): Promise<MediaStream | undefined> {
  const id = chosenAudioDevice('mic');
  if (!id) return undefined;
  // If the chosen device is gone, fall back to the system default.
  return navigator.mediaDevices?.getUserMedia({ audio: { deviceId: { exact: id } } }).catch(() => undefined);
}

const wordsOf = ({ results }: SpeechRecognitionEvent) =>
  [...results].map((result) => collapseSpaces(result[0]?.transcript ?? '')).reduce(joinWords, '');

/** Listens once with the browser's recogniser, ending any previous session. Never rejects. */
export async function recognizeInBrowser({ onReady, onSpeech, onPartial }: HearingEvents = {}): Promise<Heard> {
  const Class = recogniserClass();
  if (!Class) return { text: '', error: 'unavailable' };
  endWebListening('abort');

  const recogniser = new Class();
  const own: NonNullable<typeof running> = { recogniser, started: false };
  running = own;
  recogniser.lang = formatLocale();
  recogniser.continuous = false;
  recogniser.interimResults = onPartial !== undefined;
  recogniser.maxAlternatives = 1;

  const stream = await openChosenMic();
  if (running !== own) {
    stopTracks(stream);
    return { text: '', error: 'aborted' };
  }
  own.started = true;

  return new Promise((resolve) => {
    let text = '';
    let error = '';
    const finish = (heard: Heard) => {
      stopTracks(stream);
      if (running === own) running = undefined;
      resolve(heard);
    };
    recogniser.onaudiostart = () => onReady?.();
    recogniser.onspeechstart = () => onSpeech?.();
    recogniser.onresult = (event) => {
      text = wordsOf(event);
      if (text) onPartial?.(text);
    };
    recogniser.onerror = (event) => {
      error = event.error;
    };
    own.end = () => {
      if (text && error !== 'aborted') finish({ text, brokeOff: error ? true : undefined });
      else finish({ text: '', error: error || 'no-speech' });
    };
    recogniser.onend = own.end;
    try {
      startOn(recogniser, stream);
    } catch (refused) {
      finish({ text: '', error: errorText(refused) });
    }
  });
}

/** Starts on the opened track, or on the default microphone if the browser doesn't accept one. */
function startOn(recogniser: Recogniser, stream: MediaStream | undefined): void {
  const [track] = stream?.getAudioTracks() ?? [];
  if (!track) {
    recogniser.start();
    return;
  }
  try {
    recogniser.start(track);
  } catch {
    stopTracks(stream);
    recogniser.start();
  }
}
