// This file is also read by the build, which puts the boot script into the page: keep it free of imports.

/** The languages of the app, each with the tag that the document carries and that dates and numbers follow. */
export const languageTags = {
  en: 'en',
  es: 'es',
  fr: 'fr',
  zh: 'zh-Hans',
  de: 'de',
  it: 'it',
  sv: 'sv',
  ja: 'ja',
} as const;

export type Language = keyof typeof languageTags;

export const languages = Object.keys(languageTags) as Language[];

/** The storage key of the chosen language; absent for English. */
export const languageKey = 'mivora.chat.language';

/** The first of some languages that the app has: "zh-CN" is "zh". Without one, English. */
export const preferredLanguage = (wanted: readonly unknown[]): Language =>
  wanted
    .map(
      (value) =>
        String(value ?? '')
          .toLowerCase()
          .split(/[-_]/)[0],
    )
    .map((code) => languages.find((language) => language === code))
    .find(Boolean) ?? 'en';

export const normalizeLanguage = (value: unknown) => preferredLanguage([value]);

/** Sets the document's language before the first paint. */
export const languageBootScript = `try {
  const tag = ${JSON.stringify(languageTags)}[localStorage.getItem(${JSON.stringify(languageKey)})];
  if (tag) document.documentElement.lang = tag;
} catch {}`;
