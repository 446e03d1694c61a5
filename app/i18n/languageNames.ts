import { languageTag } from './runtime';

/** The platform's name for a language or region, in a given language; undefined if unknown. */
function platformName(type: 'language' | 'region', code: string, language: string): string | undefined {
  try {
    if (!Intl.DisplayNames.supportedLocalesOf(language).length) return undefined;
    return new Intl.DisplayNames(language, { type, fallback: 'none' }).of(code);
  } catch {
    return undefined;
  }
}

/** Whether two language or locale codes are given and mean the same. */
export const sameCode = (one?: string | null, other?: string | null) =>
  Boolean(one) && one?.toLowerCase() === other?.toLowerCase();

/** Whether a language is called by its code only, for want of a name. */
export const nameIsCode = (code: string, name: string) => name.trim().toLowerCase() === code.toLowerCase();

/** The name of a language or locale. Components pass their current language, so that they re-render when it changes. */
export const languageName = (code: string, fallback: string, language = languageTag()) =>
  platformName('language', code, language) ?? fallback;

/** The name of a language with its own name for itself: "German · Deutsch". */
export function languageLabel(code: string, fallback: string, language = languageTag()): string {
  const found = platformName('language', code, language);
  const name = found && !nameIsCode(code, found) ? found : fallback;
  const own = platformName('language', code, code);
  const tells = own && !nameIsCode(code, own) && own.toLocaleLowerCase(code) !== name.toLocaleLowerCase(code);
  return tells ? `${name} · ${own}` : name;
}

/** An accent, named by its region; a region that the platform cannot name is taken from the accent's own name. */
export function accentName(locale: string, name: string, language = languageTag()): string {
  const region = locale.split('-').slice(1).join('-').toUpperCase();
  return (region && platformName('region', region, language)) || (/\(([^()]+)\)\s*$/.exec(name)?.[1] ?? name);
}
