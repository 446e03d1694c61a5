/*
 * Pins down how the media page chooses its tab from the navigation and from storage, how long the
 * seed of a search lives, and how a question to the agent describes what plays. The page tests
 * share the stored values, which are reset before each test, and read the outcome from the model's
 * state or from storage.
 */
import { beforeEach, expect, test } from 'vitest';
import { readStored, writeStored } from '~/lib/storage';
import { removeStored } from '~/lib/store';
import { musicState } from '~/media/player/testMusic';
import { askSubject, contextLine } from './askContext';
import { MediaPageModel } from './MediaPageModel';

beforeEach(() => {
  removeStored(['mivora.media.kind', 'mivora.media.watchKind']);
  writeStored('mivora.media.kind', 'book');
});

// `constructor` exists on the prototype of every plain object, so it must fall back to the stored
// `book` instead of being found among the aliases.
test.each([
  [null, 'book', 'movie'],
  [{ tab: 'constructor' }, 'book', 'movie'],
  [{ tab: 'queue' }, 'now', 'movie'],
  [{ tab: 'shows' }, 'watch', 'tv'],
])('opening with %o chooses and stores %s', (navigationState, tab, watchKind) => {
  expect(new MediaPageModel(navigationState).state.get()).toMatchObject({ tab, watchKind });
  expect(readStored('mivora.media.kind')).toBe(tab);
});

test('a list that the navigation names is stored for the library tabs only', () => {
  const page = new MediaPageModel({ tab: 'podcast', list: 'saved' });
  page.arrive({ tab: 'movies', list: 'watchlist' });
  expect(['podcast', 'watch'].map((tab) => readStored(`mivora.media.list.${tab}`))).toEqual(['saved', '']);
});

test('every hand-over from the search is a new seed, which is forgotten with its list', () => {
  const page = new MediaPageModel();
  page.seeAll('person', 'Okoro');
  const first = page.state.get().seed;
  page.seeAll('person', 'Okoro');
  page.showTab('watch');
  expect(page.state.get()).toMatchObject({ tab: 'watch', watchKind: 'movie', seed: { q: 'Okoro' } });
  expect(page.state.get().seed?.n).not.toBe(first?.n);
  // People are listed under `movie`, so leaving for `tv` ends the seed, and coming back does not
  // revive it.
  page.showWatchKind('tv');
  page.showWatchKind('movie');
  expect(page.state.get().seed).toBeUndefined();
});

test('the agent is told what plays and where the question came from', () => {
  const data = musicState({ chapter: 'Blue Hour', paused: true });
  // The position comes from the second argument: 65,000 ms is written as 1:05.
  expect(contextLine({ data, at: 0 }, 65_000, 'watch', 'tv')).toBe(
    "(From Mivora's Media tab. Paused: Night Ferry — track: Blue Hour, at 1:05 of 3:20 (yt:NightFerry_).) (Asked from its Shows (Trakt) list.)",
  );
  expect(contextLine({ at: 0 }, undefined, 'now', 'tv')).toBe("(From Mivora's Media tab; nothing is playing.)");
  expect([askSubject('chats', data), askSubject('now', undefined), askSubject('book', data)]).toEqual([
    'now',
    'music',
    'book',
  ]);
});
