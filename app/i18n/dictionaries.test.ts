/*
 * Holds the rules that every language's texts must keep so that they can stand in for the English
 * ones. The text files are loaded by glob and merged into one dictionary per language, and the
 * English dictionary gives the keys, placeholders and signs that the others are compared with.
 * Most tests run once per language and collect the keys that break a rule, so a failure lists the
 * texts at fault. English goes through the same tests, which matters for rules about form rather
 * than likeness.
 */
import { expect, test } from 'vitest';
import type { Entry } from './runtime';
import { spokenPhrases } from './spokenPhrases';

type Texts = Record<string, Entry>;

/** Every file of texts, those for screens that are still to come too. */
const files = import.meta.glob<Record<string, Texts>>('./dictionaries/*/*/*.ts', { eager: true });
const dictionaries: Record<string, Texts> = {};
for (const [path, file] of Object.entries(files)) {
  // './dictionaries/de/screens/maps.ts' splits into '.', 'dictionaries', 'de', 'screens' and
  // 'maps.ts', so index 2 is the language.
  const language = path.split('/')[2] ?? '';
  dictionaries[language] = Object.assign(dictionaries[language] ?? {}, ...Object.values(file));
}
const en = dictionaries.en ?? {};
const keys = Object.keys(en);

/**
 * A plural entry gives its two forms in a fixed order, and a missing one gives a single empty
 * text, which the test of form then rejects.
 */
const variants = (entry: Entry | undefined): string[] =>
  typeof entry === 'object' ? [entry.one ?? '', entry.other] : [entry ?? ''];
const textOf = (language: string, key: string) => variants(dictionaries[language]?.[key]).join(' ');
/**
 * Sorted and without repeats, so a translation may reorder them: '{n} of {count}' gives
 * '{count},{n}' in any order. A text without placeholders gives an empty string.
 */
const placeholders = (entry: Entry | undefined) =>
  [
    ...new Set(
      variants(entry)
        .join()
        .match(/\{\w+\}/g),
    ),
  ]
    .sort()
    .join();

/** The texts of a language that break a rule. */
const breaking = (language: string, breaks: (text: string, english: string, key: string) => boolean) =>
  keys.filter((key) => {
    const english = variants(en[key]);
    // Forms are paired by position, singular with singular. Where English has no form at that
    // position, the text is compared with an empty one.
    return variants(dictionaries[language]?.[key]).some((text, at) => breaks(text, english[at] ?? '', key));
  });

// Looks at the files themselves, because merging them lets a later duplicate silently replace an
// earlier one.
test('no key appears in two files of a language', () => {
  for (const language of Object.keys(dictionaries)) {
    const own = Object.entries(files).filter(([path]) => path.startsWith(`./dictionaries/${language}/`));
    const all = own.flatMap(([, file]) => Object.values(file).flatMap(Object.keys));
    expect(all.filter((key, at) => all.indexOf(key) !== at)).toEqual([]);
  }
});

/** Links and opening hours are written alike everywhere. */
const literal = /\w+:\/\/\S+|\d\d:\d\d;/g;

