import type { Voice } from '~/core/api/speech/voices';
import { errorText } from '~/core/model/apiError';
import { withQuery } from '~/core/net/call';
import { own } from '~/lib/data/records';
import { createStore } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { languagePart } from './voiceGroups';
import { voiceShortLabel } from './voiceNames';

const sampleWaitMs = 2_000;
/** The phone's own voice, for when it cannot reach an edge voice. */
const edgeFallback = 'en-au-x-aua-network';

/** Spoken in the voice's language, whatever the language of the interface. */
const english = 'Hi, I’m {name}. This is how your replies will sound.';
const sentences: Record<string, string> = {
  es: 'Hola, soy {name}. Así sonarán tus respuestas.',
  fr: 'Bonjour, je suis {name}. Voici comment vos réponses sonneront.',
  zh: '你好，我是{name}。你的回复听起来会是这样。',
  de: 'Hallo, ich bin {name}. So werden deine Antworten klingen.',
  it: 'Ciao, sono {name}. Ecco come suoneranno le tue risposte.',
  sv: 'Hej, jag heter {name}. Så här kommer dina svar att låta.',
  ja: 'こんにちは、{name}です。返信はこんなふうに聞こえます。',
};

const voiceSampleText = (voice: Voice) =>
  (own(sentences, languagePart(voice.locale)) ?? english).replace('{name}', () => voiceShortLabel(voice));

export interface SampleDeps {
  clock: Clock;
  /** Resolves to an address for the sample at a server path. */
  voiceSampleUrl(path: string): Promise<string>;
  /** Resolves when the sound has ended, and stops it when `signal` aborts. */
  playSound(url: string, signal: AbortSignal): Promise<void>;
  /** Resolves to false where there is no phone that could speak. */
  playPhoneSample(voice: string, text: string, fallback?: string): Promise<boolean>;
  stopPhoneSample(): unknown;
}

export interface SampleState {
  /** The name of the voice whose sample plays or is on its way. */
  playing?: string;
  /** The server takes a while to make that sample. */
  making?: boolean;
  error?: string;
}

/** Plays one voice's sample at a time: the server's recording, or else a sentence spoken by the phone or the server. */
export class SamplePlayer {
  readonly state = createStore<SampleState>({});
  private current: AbortController | undefined;

  constructor(private readonly deps: SampleDeps) {}

  /** Plays a voice's sample, or stops it if it is playing. */
  toggle(voice: Voice): void {
    const wasPlaying = this.state.get().playing === voice.name;
    if (wasPlaying || voice.sample) this.stop();
    else this.stopRecording();
    if (!wasPlaying) void this.play(voice);
  }

  stop(): void {
    this.stopRecording();
    this.deps.stopPhoneSample();
  }

  private stopRecording(): void {
    this.current?.abort();
    this.state.set({});
  }

  private async play(voice: Voice): Promise<void> {
    const { name, sample, live } = voice;
    this.current = new AbortController();
    const { signal } = this.current;
    const text = voiceSampleText(voice);
    const fallback = name.startsWith('edge:') ? edgeFallback : undefined;
    const isSpoken = !sample && (await this.deps.playPhoneSample(name, text, fallback));
    if (isSpoken || signal.aborted) return;

    const show = (state: SampleState) => signal.aborted || this.state.set(state);

    show({ playing: name });
    const cancelWait = this.deps.clock.after(live ? sampleWaitMs : 0, () => show({ playing: name, making: true }));
    try {
      const path = sample || withQuery('/speech/clip', { text, voice: name });
      const url = await this.deps.voiceSampleUrl(path).finally(cancelWait);
      if (signal.aborted) return;
      show({ playing: name });
      await this.deps.playSound(url, signal);
      show({});
    } catch (error) {
      show({ error: errorText(error) });
    }
  }
}
