/*
 * Renders a FoundRow for a film that has both marks and expects both of its keys to be disabled.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { WatchItem } from '~/core/api/media/watch';
import { render } from '~/shell/ui/render';
import { FoundRow } from './watchRows';

test('a film that is listed and watched can’t be marked so again', async () => {
  // The tmdb id matters: without any id both keys would be disabled whatever the marks say.
  const item = {
    id: 1,
    kind: 'movie',
    title: 'Tides',
    ids: { tmdb: 1 },
    genres: [],
    on_watchlist: true,
    watched: true,
  };
  const writing = { isQueued: () => false, again: 0, write: async () => true };
  await render(<FoundRow item={item as unknown as WatchItem} writing={writing} onOpen={() => {}} />);
  for (const key of ['watch-found-list', 'watch-found-watched']) {
    await expect.element(page.getByTestId(key)).toBeDisabled();
  }
});
