/*
 * Checks that a change made here shows in what is read afterwards, even when the server's answers
 * don't mention it.
 */
import { expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a practice that was added shows in lists from before it', async () => {
  const catalog = (...ids: string[]) => ({ items: ids.map((id) => ({ id })) });
  // Reads return only "a" and "b"; "new" comes solely in the answer to the addition, so the merged
  // list must take it from there.
  await startCore(pairedWithBoth(), ({ method }) => catalog('a', 'b', ...(method === 'GET' ? [] : ['new'])));
  const { addPractice, fetchPractice, withPracticeChanges } = await import('./practice');
  vi.useFakeTimers();
  const shown = async () => {
    // Moves the faked clock on by 1 ms, so each read happens later than the step before it.
    vi.advanceTimersByTime(1);
    return withPracticeChanges(home, await fetchPractice()).items.map(({ id }) => id);
  };
  await shown();
  await addPractice({ url: 'https://practice.test/new' });
  expect(await shown()).toEqual(['a', 'b', 'new']);
  vi.useRealTimers();
});

test('a podcast that was just followed says so wherever it is opened', async () => {
  const show = { title: 'Tides', feed: 'https://tides.test/feed', itunes: 7 };
  await startCore(pairedWithBoth(), () => ({ show }));
  const { fetchPodcastShow, followPodcast } = await import('./podcasts');
  const { feed, itunes } = show;
  await followPodcast(
    { ...show, id: undefined, author: '', genre: '', art: '', genre_id: undefined, following: false },
    true,
  );
  // The server's show has no `following` field, so true must come from the follow above, whether
  // looked up by feed or by number.
  for (const known of [{ feed }, { itunes }]) expect((await fetchPodcastShow(known)).show?.following).toBe(true);
});
