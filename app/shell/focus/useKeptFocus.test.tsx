import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '~/lib/testing/render';
import { useKeptFocus } from './useKeptFocus';

function Page({ pathname, hits = [] }: { pathname: string; hits?: string[] }) {
  useKeptFocus({ pathname, search: '?q=tide' }, false);
  return (
    <main>
      <h1>Page</h1>
      {hits.map((path) => (
        <a key={path} href={path}>
          {path}
        </a>
      ))}
    </main>
  );
}

test('whoever comes back to a page is on the link that led away, once its list has loaded', async () => {
  const show = await render(<Page pathname="/doc" />);
  await userEvent.keyboard('{Shift}');
  await show(<Page pathname="/find" />);
  await expect.element(page.getByRole('heading')).toHaveFocus();
  await show(<Page pathname="/find" hits={['/doc?q=other', '/doc?q=tide']} />);
  await expect.element(page.getByText('/doc?q=tide')).toHaveFocus();
});
