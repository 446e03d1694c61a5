/*
 * Drives the kept map through a memory router and reads the props it receives at each step: hidden
 * before its first visit, shown with its own query, then hidden with that query retained. Without
 * a trip, nothing is rendered.
 */
import { createMemoryRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { expect, test } from 'vitest';
import { render } from '~/lib/testing/render';
import { KeptMapScreen } from './KeptMapScreen';

/**
 * Prints its props as JSON, so one comparison covers both, in the order they are passed.
 */
const Screen = (props: object) => <p>{JSON.stringify(props)}</p>;

test('the map stays mounted with its last query while a trip is kept', async () => {
  const rerender = async (path: string, tripKept: boolean) => {
    const routes = [{ path: '*', element: <KeptMapScreen Screen={Screen} tripKept={tripKept} /> }];
    const router = createMemoryRouter(routes, { initialEntries: [path] });
    await render(<RouterProvider router={router} />);
    return router;
  };
  const map = () => document.querySelector('p')?.textContent;

  const router = await rerender('/t/x?server=https://a.test', true);
  expect(map()).toBe('{"search":"","hidden":true}');
  await router.navigate('/maps?to=home');
  await expect.poll(map).toBe('{"search":"?to=home","hidden":false}');
  await router.navigate('/chats?kind=people');
  await expect.poll(map).toBe('{"search":"?to=home","hidden":true}');
  // Removes the first render's output, which `map` would otherwise still find.
  document.body.replaceChildren();
  await rerender('/chats', false);
  expect(map()).toBeUndefined();
});
