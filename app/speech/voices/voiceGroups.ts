import { accentsInUse, type LanguageSettings } from '~/core/api/settings/settings';
import type { Voice, VoiceSettings } from '~/core/api/speech/voices';
import { accentName, languageName, sameCode } from '~/i18n/languageNames';
import { formatLocale } from '~/i18n/runtime';
import { isEdgeVoice, voiceLanguages, voiceProviders } from './voiceNames';

type Accent = VoiceSettings['languages'][number]['accents'][number];

/** A voice with the name of its accent. */
export interface ListedVoice {
  voice: Voice;
  accent: string;
}

export interface VoiceGroup {
  provider: string;
  rows: ListedVoice[];
}

/** The language of a locale: "en" of "en-GB" or "en_GB". */
export const languagePart = (locale: string) => locale.split(/[-_]/, 1)[0]?.toLowerCase() ?? '';

export const chosenVoice = ({ voices, voice }: VoiceSettings) => voices.find(({ name }) => name === voice);

/** The reply language: its name, and its accents with their voices. */
export function languageInView(settings: VoiceSettings, language: LanguageSettings | undefined) {
  const code = language?.language || languagePart(chosenVoice(settings)?.locale ?? '') || 'en';
  const entry = settings.languages.length
    ? settings.languages.find((each) => sameCode(each.code, code))
    : voiceLanguages(settings)[0];
  const locale = language?.locale;
  const nameIn = (named: { code: string; name: string }[] = [], wanted: string) =>
    named.find((each) => sameCode(each.code, wanted))?.name;
  const localeName = locale && languageName(locale, nameIn(language?.locales, locale) || locale);
  return {
    name: localeName || nameIn(language?.languages, code) || entry?.name || code,
    accents: entry?.accents ?? [],
  };
}

const rowsOf = ({ locale, name, voices }: Accent): ListedVoice[] =>
  voices.map((voice) => ({
    voice,
    accent: locale ? accentName(locale, name || voice.accent || locale) : voice.accent,
  }));

const compareTexts = (one: string, other: string) => one.localeCompare(other, formatLocale());
const byLabel = (one: ListedVoice, other: ListedVoice) =>
  compareTexts(one.voice.label, other.voice.label) || compareTexts(one.accent, other.accent);

const providerRank = (id: string) => (voiceProviders.includes(id) ? voiceProviders.indexOf(id) : voiceProviders.length);

/**
 * The voices on offer, by provider; no group is empty. The usual provider has so many that only those of the accents in
 * use are listed. The others list the whole language.
 */
export function voiceGroups(settings: VoiceSettings, language: LanguageSettings | undefined): VoiceGroup[] {
  const { accents } = languageInView(settings, language);
  const isGrouped = settings.languages.length > 0;
  const allAccents = settings.languages.flatMap((each) => each.accents);
  const edgeAccents =
    isGrouped && language?.locale
      ? accentsInUse(language).flatMap((code) => allAccents.find(({ locale }) => sameCode(locale, code)) ?? [])
      : accents;
  const edgeRows = edgeAccents.flatMap((accent) =>
    rowsOf(accent)
      .filter(({ voice }) => isEdgeVoice(voice))
      .sort(byLabel),
  );

  const otherRows = isGrouped ? accents.flatMap(rowsOf).filter(({ voice }) => !isEdgeVoice(voice)) : [];
  const others = [...new Set(otherRows.map(({ voice }) => voice.provider))]
    .sort((one, other) => providerRank(one) - providerRank(other) || one.localeCompare(other))
    .map((provider) => ({
      provider,
      rows: otherRows.filter(({ voice }) => voice.provider === provider).sort(byLabel),
    }));

  return edgeRows.length ? [{ provider: 'edge', rows: edgeRows }, ...others] : others;
}

/** Keeps the voices of one gender; an empty gender keeps all. */
export const withGender = (groups: VoiceGroup[], gender: string): VoiceGroup[] =>
  groups
    .map((group) => ({ ...group, rows: group.rows.filter(({ voice }) => !gender || voice.gender === gender) }))
    .filter(({ rows }) => rows.length > 0);
