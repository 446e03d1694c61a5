import { createElement, Fragment, type ReactNode } from 'react';
import { readStored, writeStored } from '~/lib/storage';
import { createStore, useStore } from '~/lib/store';
import { isRealTime } from '~/lib/time';
import { en } from './dictionaries/en';
import { type Language, languageKey, languages, languageTags, normalizeLanguage } from './languages';

export type TextKey = keyof typeof en;

/** A text, or its forms by plural category. */
export type Entry = string | ({ other: string } & Partial<Record<Intl.LDMLPluralRule, string>>);

export type Dictionary = Partial<Record<TextKey, Entry>>;

export type TextParams = Record<string, string | number | null | undefined>;

/** Gives a component its texts; `rich` fills placeholders with elements. */
export interface Translate {
  (key: TextKey, params?: TextParams): string;
  rich(key: TextKey, params: Record<string, ReactNode>): ReactNode;
}

const dictionaries: Partial<Record<Language, Dictionary>> = { en };
const files = import.meta.glob<Record<string, Dictionary>>('./dictionaries/*.ts');

const language = createStore<Language>(normalizeLanguage(readStored(languageKey)));
let wanted = language.get();
const translators = new Map<Language, Translate>(
  languages.map((code) => {
    const inLanguage = (key: TextKey, params?: TextParams) => translate(key, params);
    return [code, Object.assign(inLanguage, { rich: translateRich })];
  }),
);
let pluralRules: { locale: string; rules: Intl.PluralRules } | undefined;

export const currentLanguage = language.get;

/** Loads a language's texts. On failure English is used, and the next call retries. */
export async function loadLanguage(code: Language): Promise<void> {
  if (dictionaries[code]) return;
  const file = await files[`./dictionaries/${code}.ts`]?.().catch(() => undefined);
  if (file?.[code]) dictionaries[code] = file[code];
}

/** Preloads the other languages, so that switching is instant. */
export const loadOtherLanguages = () => Promise.all(languages.map(loadLanguage));

/** Switches the app's language, here and after a restart. */
export function setLanguage(value: unknown): void {
  const next = normalizeLanguage(value);
  writeStored(languageKey, next === 'en' ? '' : next);
  if (globalThis.document) document.documentElement.lang = languageTags[next];
  wanted = next;
  if (dictionaries[next]) language.set(next);
  else void loadLanguage(next).then(() => wanted === next && language.set(next));
}

export const useLanguage = () => useStore(language);

/** The current language's translate function. It is stable per language, so only a switch causes a re-render. */
export const useTranslate = (): Translate => translators.get(useLanguage()) as Translate;

export const languageTag = () => languageTags[language.get()];

/** The locale for dates, numbers, plurals and sorting. English keeps the user's regional variant. */
export function formatLocale(): string {
  const preferred = globalThis.navigator?.language ?? '';
  return language.get() === 'en' && /^en/i.test(preferred) ? preferred : languageTag();
}

function pluralForm(count: number): Intl.LDMLPluralRule {
  const locale = formatLocale();
  if (pluralRules?.locale !== locale) pluralRules = { locale, rules: new Intl.PluralRules(locale) };
  return pluralRules.rules.select(count);
}

function entryText(key: TextKey, count: unknown): string {
  const entry: Entry | undefined = dictionaries[language.get()]?.[key] ?? en[key];
  if (entry === undefined) return key;
  if (typeof entry === 'string') return entry;
  const number = Number(count ?? 0);
  return (number === 0 ? entry.zero : undefined) ?? entry[pluralForm(number)] ?? entry.other;
}

/** French sets these marks off by a space; a line must not break there. */
const frenchMarks = / (?=[:;?»])|(?<=«) /g;

function lookUp(key: TextKey, count: unknown): string {
  const text = entryText(key, count);
  return language.get() === 'fr' ? text.replace(frenchMarks, '\u00a0') : text;
}

const placeholder = /\{(\w+)\}/g;

/** The text of a key in the current language, its placeholders filled. */
export function translate(key: TextKey, params?: TextParams): string {
  const text = lookUp(key, params?.count);
  if (!params) return text;
  return text.replace(placeholder, (written, name: string) => {
    const value = params[name];
    return typeof value === 'number' ? formatNumber(value) : (value ?? written);
  });
}

/** As `translate`, for placeholders that are filled with elements: a link, a name in bold. */
export function translateRich(key: TextKey, params: Record<string, ReactNode>): ReactNode {
  const pieces = lookUp(key, params.count).split(placeholder);
  const filled = pieces.map((piece, at) => (at % 2 ? (params[piece] ?? `{${piece}}`) : piece));
  return createElement(Fragment, null, ...filled);
}

const orElse = <T>(format: () => T, fallback: () => T): T => {
  try {
    return format();
  } catch {
    return fallback();
  }
};

/** Creating a formatter costs about a hundred times as much as using it, so they are cached. */
function keepFormatters<Options, Formatter>(make: (locale: string, options?: Options) => Formatter) {
  const made = new Map<string, Formatter>();
  return (options?: Options): Formatter => {
    const locale = formatLocale();
    const key = `${locale} ${JSON.stringify(options)}`;
    const known = made.get(key) ?? make(locale, options);
    made.set(key, known);
    return known;
  };
}

const numberFormat = keepFormatters(
  (locale, options?: Intl.NumberFormatOptions) => new Intl.NumberFormat(locale, options),
);
const dateFormat = keepFormatters(
  (locale, options?: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(locale, options),
);

export const formatNumber = (value: number, options?: Intl.NumberFormatOptions) =>
  orElse(
    () => numberFormat(options).format(value),
    () => String(value),
  );

/** Stands in for a time or an age that cannot be true. */
export const unknownTime = '–';

/** A date in the user's locale, or a dash if it is no real time. */
export const formatDate = (value: Date | number, options?: Intl.DateTimeFormatOptions) =>
  orElse(
    () => (isRealTime(Number(value)) ? dateFormat(options).format(value) : unknownTime),
    () => String(new Date(value)),
  );

/** A time in seconds with its day, such as “Thu 5 Mar, 9:07”. */
export const formatDayTime = (seconds: number) =>
  formatDate(seconds * 1_000, {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    hour: 'numeric',
    minute: '2-digit',
  });

export const formatList = (items: string[], type: 'conjunction' | 'disjunction' = 'conjunction') =>
  orElse(
    () => new Intl.ListFormat(formatLocale(), { style: 'long', type }).format(items),
    () => items.join(', '),
  );
