/*
 * Renders the stack in a page with a header and a dock of known heights, so that positions can be
 * checked to the pixel. Notices are raised through the real stores, and `fetch` is replaced by a
 * stub that answers from `answers` and logs to `sent`. The stores outlive a test, so they are
 * reset after each one.
 */
import { createMemoryRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useListed } from '~/core/notices/listed';
import { dismissNews, lateNews } from '~/core/notices/newsList';
import { raiseNotice } from '~/core/notices/raise';
import { pairPage } from '~/core/pairing/testPairing';
import { noticeList } from '~/core/sessions/seen/noticeList';
import { idleSpeech, speechState } from '~/core/speech/speechState';
import { wireCore } from '~/core/wire';
import { ignoreTouchesOnMovedKeys } from '~/shell/gestures/movedKeys';
import { pressOn } from '~/shell/gestures/testPointer';
import { render } from '~/shell/ui/render';
import { NoticeFrame, noticesEdge } from './NoticeFrame';
import { NoticeStack } from './NoticeStack';

wireCore();

/**
 * Response bodies by path. What a test puts here stays for the tests after it.
 */
const answers: Record<string, object> = {};
const sent: string[] = [];
// A path without an answer fails with "Not now.", the text that the failure checks look for.
// Requests without a body are not logged.
vi.stubGlobal('fetch', async (url: string, { body }: RequestInit = {}) => {
  const { pathname } = new URL(url);
  if (body) sent.push(`${pathname} ${body}`);
  return answers[pathname] ? Response.json(answers[pathname]) : Response.json({ error: 'Not now.' }, { status: 500 });
});

beforeEach(() => pairPage({ base: 'https://desk.test' }));
afterEach(() => {
  // Also ends the fake timers of the song test, which doesn't restore them itself.
  vi.useRealTimers();
  noticeList.set([]);
  noticesEdge.set('top');
  speechState.set(idleSpeech);
  sent.length = 0;
});

function List({ listed }: { listed: string[] }) {
  useListed(listed);
  return null;
}

async function open(path = '/docs', listed?: string[]) {
  const stack = (
    <main className="page">
      <header className="bar" style={{ height: 70 }} />
      <NoticeStack />
      {listed && <List listed={listed} />}
      <div className="dock" style={{ position: 'fixed', bottom: 0, height: 100 }} />
    </main>
  );
  const router = createMemoryRouter([{ path: '*', element: stack }], { initialEntries: [path] });
  await render(<RouterProvider router={router} />);
  return router;
}

/**
 * The cast hides that this is null without a toast, which several tests wait for.
 */
const toast = () => document.querySelector('.notice-toast') as HTMLElement;
const stack = () => document.querySelector('.notices') as HTMLElement;

test('the notices stay below a request to use the shell, and the page makes room for both', async () => {
  raiseNotice('a', 'Garden', 'new');
  await open();
  await render(
    <NoticeFrame shown edge="top">
      <div className="signin-banner" style={{ height: 100 }} />
    </NoticeFrame>,
  );
  // The header ends at 70, the banner's frame stands 8px below it at 78 and ends at 178, and
  // another 8px gives 186.
  await expect.poll(() => toast().getBoundingClientRect().top).toBe(186);
  const bar = document.querySelector('header.bar') as HTMLElement;
  expect(getComputedStyle(bar).marginBottom).toBe(`${100 + toast().offsetHeight + 16}px`);
});

test('a drag far or fast enough takes the notices to the other edge, clear of its bars', async () => {
  raiseNotice('a', 'Garden', 'new');
  await open();
  const top = toast().getBoundingClientRect().top;
  // The header's 70px and the gap of 8px.
  expect(top).toBe(78);
  // 60px is short of the 120px that change the edge, and the drag isn't fast enough either, so the
  // toast returns to its place.
  const finger = pressOn(toast()).to(0, 60);
  await expect.poll(() => toast().getBoundingClientRect().top).toBe(top + 60);
  finger.lift();
  await expect.poll(() => toast().getBoundingClientRect().top).toBe(top);
  expect(stack().dataset.edge).toBe('top');

  // 40px is too short as well, so it is the speed that takes the notices down here.
  pressOn(toast()).to(0, 40, 50).lift();
  await expect.poll(() => stack().dataset.edge).toBe('bottom');
  expect(localStorage.getItem('mivora.noticesEdge')).toBe('bottom');
  // The dock's 100px and the gap of 8px.
  await expect.poll(() => window.innerHeight - toast().getBoundingClientRect().bottom).toBe(108);
  // At the bottom, a drag upwards counts as away: 130px passes the 120px, however slow it is.
  pressOn(toast()).to(0, -130, 2_000).lift();
  await expect.poll(() => stack().dataset.edge).toBe('top');

  // A sideways swipe dismisses the notice instead of moving the stack.
  pressOn(toast()).to(80, 0).lift();
  await expect.poll(toast).toBeNull();
});

