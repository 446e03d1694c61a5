import { afterEach, expect, test, vi } from 'vitest';
import { pairPage } from '~/core/pairing/testPairing';
import { setLanguage } from '~/i18n/runtime';
import { followLanguage, syncLanguageFromServer, takeLanguageFrom } from './serverLanguage';

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
  setLanguage('en');
});

test('the page adopts its server’s language, and keeps its own while the server is unreachable', async () => {
  pairPage({ base: 'https://home.test' });
  vi.stubGlobal('fetch', async () => Response.json({ language: 'zh-TW' }));
  await syncLanguageFromServer();
  expect(document.documentElement.lang).toBe('zh-Hans');
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  await syncLanguageFromServer();
  expect(document.documentElement.lang).toBe('zh-Hans');
});

test('the app keeps its language while another server is current, until the user chooses one there', async () => {
  const [home, boat] = ['https://home.test', 'https://boat.test'];
  pairPage({ base: home });
  vi.stubGlobal('fetch', async (url: string) => Response.json({ language: url.startsWith(home) ? 'ja' : 'en' }));
  await syncLanguageFromServer();
  pairPage({ base: boat }, { base: home });
  await syncLanguageFromServer();
  followLanguage(boat, 'en');
  expect(document.documentElement.lang).toBe('ja');
  takeLanguageFrom(boat, 'sv');
  followLanguage(home, 'ja');
  expect(document.documentElement.lang).toBe('sv');
});