/** Punctuation a language never uses: foreign quotation marks and wrong spacing. */
const foreignMarks: Record<string, RegExp> = {
  en: /[„«»]/,
  es: /\busted|^[^¿]*\?|["“”„]/i,
  fr: /[^\s\u00a0\u202f][:?;](?!\S)|«\S|\S»|["“”„]|[\d}]%/,
  zh: /您|[\u4e00-\u9fff][,;:?()]|["«»„「]|[\d}] %/,
  de: /["«»”]|[\d}]%/,
  it: /\bLei\b|["“”„]|[\d}] %/,
  sv: /["„«»“]|[\d}]%/,
  ja: /[\u3040-\u30ff\u4e00-\u9fff][,;?()]|["“”„«»]/,
};

test.each(Object.keys(dictionaries))('the texts in “%s” keep their form', (language) => {
  const dictionary = dictionaries[language] ?? {};
  expect(Object.keys(dictionary).sort()).toEqual([...keys].sort());
  // A plural in English must be a plural everywhere, and a plain text must stay plain.
  const unlike = keys.filter(
    (key) => typeof dictionary[key] !== typeof en[key] || placeholders(dictionary[key]) !== placeholders(en[key]),
  );
  expect(unlike).toEqual([]);
  expect(breaking(language, (text) => !text || /[\n\t!！]|\.\.\./.test(text))).toEqual([]);
  // Spaces at the ends must match the English, as in texts that are joined to something else: a
  // trailing space alone gives 'falsetrue'.
  const outer = (text: string) => `${/^\s/.test(text)}${/\s$/.test(text)}`;
  expect(breaking(language, (text, english) => outer(text) !== outer(english))).toEqual([]);
  // Literals go first, since the semicolon in '08:30; ' would break the French spacing rule. A
  // language without a pattern passes.
  const wrong = breaking(language, (text) => foreignMarks[language]?.test(text.replace(literal, '')) ?? false);
  expect(wrong).toEqual([]);
});

/**
 * Matches what a translation must copy unchanged. The lookbehind keeps the '/h' of 'km/h' from
 * counting as a path, because a letter stands before the slash.
 */
const kept = new RegExp(
  [
    'Mivora|Vidida Direruv',
    'mivora://[\\w/?=…&]+',
    // Commands with their arguments, paths and ports.
    'mivora [a-z]+(?: --[a-z]+(?: [A-Z]+)?)+|--[a-z]+',
    '(?<![\\w:/}<…])[~.]*/[\\w.-]+(?:/[\\w.{}-]+)*',
    ':\\d{4}\\b',
    '[·→←↔×✓✕★♡⋮☰↻⌘‹›↗▶⚙]',
  ].join('|'),
  'g',
);
/** Texts that say the same without the name or the sign. */
const exceptions: Partial<Record<string, string[]>> = {
  es: ['pairing.hint', 'settings.voiceSlow'],
  fr: ['pairing.hint'],
};

test.each(Object.keys(dictionaries))('names, commands and symbols stay in “%s”', (language) => {
  // Each sign has to occur at least once; its position and how often it occurs are free.
  const lost = breaking(language, (text, english) => (english.match(kept) ?? []).some((sign) => !text.includes(sign)));
  expect(lost.filter((key) => !exceptions[language]?.includes(key))).toEqual([]);
});

/**
 * The first text of each pair must contain the whole second text, so renaming a label means
 * changing the texts that quote it.
 */
const quotes: [string, string][] = [
  ['settings.tipsHint', 'common.tipNever'],
  ['composer.followTipLink', 'settings.scrollWithVoice'],
  ['bridges.cookiesNative', 'bridges.webDone'],
  ['share.needsSignIn', 'share.readIt'],
  ['savedDrafts.saved', 'savedDrafts.title'],
  ['savedDrafts.saved', 'nav.chats'],
  ['thread.openListNote', 'thread.speechNormal'],
  ['projectRoots.missingHint', 'projectRoots.recreate'],
  ['pairAsk.orTypeTv', 'devices.pairDevice'],
];

test.each(Object.keys(dictionaries))('what a text quotes in “%s” is what stands there', (language) => {
  for (const [text, quoted] of quotes) expect(textOf(language, text)).toContain(textOf(language, quoted));
  // Spoken phrases are compared in lower case, so one may open a sentence.
  for (const [key, phrases] of Object.entries(spokenPhrases[language as 'en'])) {
    for (const phrase of phrases) expect(textOf(language, key).toLowerCase()).toContain(phrase.toLowerCase());
  }
});

/** The groups and pages of the settings that texts name. */
const places = [
  'devices.title',
  'settings.groupDevice',
  'settings.groupSpeech',
  'settings.groupMusic',
  'settings.codingAgents',
  'settings.contacts',
  'settings.projectFolders',
];
/**
 * Keeps the order of `places`, so that one index means the same place in every language.
 */
const placesIn = (language: string) =>
  places.map((key) => `${textOf(language, 'settings.title')} → ${textOf(language, key)}`);
/**
 * These paths lead through Android's own settings, which the app's labels don't name.
 */
const inAndroid = /Settings → (About|Apps|Notifications)/;

test.each(Object.keys(dictionaries))('a way through the settings leads somewhere in “%s”', (language) => {
  const own = placesIn(language);
  const wrong = breaking(language, (text, english) => {
    if (!english.includes('Settings → ') || inAndroid.test(english)) return false;
    // An English text with 'Settings → ' and the contacts label gives index 5, and the translation
    // must then contain its own path at 5. A place that isn't listed gives -1, finds no path and
    // fails.
    const at = placesIn('en').findIndex((place) => english.includes(place));
    return !own[at] || !text.includes(own[at]);
  });
  expect(wrong).toEqual([]);
});

test.each(Object.keys(dictionaries))('texts that are taken apart have their parts in “%s”', (language) => {
  // Both the separator and the order of the four leading signs count.
  const legend = textOf(language, 'bridges.shareLegend').split(' · ');
  expect(legend.map((part) => part[0])).toEqual(['↔', '→', '←', '—']);
  expect(textOf(language, 'nav.organiserTab')).toMatch(/^\{org\}/);
  expect(textOf(language, 'adb.noteNoTermux')).toMatch(/[:：] $/);
});