test('a notice opens its thread; a waiting reply can be played at once or postponed', async () => {
  raiseNotice('a b', 'Garden', 'waiting');
  const router = await open();
  const hear = page.getByRole('button', { name: 'Hear it now' });
  // Nothing is being read yet, so the thread cannot be the next in the queue.
  expect(hear.query()).toBeNull();
  speechState.set({ ...idleSpeech, now: { live: true, session: 'x', queued: [{ session: 'a b' }] } as never });
  await hear.click();
  await expect.element(page.getByText('Garden · Hear it now: Not now.')).toBeVisible();
  expect(sent).toEqual(['/speech/up-next {"session":"a b","action":"play"}']);
  // A failure stays until it is dismissed. Left there, it would match the search for "Not now."
  // below and keep a toast on the screen.
  for (const { id } of lateNews.get()) dismissNews(id);

  await page.getByRole('button', { name: 'Hold' }).click();
  await expect.element(page.getByText('Hold for', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: '1 hour' }).click();
  await expect.element(page.getByText('Not now.')).toBeVisible();
  // The first choice failed and left the keys in place. From here on the same request succeeds, so
  // the second choice closes the toast.
  answers['/session/quiet'] = { quiet: { until: 9, at: 1 } };
  await page.getByRole('button', { name: 'Until 7 am' }).click();
  await expect.poll(toast).toBeNull();

  raiseNotice('c d', 'Boat', 'new', true);
  await page.getByRole('button', { name: 'Needs you · Boat' }).click();
  // The space in the session is encoded in the path, and the title travels in the router state.
  expect(router.state.location).toMatchObject({ pathname: '/t/c%20d', state: { title: 'Boat' } });
  expect(noticeList.get()).toEqual([]);
});

test('a reminder shows on Home, too, and holding its thread sets it anew', async () => {
  raiseNotice('b', 'Boat', 'new');
  raiseNotice('a', 'Garden', 'back');
  // A memory router starts at `/` by default, which is Home. With `replies` off, the reminder
  // passes there and the new reply doesn't.
  const router = createMemoryRouter([{ path: '*', element: <NoticeStack replies={false} /> }]);
  await render(<RouterProvider router={router} />);
  expect(toast().textContent).toBe('Back · Garden');
  expect(document.querySelectorAll('.notice-toast')).toHaveLength(1);
  await page.getByRole('button', { name: 'Hold' }).click();
  answers['/session/remind'] = { remind: { at: 9_999_999_999 } };
  await page.getByRole('button', { name: '1 hour' }).click();
  await expect.poll(toast).toBeNull();
  // A thread that came back is reminded of again, not quieted. The time depends on the clock, so
  // just its form is checked.
  expect(sent).toEqual([expect.stringMatching(/^\/session\/remind .*"at":\d+/)]);
});

test('a tap on a notice doesn’t open another one that has just taken its place', async () => {
  onTestFinished(ignoreTouchesOnMovedKeys());
  for (const name of ['Garden', 'Boat']) raiseNotice(name, name, 'new');
  const router = await open();
  const boat = page.getByRole('button', { name: 'New reply · Boat' });
  await expect.element(boat).toBeVisible();
  await new Promise((done) => setTimeout(done, 600));
  // Read before the next notice comes, so this is the spot where Boat was and not where it moves
  // to.
  const { x, y } = boat.element().getBoundingClientRect();
  raiseNotice('Storm', 'Storm', 'new');
  await expect.element(page.getByRole('button', { name: 'New reply · Storm' })).toBeVisible();
  // Makes sure that Storm has taken the spot. Otherwise the tap below would prove nothing.
  const hit = document.elementFromPoint(x + 5, y + 5);
  expect(hit?.textContent).toContain('Storm');
  const at = { bubbles: true, cancelable: true, clientX: x + 5, clientY: y + 5, isPrimary: true, pointerType: 'touch' };
  for (const type of ['pointerdown', 'pointerup', 'click']) hit?.dispatchEvent(new PointerEvent(type, at));
  // Gives a wrong navigation time to happen before its absence is checked.
  await new Promise((done) => setTimeout(done, 50));
  expect(router.state.location.pathname).toBe('/docs');
});

test('where the threads are listed, only release notes and what people write show', async () => {
  // This thread is in the list, so its reply is left out. The release note below shows without
  // being listed, and has no Hold key.
  raiseNotice('a', 'Garden', 'new');
  raiseNotice('b', 'Spring', 'news');
  await open('/chats', ['a', 'c']);
  expect(document.querySelectorAll('.notice-toast')).toHaveLength(1);
  await expect.element(page.getByRole('status')).toHaveTextContent('New in this update · Spring');
  expect(page.getByRole('button', { name: 'Hold' }).query()).toBeNull();
  // Its thread is listed, too, yet a message from a person shows all the same.
  raiseNotice('c', 'Noor', 'person');
  await expect.element(page.getByRole('status')).toHaveTextContent('Message · Noor');
});

test('a new song is announced for a few seconds, the one already playing is not', async () => {
  // Kept from before the timers are faked, since `pass` needs a real pause for the stubbed
  // responses to arrive.
  const { setTimeout: wait } = globalThis;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  /** Advances the timers and lets the responses arrive. */
  const pass = async (ms: number) => {
    vi.advanceTimersByTime(ms);
    await new Promise((arrived) => wait(arrived, 50));
  };
  const play = (uri: string) => {
    answers['/music'] = { now: { pos_ms: 1, uri } };
  };
  // The first answer tells what is already playing, so it must be there before the stack renders.
  // Ten seconds later there is still no toast.
  play('tide');
  const router = createMemoryRouter([{ path: '*', element: <NoticeStack /> }]);
  void render(<RouterProvider router={router} />);
  await pass(0);
  await pass(10_000);
  expect(toast()).toBeNull();
  // The next ten seconds bring the changed `uri`, which is also the text shown, as the answer has
  // no title. After eight more the toast is gone.
  play('storm');
  await pass(10_000);
  expect(toast().textContent).toBe('♪ storm');
  await pass(8_000);
  expect(toast()).toBeNull();
});
