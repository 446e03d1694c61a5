import { createElement, Fragment, isValidElement, type ReactNode } from 'react';
import { loadCode } from '~/lib/async/lazyPart';
import { readStored, writeStored } from '~/lib/storage';
import { createStore, derivedStore, useStore } from '~/lib/store';
import { areJoined } from '~/lib/text';
import { isRealTime } from '~/lib/time';
import type { first } from './dictionaries/en/first';
import type { screens } from './dictionaries/en/screens';
import type { sheets } from './dictionaries/en/sheets';
import { type Language, languageKey, languages, languageTags, normalizeLanguage, preferredLanguage } from './languages';

export type TextKey = keyof typeof first | keyof typeof sheets | keyof typeof screens;

/** A text, or its forms by plural category. */
export type Entry = string | ({ other: string } & Partial<Record<Intl.LDMLPluralRule, string>>);

type Dictionary = Partial<Record<TextKey, Entry>>;

export interface TextParams {
  [name: string]: string | number | null | undefined;
  /** These are names, not amounts: as a number, 1234 would read "1,234". */
  number?: string;
  season?: string;
  year?: string;
  version?: string;
  port?: string;
  code?: string;
  id?: string;
}

/** Gives a component its texts; `rich` fills placeholders with elements. */
export interface Translate {
  (key: TextKey, params?: TextParams): string;
  rich(key: TextKey, params: Record<string, ReactNode>): ReactNode;
}

/**
 * Each language has three files: what the start, the lists and the conversation show by themselves, what their sheets,
 * menus and players say, and what the other screens say.
 */
const parts = ['first', 'sheets', 'screens'] as const;
type Part = (typeof parts)[number];
const files = import.meta.glob<Partial<Record<Part, Dictionary>>>('./dictionaries/*/{first,sheets,screens}.ts');

/** What has been loaded, by language. */
const texts: Partial<Record<Language, Dictionary>> = {};
const loads = new Map<string, Promise<void>>();
const loaded = new Set<string>();
/** What the code so far needs of the language that is shown. */
const needed = new Set<Part>(['first']);

const pathOf = (code: Language, part: Part) => `./dictionaries/${code}/${part}.ts`;
const isWhole = (code: Language) => parts.every((part) => loaded.has(pathOf(code, part)));

const language = createStore<Language>(normalizeLanguage(readStored(languageKey)));
let wanted = language.get();
/** Changes when texts have come that a component asked for in vain. */
const lateTexts = createStore(0);
/** The function is the same until a switch of the language, so that nothing else draws a component anew. */
const translator = derivedStore([language, lateTexts], (): Translate => {
  const inLanguage = (key: TextKey, params?: TextParams) => translate(key, params);
  return Object.assign(inLanguage, { rich: translateRich });
});
let pluralRules: { locale: string; rules: Intl.PluralRules } | undefined;

export const currentLanguage = language.get;

/** Tries again for a while. Once it has given up, and rejects, the next call begins anew. */
function loadPart(code: Language, part: Part): Promise<void> {
  const path = pathOf(code, part);
  const known = loads.get(path);
  if (known) return known;
  const load = loadCode(async () => files[path]?.()).then((file) => {
    texts[code] = { ...texts[code], ...file?.[part] };
    loaded.add(path);
  });
  loads.set(path, load);
  load.catch(() => loads.delete(path));
  return load;
}

/** Loads what the open screens need of a language. */
export const loadLanguage = (code: Language) => Promise.all([...needed].map((part) => loadPart(code, part)));

/** Loads the other languages, so that switching is instant. */
export const loadOtherLanguages = () => Promise.allSettled(languages.map(loadLanguage));

/** For code that loads later than the start, and says more: loads its texts meanwhile. */
function loadMore(...more: Part[]): Promise<unknown> {
  for (const part of more) needed.add(part);
  return loadLanguage(language.get());
}

export const loadSheetTexts = () => loadMore('sheets');
export const loadScreenTexts = () => loadMore('sheets', 'screens');

const missing = new Set<TextKey>();

/** Brings a text that nobody has waited for: it is in another part, or only English has it. */
async function bring(key: TextKey): Promise<void> {
  const isFirst = missing.size === 0;
  missing.add(key);
  if (!isFirst) return;
  const before = { ...texts };
  for (const code of new Set([language.get(), 'en' as const])) {
    if ([...missing].some((name) => !texts[code]?.[name]))
      await Promise.allSettled(parts.map((part) => loadPart(code, part)));
  }
  missing.clear();
  if (languages.some((code) => texts[code] !== before[code])) lateTexts.set((count) => count + 1);
}

const hasNeeded = (code: Language) => [...needed].every((part) => loaded.has(pathOf(code, part)));

/** The old language stays until the new one's texts are there. */
async function showLanguage(next: Language): Promise<void> {
  if (globalThis.document) document.documentElement.lang = languageTags[next];
  wanted = next;
  // Code that comes meanwhile may need more.
  while (!hasNeeded(next)) await loadLanguage(next);
  if (wanted === next) language.set(next);
}

