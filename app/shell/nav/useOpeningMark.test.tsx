/*
 * Puts the hook in the root route of a real browser router and holds back the lazy target page
 * until `arrive` is called, so an opening stays pending for as long as the test needs. The marks
 * are read from the DOM after presses, a step back, a navigation by code and the page's arrival.
 */
import { lazy } from 'react';
import { createBrowserRouter, Link, Outlet } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '~/lib/testing/render';
import { useOpeningMark } from './useOpeningMark';

function Root() {
  useOpeningMark();
  return <Outlet />;
}

const list = [
  ...['One', 'Two'].map((name) => (
    <Link key={name} to={`/t/${name}`}>
      {name}
    </Link>
  )),
  <button key="key" type="button">
    Key
  </button>,
];

const marked = () => [...document.querySelectorAll('[data-opening]')].map(({ textContent }) => textContent);
const press = (name: string) => page.getByText(name).click();

test('the link that was pressed last is marked until its page shows or the user goes back', async () => {
  const testPage = location.href;
  let arrive = (_: { default: () => string }) => {};
  const Late = lazy(
    () =>
      new Promise<{ default: () => string }>((done) => {
        arrive = done;
      }),
  );
  const children = [
    { path: '/', element: list },
    { path: '/t/:id', element: <Late /> },
  ];
  // The router reads the address when it is created, so this has to come first.
  history.replaceState(null, '', '/');
  const router = createBrowserRouter([{ element: <Root />, children }]);
  onTestFinished(() => {
    router.dispose();
    history.replaceState(null, '', testPage);
  });
  await render(<RouterProvider router={router} />);

  await press('One');
  const { length } = history;
  await press('One');
  expect([marked(), history.length]).toEqual([['One'], length]);
  await press('Two');
  expect(marked()).toEqual(['Two']);
  // One and Two added an entry each and the repeated press none, so two steps back lead to `/`.
  history.go(-2);
  await expect.poll(marked).toEqual([]);

  // Opens a page without a press. The click on Key then leaves the history key as it was, so
  // nothing is marked.
  void router.navigate('/t/One');
  await press('Key');
  expect(marked()).toEqual([]);
  await press('Two');
  expect(marked()).toEqual(['Two']);
  arrive({ default: () => 'The page' });
  await expect.element(page.getByText('The page')).toBeVisible();
  expect(marked()).toEqual([]);
});
