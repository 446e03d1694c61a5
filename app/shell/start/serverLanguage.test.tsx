import { afterEach, expect, test, vi } from 'vitest';
import { pairPage } from '~/core/pairing/testPairing';
import { setLanguage } from '~/i18n/runtime';
import { syncLanguageFromServer } from './serverLanguage';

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
