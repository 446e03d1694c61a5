/*
 * Joins three dictionaries per language into one flat table, where a later one wins a shared key.
 * German may lack texts, so its readers must expect undefined.
 */
import { first as germanFirst } from '~/i18n/dictionaries/de/first';
import { screens as germanScreens } from '~/i18n/dictionaries/de/screens';
import { sheets as germanSheets } from '~/i18n/dictionaries/de/sheets';
import { first } from '~/i18n/dictionaries/en/first';
import { screens } from '~/i18n/dictionaries/en/screens';
import { sheets } from '~/i18n/dictionaries/en/sheets';

/** All texts that the app can show. */
export const en = { ...first, ...sheets, ...screens };
export const de: Partial<typeof en> = { ...germanFirst, ...germanSheets, ...germanScreens };
