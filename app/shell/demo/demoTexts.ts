import type { Language } from '~/i18n/languages';
import { currentLanguage, translate } from '~/i18n/runtime';
import { loadCode } from '~/lib/async/lazyPart';

/** What is said in the demo, in one language. */
export interface DemoTexts {
  /** The made-up conversations, each with the user's words first and then in turns. */
  talks: Record<'tour' | 'loginTest' | 'walk' | 'releaseNotes', Talk>;
  /** What the agent is shown doing before it answers. */
  steps: string[];
  /** Its answer to everything. `{connect}` is the key that leads to pairing. */
  answer: string;
}

export interface Talk {
  title: string;
  recap: string;
  said: string[];
}

const files: Record<Language, () => Promise<{ demoTexts: DemoTexts }>> = {
  en: () => import('./texts/en'),
  es: () => import('./texts/es'),
  fr: () => import('./texts/fr'),
  zh: () => import('./texts/zh'),
  de: () => import('./texts/de'),
  it: () => import('./texts/it'),
  sv: () => import('./texts/sv'),
  ja: () => import('./texts/ja'),
};

/** Loads the texts of the app's language. */
export async function loadDemoTexts(): Promise<DemoTexts> {
  const { demoTexts } = await loadCode(files[currentLanguage()]);
  return { ...demoTexts, answer: demoTexts.answer.replace('{connect}', translate('welcome.demoConnect')) };
}
