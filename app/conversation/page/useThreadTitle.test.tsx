/*
 * Redraws one mounted heading with successive stream titles after a local rename, to check which
 * of the two useThreadTitle shows.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { changeRow } from '~/core/sessions/rows/rowChanges';
import { render } from '~/lib/testing/render';
import { useThreadTitle } from './threadFacts';

const Title = ({ told }: { told: string }) => <h1>{useThreadTitle('s', told, [], false)}</h1>;

test('a name that was set here shows until the thread tells a newer one', async () => {
  const draw = await render(<Title told="Old" />);
  changeRow('s', {}).accept({ title: 'Mine' });
  const title = page.getByRole('heading');
  for (const [told, shown] of [
    ['Old', 'Mine'],
    ['Mine', 'Mine'],
    ['Theirs', 'Theirs'],
  ]) {
    // The rows build on each other: the stream still tells the old name, then repeats the new one,
    // then brings another.
    await draw(<Title told={told as string} />);
    await expect.element(title).toHaveTextContent(shown as string);
  }
});
