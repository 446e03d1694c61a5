import { loadLanguage, loadScreenTexts } from '~/i18n/runtime';

/** Loads all English texts. A test that resets its modules calls it again. */
export async function loadTexts(): Promise<void> {
  await Promise.all([loadLanguage('en'), loadScreenTexts()]);
}

await loadTexts();
