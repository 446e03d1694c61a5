/*
 * Checks language switching, plurals, placeholders and late loading against the real dictionaries
 * in a browser. The runtime keeps its language and loaded texts in module state that the tests
 * share, so each test ends by going back to English. `setLanguage` switches within the call only
 * if the needed texts are already there; tests that assert right after it therefore load the
 * language first.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '~/lib/testing/render';
import {
  currentLanguage,
  formatDayTime,
  formatItems,
  formatList,
  loadLanguage,
  loadOtherLanguages,
  setLanguage,
  type TextKey,
  translate,
  useTranslate,
} from './runtime';

afterEach(() => setLanguage('en'));

test('a count selects the plural form by the language’s rules', async () => {
  await loadOtherLanguages();
  // Without a count no params are passed at all, so the text comes back with its placeholder
  // unfilled.
  const hits = (count?: number) => translate('search.hitCount', count === undefined ? undefined : { count });
  expect([hits(0), hits(1), hits(1234)]).toEqual(['0 hits', '1 hit', '1,234 hits']);
  expect(hits()).toBe('{count} hits');
  setLanguage('de');
  expect(hits(1234)).toContain('1.234');
  setLanguage('es');
  // Spanish groups digits only from five on, so 1234 has no separator.
  expect(hits(1234)).toContain('1234');
  setLanguage('fr');
  // French counts 0 as singular, unlike English with "0 hits".
  expect(translate('composer.newMessages', { count: 0 })).toBe('0 nouveau message');
  expect(translate('threads.selectedCount', { count: 0 })).toBe('0 sélectionné');
  expect(formatList(['a', 'b', 'c'])).toBe('a, b et c');
});

test('a time with its day', () => {
  expect(formatDayTime(new Date(2026, 2, 5, 9, 7).getTime() / 1_000)).toMatch(/^Thu.*5.* 9:07/);
});

test('a placeholder without a value stays, and values are not interpolated again', () => {
  // Filling is a single pass over the text, so braces inside a value are left alone.
  expect(translate('pairing.pairedWith', { server: '{server}' })).toBe('Paired with {server}.');
  expect(translate('pairing.pairedWith', { server: null })).toBe('Paired with {server}.');
  expect(translate('no.such.key' as TextKey)).toBe('no.such.key');
});

test('French punctuation is attached with a non-breaking space', async () => {
  await loadLanguage('fr');
  setLanguage('fr');
  // The spaces are replaced before the value goes in, so those within "a : b" stay ordinary ones.
  expect(translate('composer.chipSent', { text: 'a : b' })).toBe('Envoyé\u00a0: «\u00a0a : b\u00a0»');
  expect(formatItems(['a', 'b', 'c'])).toBe('a, b, c');
});

test('Chinese has a space beside a Latin name, and none beside a Chinese one', async () => {
  await loadLanguage('zh');
  setLanguage('zh');
  expect(translate('speech.upNextPlay', { title: 'Spring' })).toBe('立即播放 Spring');
  expect(translate('speech.upNextPlay', { title: '春天' })).toBe('立即播放春天');
  expect(formatItems(['春天', 'Spring', '2'])).toBe('春天、Spring、2');
});

test('a text that nobody has waited for arrives by itself', async () => {
  await render(<Greeting />);
  setLanguage('it');
  await expect.element(page.getByText('Annulla')).toBeInTheDocument();
  expect(translate('settings.tipsHint')).not.toBe('');
  // The first request for an absent text starts loading the language's other parts and gets
  // English meanwhile, so it is repeated until the Italian is there.
  await expect.poll(() => translate('settings.tipsHint')).toContain('Non mostrare più');
});

test('any value maps to a language, and English is stored as absent', async () => {
  await loadLanguage('zh');
  // Only the part before the hyphen counts, so "zh-TW" becomes "zh"; "pt" below matches no
  // language and falls back to English.
  setLanguage('zh-TW');
  expect([currentLanguage(), localStorage.getItem('mivora.chat.language')]).toEqual(['zh', 'zh']);
  expect(document.documentElement.lang).toBe('zh-Hans');
  setLanguage('pt');
  expect([currentLanguage(), localStorage.getItem('mivora.chat.language')]).toEqual(['en', null]);
});

/**
 * Uses both the plain and the rich form, so that one render covers a string and an embedded
 * element.
 */
function Greeting() {
  const t = useTranslate();
  return (
    <p>
      {t('common.cancel')} {t.rich('pairing.pairedWith', { server: <b>Home</b> })}
    </p>
  );
}

test('switching language re-renders texts, including embedded elements', async () => {
  await loadLanguage('sv');
  await render(<Greeting />);
  setLanguage('sv');
  await expect.element(page.getByText('Avbryt')).toBeInTheDocument();
  // Reading the parent's text shows that the spacing around the bold name and the full stop after
  // it survive the split into pieces.
  expect(document.querySelector('b')?.parentElement?.textContent).toBe('Avbryt Parkopplad med Home.');
});
