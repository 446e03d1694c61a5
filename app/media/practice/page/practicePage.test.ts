/*
 * Checks the page store against a fake phone player whose calls are spies and whose reports are
 * sent by hand. Each test gets its own store from setUp. The store registers its listener when it
 * first opens a page in the player, so a report sent before that reaches nobody.
 */
import { expect, test, vi } from 'vitest';
import type { practicePlayer } from '~/core/native/sites/practicePlayer';
import { PracticePageStore } from './practicePage';

type Listener = Parameters<typeof practicePlayer.onState>[0];

/**
 * One flag answers both hasPlayer and canWatch; false stands for a browser.
 */
function setUp(onPhone = true) {
  const listeners: Listener[] = [];
  const onState = (listener: Listener) => {
    listeners.push(listener);
    return () => {};
  };
  const player = { open: vi.fn(async () => {}), watch: vi.fn(async () => {}), close: vi.fn(async () => {}), onState };
  const deps = {
    player,
    hasPlayer: () => onPhone,
    canWatch: () => onPhone,
    openLink: vi.fn(),
    startStremioWatch: vi.fn(),
  };
  const report = (state: Parameters<Listener>[0]) => {
    for (const listener of listeners) listener(state);
  };
  return { ...deps, report, store: new PracticePageStore(deps) };
}

const track = { id: 'a', title: 'Kindness', page: 'https://www.quiet.example/a' };
const option = {
  id: 'stremio',
  label: 'Stremio',
  mode: 'page',
  page: track.page,
  url: 'app://a',
  fallback: 'https://b.example',
  kind: '',
};

test('the phone’s reports are merged into the page until it closes', async () => {
  // An undefined field must not wipe a known value, so the state stays "playing" through the
  // second report. A position that arrives after the closing must not bring the page back.
  const { store, report } = setUp();
  await store.openPracticePage(track);
  report({ state: 'playing', duration: 60 });
  report({ state: undefined, position: 4 });
  expect(store.page.get()).toMatchObject({ site: 'quiet.example', state: 'playing', duration: 60, position: 4 });
  report({ state: 'closed' });
  report({ position: 5 });
  expect(store.page.get()).toBeUndefined();
});

test('a widget closes the phone’s page, and survives the report of that', async () => {
  // The single close call comes from the widget replacing the track. Closing the widget itself
  // adds none.
  const { store, report, player } = setUp();
  await store.openPracticePage(track);
  store.showPracticeWidget({ ...track, widget: 'https://quiet.example/widget' });
  report({ state: 'closed' });
  expect(store.page.get()?.widget).toBeDefined();
  store.closePracticePage();
  expect(player.close).toHaveBeenCalledOnce();
});

test('a page that fails to open is cleared; a title then follows its link', async () => {
  // The two openers differ on failure: openPracticePage passes the error on, while openWatchPage
  // swallows it and follows the link.
  const { store, player, openLink, startStremioWatch } = setUp();
  player.open.mockRejectedValue(new Error('no view'));
  await expect(store.openPracticePage(track)).rejects.toThrow('no view');
  expect(store.page.get()).toBeUndefined();

  player.watch.mockRejectedValue(new Error('no view'));
  await store.openWatchPage(option, { id: 'watch:movie:1', title: 'Fog' });
  expect(startStremioWatch).toHaveBeenCalledWith('watch:movie:1', 'Fog', '');
  expect(openLink).toHaveBeenCalledWith(option.url, option.fallback);
  expect(store.page.get()).toBeUndefined();
});

// Both rows take the same exit for different reasons: the first has no player, the second has one
// but an address that fails the web address check.
test.each([
  ['in a browser', false, track.page],
  ['that is no web address', true, 'javascript:alert(1)'],
])('a page %s is left to the link opener', async (_case, onPhone, page) => {
  const { store, player, openLink } = setUp(onPhone);
  expect(await store.openPracticePage({ ...track, page })).toBe(false);
  expect(openLink).toHaveBeenCalledWith(page);
  expect(player.open).not.toHaveBeenCalled();
  expect(store.page.get()).toBeUndefined();
});
