/*
 * Checks in a real browser which element has the focus after a change of page. Rendering the same
 * component with another `pathname` stands for the navigation, since the hook compares it with the
 * address it kept from the render before. Links and menus are really pressed, because the hook
 * learns of a press from a click that reaches the document.
 */
import { expect, onTestFinished, test } from 'vitest';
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
  // Until the user has pressed something, the hook moves no focus. Shift is enough and presses no
  // link.
  await userEvent.keyboard('{Shift}');
  await show(<Page pathname="/find" />);
  await expect.element(page.getByRole('heading')).toHaveFocus();
  // The first link matches neither `/doc?q=tide` nor the bare `/doc`, so the focus must pass it
  // over.
  await show(<Page pathname="/find" hits={['/doc?q=other', '/doc?q=tide']} />);
  await expect.element(page.getByText('/doc?q=tide')).toHaveFocus();
});

test('after a press in the app’s menu, the title has the focus, and no link to the page just left', async () => {
  const show = await render(<Page pathname="/chats" />);
  const menu = document.body.appendChild(document.createElement('nav'));
  menu.className = 'section-menu';
  menu.textContent = 'Home';
  await userEvent.click(menu);
  await show(<Page pathname="/" hits={['/chats']} />);
  await expect.element(page.getByRole('heading')).toHaveFocus();
});

const thread = <a href="/t/tides">Tides</a>;

function Home({ shown, count = 1 }: { shown: boolean; count?: number }) {
  useKeptFocus({ pathname: shown ? '/' : '/t/tides', search: '' }, !shown);
  if (!shown) {
    return (
      <>
        <h1>Thread</h1>
        <button type="button">Play</button>
      </>
    );
  }
  return (
    <>
      <main>
        <section aria-label="Needs you">
          <h2>Needs you {count}</h2>
          {thread}
        </section>
        <section aria-label="Recent">
          <h2>Recent {count}</h2>
          {thread}
        </section>
      </main>
      <a href="/new">New chat</a>
    </>
  );
}

test.each([
  ['one of another section', () => page.getByRole('region', { name: 'Recent' }).getByText('Tides')],
  ['one outside the content', () => page.getByText('New chat')],
])('of several links to a page, the one that was pressed has the focus again: %s', async (_, link) => {
  // Otherwise the browser would follow the link and leave the test.
  const stay = (event: Event) => event.preventDefault();
  window.addEventListener('click', stay);
  onTestFinished(() => window.removeEventListener('click', stay));
  const show = await render(<Home shown />);
  link().element().focus();
  await userEvent.keyboard('{Enter}');
  await show(<Home shown={false} />);
  await expect.element(page.getByRole('heading')).toHaveFocus();
  // Whatever was pressed there.
  page.getByText('Play').element().focus();
  // This replaces the press noted last, so the way back has to come from what was stored for `/`.
  await userEvent.keyboard('{Enter}');
  // The headings change from 1 to 2. Sections are compared without numbers, so `Recent 1` still
  // matches `Recent 2`.
  await show(<Home shown count={2} />);
  await expect.element(link()).toHaveFocus();
});