/** Switches the app's language, here and after a restart. */
export function setLanguage(value: unknown): void {
  const next = normalizeLanguage(value);
  writeStored(languageKey, next === 'en' ? '' : next);
  showLanguage(next).catch(() => {});
}

/** Until the device is paired, the app speaks the browser's language, unless the user has chosen one. */
export async function followBrowserLanguage(): Promise<void> {
  if (!readStored(languageKey)) await showLanguage(preferredLanguage(navigator.languages)).catch(() => {});
}

// Another tab has switched it, perhaps again since. If this one stored it, too, they could switch each other back for ever.
globalThis.addEventListener?.('storage', ({ key }) => {
  if (key === languageKey) showLanguage(normalizeLanguage(readStored(languageKey))).catch(() => {});
});

export const useLanguage = () => useStore(language);

/** The current language's translate function. */
export const useTranslate = (): Translate => useStore(translator);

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
  const own = texts[language.get()]?.[key];
  const entry = own ?? texts.en?.[key];
  const isMissing = own === undefined && !(isWhole(language.get()) && (entry !== undefined || isWhole('en')));
  if (isMissing) void bring(key);
  if (entry === undefined) return isMissing ? '' : key;
  if (typeof entry === 'string') return entry;
  const number = Number(count ?? 0);
  return (number === 0 ? entry.zero : undefined) ?? entry[pluralForm(number)] ?? entry.other;
}

/** French sets these marks off by a space; a line must not break there. */
const frenchMarks = / (?=[:;?»%])|(?<=«) /g;

function lookUp(key: TextKey, count: unknown): string {
  const text = entryText(key, count);
  return language.get() === 'fr' ? text.replace(frenchMarks, '\u00a0') : text;
}

const placeholder = /\{(\w+)\}/g;
const spacedPlaceholder = /( ?)\{(\w+)\}( ?)/g;

/** The text of a key in the current language, its placeholders filled. */
export function translate(key: TextKey, params?: TextParams): string {
  const text = lookUp(key, params?.count);
  if (!params) return text;
  return text.replace(spacedPlaceholder, (written, before: string, name: string, after: string, at: number) => {
    const given = params[name] ?? `{${name}}`;
    const filled = typeof given === 'number' ? formatNumber(given) : given;
    // A reason that is a whole sentence ends the text's own.
    const value = /^[.。]/.test(text.slice(at + written.length)) ? filled.replace(/[.。]$/, '') : filled;
    const start = areJoined(text[at - 1], value[0]) ? '' : before;
    return start + value + (areJoined(value.at(-1), text[at + written.length]) ? '' : after);
  });
}

/** The text of a name, also of one in bold. */
function wordsOf(node: ReactNode): string {
  if (isValidElement<{ children?: ReactNode }>(node)) return wordsOf(node.props.children);
  return typeof node === 'string' ? node : '';
}

/** As `translate`, for placeholders that are filled with elements: a link, a name in bold. */
export function translateRich(key: TextKey, params: Record<string, ReactNode>): ReactNode {
  const pieces = lookUp(key, params.count).split(placeholder);
  const valueAt = (at: number) => params[pieces[at] ?? ''] ?? `{${pieces[at]}}`;
  const filled = pieces.map((piece, at) => {
    if (at % 2) return valueAt(at);
    const start =
      at > 0 && areJoined(wordsOf(valueAt(at - 1)).at(-1), piece.trimStart()[0]) ? piece.trimStart() : piece;
    const isEnd = at === pieces.length - 1;
    return !isEnd && areJoined(start.trimEnd().at(-1), wordsOf(valueAt(at + 1))[0]) ? start.trimEnd() : start;
  });
  return createElement(Fragment, null, ...filled);
}

const orElse = <T>(format: () => T, fallback: () => T): T => {
  try {
    return format();
  } catch {
    return fallback();
  }
};

/** Where the device is now, which a formatter remembers from when it was made: its distance to UTC in winter and summer. */
const timeZone = () => [0, 6].map((month) => new Date(2026, month).getTimezoneOffset()).join();

/** Creating a formatter costs about a hundred times as much as using it, so they are cached. */
function keepFormatters<Options, Formatter>(make: (locale: string, options?: Options) => Formatter) {
  const made = new Map<string, Formatter>();
  return (options?: Options): Formatter => {
    const locale = formatLocale();
    const key = `${locale} ${timeZone()} ${JSON.stringify(options)}`;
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

/** A number with exactly so many digits after the point or comma. */
export const formatDecimal = (value: number, digits = 1) =>
  formatNumber(value, { minimumFractionDigits: digits, maximumFractionDigits: digits });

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

/** The filled items one after the other, without an “and”: “a, b, c”. */
export const formatItems = (items: readonly (string | false | null | undefined)[]) =>
  items.reduce<string>(
    (before, next) => (before && next ? translate('common.listed', { before, next }) : before || next || ''),
    '',
  );
