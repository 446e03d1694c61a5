import { first as germanFirst } from '~/i18n/dictionaries/de/first';
import { screens as germanScreens } from '~/i18n/dictionaries/de/screens';
import { first } from '~/i18n/dictionaries/en/first';
import { screens } from '~/i18n/dictionaries/en/screens';

/** All texts that the app can show. */
export const en = { ...first, ...screens };
export const de: Partial<typeof en> = { ...germanFirst, ...germanScreens };
