/*
 * Checks which server's language the page shows, by pairing a test page, stubbing `fetch` and
 * reading the root element's `lang`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { pairPage } from '~/core/pairing/testPairing';
import { setLanguage } from '~/i18n/runtime';
import { followLanguage, syncLanguageFromServer, takeLanguageFrom } from './serverLanguage';

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
  setLanguage('en');
});

test('the page adopts its server’s language, which is English if it names none, and keeps its own without an answer', async () => {
  pairPage({ base: 'https://home.test' });
  // A failed request leaves zh-Hans standing, while a missing or null `language` gives 'en'. The
  // zh-TW in between makes the second fallback visible.
  const answers = [{ language: 'zh-TW' }, undefined, {}, { language: 'zh-TW' }, { language: null }];
  const shown: string[] = [];
  for (const answer of answers) {
    vi.stubGlobal('fetch', async () => (answer ? Response.json(answer) : Promise.reject(new TypeError('No answer'))));
    await syncLanguageFromServer();
    shown.push(document.documentElement.lang);
  }
  expect(shown).toEqual(['zh-Hans', 'zh-Hans', 'en', 'zh-Hans', 'en']);
});

test('the app keeps its language while another server is current, until the user chooses one there', async () => {
  const [home, boat] = ['https://home.test', 'https://boat.test'];
  pairPage({ base: home });
  vi.stubGlobal('fetch', async (url: string) => Response.json({ language: url.startsWith(home) ? 'ja' : 'en' }));
  await syncLanguageFromServer();
  // Boat is current now, yet the sync still asks home, which the first sync recorded as the source
  // and which is still paired.
  pairPage({ base: boat }, { base: home });
  await syncLanguageFromServer();
  followLanguage(boat, 'en');
  expect(document.documentElement.lang).toBe('ja');
  // An explicit choice makes boat the source, so home's 'ja' is ignored afterwards.
  takeLanguageFrom(boat, 'sv');
  followLanguage(home, 'ja');
  expect(document.documentElement.lang).toBe('sv');
});
