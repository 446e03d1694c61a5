import type { LanguageSettings } from '~/core/api/settings/settings';
import type { Voice } from '~/core/api/speech/voices';
import { accentName, languageLabel, nameIsCode, sameCode } from '~/i18n/languageNames';
import { type Language, languageTags } from '~/i18n/languages';
import { formatLocale } from '~/i18n/runtime';
import { groupBy } from '~/lib/data/lists';
import { own } from '~/lib/data/records';
import { isServerOnlyVoice, voiceRunsOn } from '~/speech/voices/voiceNames';

/** The locale that goes with a newly picked language, where the server has it. */
const preferredLocales: Record<string, string> = {
  en: 'en-AU',
  es: 'es-ES',
  fr: 'fr-FR',
  zh: 'zh-CN',
  de: 'de-DE',
  it: 'it-IT',
  sv: 'sv-SE',
  pt: 'pt-BR',
  ko: 'ko-KR',
  nl: 'nl-NL',
  ru: 'ru-RU',
  ar: 'ar-SA',
  hi: 'hi-IN',
  ja: 'ja-JP',
};

const hasLocales = ({ locales, locale }: LanguageSettings) => locales.length > 0 && locale !== '';
const byName = (one: string, other: string) => one.localeCompare(other, formatLocale());

/** The languages on offer, English first, named in the app's language. One without a name shows in advanced mode only. */
export function languageChoices(settings: LanguageSettings, advanced: boolean, appLanguage: Language) {
  if (!hasLocales(settings)) return settings.languages.map(({ code, name }) => ({ value: code, label: name }));

  const nameOf = (code: string, localeName = '') =>
    settings.languages.find((one) => one.code === code)?.name || localeName.replace(/\s*\([^()]*\)\s*$/, '') || code;

  return [...groupBy(settings.locales, ({ language }) => language)]
    .map(([code, [first]]) => ({
      value: code,
      label: languageLabel(code, nameOf(code, first?.name), languageTags[appLanguage]),
    }))
    .filter(({ value, label }) => advanced || value === settings.language || !nameIsCode(value, label))
    .sort((one, other) => Number(other.value === 'en') - Number(one.value === 'en') || byName(one.label, other.label));
}

/** The locale to save when the user picks a language; none where the language itself must be saved. */
export function localeFor(settings: LanguageSettings, language: string): string | undefined {
  if (!hasLocales(settings)) return undefined;
  const locales = settings.locales.filter((locale) => locale.language === language);
  const preferred = locales.find(({ code }) => sameCode(code, own(preferredLocales, language.toLowerCase())));
  const byRegion = locales.sort((one, other) =>
    byName(accentName(one.code, one.name), accentName(other.code, other.name)),
  );
  return (preferred ?? byRegion[0])?.code;
}

interface VoiceForMode {
  /** The voice to save with the mode; without one the mode is saved alone. */
  send?: string;
  /** The voice to show until the server answers. */
  show?: string;
}

/** Which voice goes with a new place to make speech: the same one if it runs there, else the one closest to it. */
export function voiceForMode(
  { voices, voice }: { voices: Voice[]; voice?: string },
  mode: string,
  account?: { locale: string; language: string },
): VoiceForMode {
  const current = voices.find(({ name }) => name === voice);
  if (current && voiceRunsOn(current, mode)) return { show: voice };
  // The server picks a voice for the phone by itself.
  if (current && mode === 'phone' && isServerOnlyVoice(current)) return {};
  if (!current && (mode === 'phone' || !voice || voice.startsWith('edge:'))) return { show: voice };

  const candidates = voices.filter((other) => voiceRunsOn(other, mode));
  const hasSameLanguage = (other: Voice) =>
    current ? sameCode(other.language, current.language) : sameCode(other.locale.split('-')[0], account?.language);
  const closest =
    candidates.find(({ locale }) => sameCode(locale, (current ?? account)?.locale)) ?? candidates.find(hasSameLanguage);
  return { send: closest?.name, show: closest?.name ?? voice };
}
