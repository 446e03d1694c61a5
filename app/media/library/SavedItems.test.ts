/*
 * Runs `SavedItems` against a real `LibraryModel`, with the requests mocked. The mocks return
 * promises whose settling functions are kept in variables, so each test decides what happens
 * between sending a request and its answer.
 */
import { expect, test, vi } from 'vitest';
import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import { removeMediaLink } from '~/core/api/media/mediaLinks';
import { LibraryModel } from './model/LibraryModel';
import { SavedItems } from './SavedItems';

/**
 * Hoisted, because `vi.mock` moves above the imports and its factory needs this function by then.
 */
const addMediaLink = vi.hoisted(() => vi.fn());
vi.mock('~/core/api/media/mediaLinks', () => ({ addMediaLink, removeMediaLink: vi.fn(), downloadMediaLink: vi.fn() }));

/** Its list is that of the podcasts. */
function savedItems(tellLate = vi.fn()) {
  const model = new LibraryModel('podcast');
  const saved = new SavedItems({
    chooseLater: model.chooseLater,
    reloadList: vi.fn(),
    // Sends at once and leaves the items alone; these tests look only at the choice of list and
    // the notes.
    changeList: (_, send) => send(),
    refreshPlayer: vi.fn(),
    // Tells of each failure, as if the user had already left the list.
    begin: (tried) => (failure) => tellLate(tried, failure.message),
  });
  return { model, saved };
}

test('a link that was added shows in its list, but not in place of a search that was begun meanwhile', async () => {
  const { model, saved } = savedItems();
  let accept = () => {};
  // Each call puts its own resolver in `accept`, so the second `accept()` below answers the second
  // link.
  addMediaLink.mockImplementation(() => new Promise((resolve) => (accept = () => resolve({ title: 'Tides' }))));
  const adding = saved.add('https://pod.test/7');
  model.toggleSearch();
  model.setQuery('slack');
  accept();
  expect(await adding).toBe(true);
  expect(model.state.get()).toMatchObject({ list: 'recent', searching: true, query: 'slack' });

  const again = saved.add('https://pod.test/8');
  accept();
  await again;
  expect(model.state.get()).toMatchObject({ list: 'saved', searching: false });
});

test('a refused link stays on screen when another action works after it, and is named for who has left', async () => {
  const tellLate = vi.fn();
  const { saved } = savedItems(tellLate);
  let refuse = (_: Error) => {};
  addMediaLink.mockReturnValue(new Promise((_, reject) => (refuse = reject)));
  let remove = () => {};
  vi.mocked(removeMediaLink).mockReturnValue(new Promise((resolve) => (remove = () => resolve({}))));
  const adding = saved.add('https://pod.test/7');
  const removing = saved.remove({ id: 'a', title: 'Old' } as LibraryItem);
  // The refusal comes first and the removal succeeds after it, so a success that overwrote a
  // failed note would show here.
  refuse(new Error('Not a podcast'));
  expect(await adding).toBe(false);
  remove();
  expect(await removing).toBe(true);
  expect(saved.note.get()).toEqual({ text: 'Not a podcast', failed: true });
  expect(tellLate.mock.calls).toEqual([['https://pod.test/7', 'Not a podcast']]);
});
