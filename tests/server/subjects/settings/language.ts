import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

const sampleLanguages = {
  en: ['GB', 'US', 'AU', 'IE', 'IN'],
  de: ['DE', 'AT'],
  es: ['ES', 'MX'],
  fr: ['FR', 'CA'],
  it: ['IT'],
  ja: ['JP'],
  sv: ['SE'],
  zh: ['CN'],
};

const names = new Intl.DisplayNames('en', { type: 'language', languageDisplay: 'standard' });

/** The English name of a language or locale: "English (United Kingdom)". */
export const localeName = (code: string) => names.of(code) ?? code;

const emptyState = () => ({
  language: 'en',
  locale: 'en-GB',
  languages: [] as { code: string; name: string }[],
  locales: [] as { code: string; name: string; language: string }[],
  accents: [] as string[],
});

type LanguageState = ReturnType<typeof emptyState>;

/** A change names the accents, one locale, or a language; the other two follow from it. */
function change(state: LanguageState, body: Json): LanguageState {
  const ofLanguage = state.locales.find(({ language }) => language === body.language)?.code;
  const accents = Array.isArray(body.accents) ? body.accents.map(String) : [String(body.locale ?? ofLanguage)];
  const main = state.locales.find(({ code }) => code === accents[0]);
  if (!main) throw new HttpError(400, 'no such language');
  return Object.assign(state, { language: main.language, locale: main.code, accents });
}

function addSamples(state: LanguageState): void {
  for (const [language, regions] of Object.entries(sampleLanguages)) {
    state.languages.push({ code: language, name: localeName(language) });
    for (const code of regions.map((region) => `${language}-${region}`)) {
      state.locales.push({ code, name: localeName(code), language });
    }
  }
  state.accents = ['en-GB', 'en-AU'];
}

/** The account's language, and the accents in which it is read aloud. */
export const language = defineSubject({
  state: emptyState,
  routes: (state) => [
    get('/settings/language', () => state),
    post('/settings/language', ({ body }) => change(state, body)),
  ],
  samples: addSamples,
  secondSamples: addSamples,
});
