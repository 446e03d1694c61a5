/*
 * Answers the requests about the reading voice from one state object that the routes read and
 * change in place. Most answers pass through `voiceSettings`, which derives the language and
 * accent tree from the flat voice list each time, so a change to the list shows in the next
 * answer. `voiceNamed` turns a requested name into a voice or a 404. A download runs on after its
 * request is answered, and later reads see its progress in the same state.
 */
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import { sampleSound } from '../../media';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { localeName } from '../settings/language';

interface Voice {
  name: string;
  label: string;
  provider: string;
  /**
   * Needs a two-letter language, one separator and a region, as in `en-GB`: the language is cut
   * from the first two characters and the region from the fourth on.
   */
  locale: string;
  gender: string;
  where: string[];
  installed?: boolean;
  size_bytes?: number;
  live?: boolean;
  rtf?: number;
}

interface Provider {
  id: string;
  status?: 'downloading' | 'failed' | 'ready';
  progress?: number;
  error?: string;
  size_bytes?: number;
  licence?: string;
}

const downloadSteps = 20;
/**
 * Twenty steps of 300 ms make a download last about 6 seconds on the server's timers.
 */
const downloadStepMs = 300;
const packBytes = 3_400_000_000;

/**
 * A function, so that each call builds its own arrays and no two states share a list.
 */
const emptyState = () => ({ mode: 'phone', voice: '', voices: [] as Voice[], providers: [] as Provider[] });

type VoicesState = ReturnType<typeof emptyState>;

const regions = new Intl.DisplayNames('en', { type: 'region' });
const languageOf = (locale: string) => locale.slice(0, 2);
/**
 * A Set keeps the order of first appearance, so languages and accents follow the order of the
 * voice list.
 */
const distinct = (values: string[]) => [...new Set(values)];

/**
 * Builds new objects and leaves the state as it is. `en-GB` and `en-AU` voices end up as two
 * accents under the one language `en`.
 */
export function voiceSettings(state: VoicesState) {
  const voices = state.voices.map((voice) => ({
    ...voice,
    language: localeName(languageOf(voice.locale)),
    accent: regions.of(voice.locale.slice(3)),
    sample: `/speech/voice/sample?voice=${encodeURIComponent(voice.name)}`,
  }));
  const locales = distinct(voices.map(({ locale }) => locale));
  const accentOf = (locale: string) => ({
    locale,
    name: localeName(locale),
    voices: voices.filter((voice) => voice.locale === locale),
  });
  const languages = distinct(locales.map(languageOf)).map((code) => ({
    code,
    name: localeName(code),
    accents: locales.filter((locale) => languageOf(locale) === code).map(accentOf),
  }));
  // `voices` must follow `...state`, or the plain list would replace the one with languages,
  // accents and sample paths.
  return { ...state, voices, languages, can_phone: voices.length > 0, can_download: true };
}

/**
 * Compares strictly, so a missing or non-string name matches nothing and ends in the 404.
 */
function voiceNamed({ voices }: VoicesState, name: unknown): Voice {
  const voice = voices.find((each) => each.name === name);
  if (!voice) throw new HttpError(404, 'no such voice');
  return voice;
}

/** A provider with a size comes as one pack, which brings all its voices. */
async function download(state: VoicesState, server: StandIn, voice: Voice): Promise<void> {
  const provider = state.providers.find(({ id }) => id === voice.provider);
  // A voice whose provider is not listed, such as the `edge` samples, is left unchanged.
  if (!provider) return;
  // Set before the first wait, so the answer to the request that starts the download already shows
  // it.
  provider.status = 'downloading';
  for (let step = 0; step < downloadSteps; step++) {
    // Runs from 0 to 0.95 and stays there; the end is told by `status`, not by a progress of 1.
    provider.progress = step / downloadSteps;
    await server.timers.sleep(downloadStepMs);
  }
  provider.status = 'ready';
  // For `orpheus`, which has a size, one request installs both Willa and Otis; for `piper`, which
  // has none on the provider, just the requested voice.
  const fetched = provider.size_bytes ? state.voices.filter((each) => each.provider === provider.id) : [voice];
  for (const each of fetched) each.installed = true;
}

function sampleVoices(
  provider: string,
  locale: string,
  women: string[],
  men: string[],
  more: Partial<Voice> = {},
): Voice[] {
  const where = provider === 'edge' ? ['phone', 'server'] : ['server'];
  const named = (gender: string) => (label: string) => ({
    name: `${provider}:${locale}-${label}`,
    label,
    provider,
    locale,
    gender,
    where,
    ...more,
  });
  return [...women.map(named('Female')), ...men.map(named('Male'))];
}

function addSamples(state: VoicesState): void {
  // Must equal a name that `sampleVoices` builds from provider, locale and label.
  state.voice = 'edge:en-GB-Harriet';
  state.voices = [
    ...sampleVoices('edge', 'en-GB', ['Harriet', 'Poppy'], ['Alistair']),
    ...sampleVoices('edge', 'en-AU', ['Matilda'], ['Lachlan']),
    ...sampleVoices('edge', 'en-US', ['Madison'], ['Wyatt']),
    ...sampleVoices('edge', 'en-IE', ['Niamh'], []),
    ...sampleVoices('edge', 'en-IN', ['Anika'], []),
    ...sampleVoices('edge', 'de-DE', ['Greta'], ['Jannik']),
    ...sampleVoices('edge', 'es-ES', ['Inés'], ['Mateo']),
    ...sampleVoices('edge', 'fr-FR', ['Margaux'], ['Bastien']),
    ...sampleVoices('edge', 'it-IT', ['Chiara'], []),
    ...sampleVoices('edge', 'ja-JP', ['Hinata'], []),
    ...sampleVoices('edge', 'sv-SE', ['Saga'], []),
    ...sampleVoices('edge', 'zh-CN', ['Meilin'], []),
    ...sampleVoices('kokoro', 'en-GB', ['Edith'], [], { live: false, rtf: 1.1 }),
    ...sampleVoices('piper', 'en-GB', [], ['Angus'], { installed: false, size_bytes: 63_000_000 }),
    ...sampleVoices('orpheus', 'en-US', ['Willa'], ['Otis'], {
      installed: false,
      size_bytes: packBytes,
      live: false,
      rtf: 2.6,
    }),
  ];
  state.providers = [
    { id: 'kokoro', status: 'ready' },
    { id: 'piper' },
    { id: 'orpheus', size_bytes: packBytes, licence: 'Llama community licence' },
  ];
}

/** The voices that read replies: the choice, their samples, and downloads that take a few seconds. */
export const voices = defineSubject({
  state: emptyState,
  routes: (state, server) => [
    get('/speech/voice', () => voiceSettings(state)),
    post('/speech/voice', ({ body }) => {
      // The lookup comes before any change, so an unknown voice leaves both voice and mode as they
      // were. An empty or absent voice changes the mode alone.
      if (body.voice) state.voice = voiceNamed(state, body.voice).name;
      state.mode = String(body.mode);
      return voiceSettings(state);
    }),
    post('/speech/voice/download', ({ body }) => {
      // The name is looked up before the download starts, so an unknown one still fails the
      // request; the download itself is not awaited.
      void download(state, server, voiceNamed(state, body.voice));
      return voiceSettings(state);
    }),
    get('/speech/voice/sample', ({ query }) => sampleSound(voiceNamed(state, query.get('voice')).name, 2)),
  ],
  samples: addSamples,
  secondSamples(state) {
    addSamples(state);
    // The chosen voice is an `edge` one, so it is still in the list after this filter.
    state.voices = state.voices.filter(({ provider }) => provider === 'edge');
  },
});
