/*
 * Exercises the panel of waiting pair requests in a browser, against a mocked server. The tests
 * swap what the mocked list answers, cause another read, and check where each request stands, what
 * it says and which element has the focus. The shared helpers build requests whose id is their
 * name, so a request keeps its identity from one listing to the next. Much of this guards against
 * a key press meant for one device reaching another.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { approvePairRequest, fetchPairRequest, fetchPairRequests } from '~/core/api/devices/pairRequests';
import { ApiError } from '~/core/model/apiError';
import { render } from '~/shell/ui/render';
import { PairRequestsPanel } from './PairRequestsPanel';

// With `spy`, the module keeps its real functions but records their calls, so each test replaces
// just the answers it needs.
vi.mock('~/core/api/devices/pairRequests', { spy: true });
afterEach(() => {
  // The polling test installs fake timers and leaves them on, so they have to be taken away here.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('polls on while the page is hidden and after a failure, until the server offers no requests', async () => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  // Holds back the first answer until the fake clock runs. Otherwise the wait for the second read
  // would be set on the real clock, and advancing the fake one would not end it.
  let answerFirst = () => {};
  vi.mocked(fetchPairRequests)
    .mockReturnValueOnce(new Promise((resolve) => (answerFirst = () => resolve({ requests: [] }))))
    .mockRejectedValueOnce(new ApiError('broken', 500))
    .mockRejectedValue(new ApiError('not allowed', 405));
  await render(<PairRequestsPanel server="https://home.test" onAnswered={() => {}} />);

  vi.useFakeTimers({ now: 0, toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  answerFirst();
  // With a read every 5 seconds, the 500 comes at about 5 s and is ignored, and the 405 at about
  // 10 s turns the requests to null, which removes the panel.
  await vi.advanceTimersByTimeAsync(10_000);
  await expect.element(page.getByTestId('pair-requests')).not.toBeInTheDocument();
  // Another minute would bring about twelve more reads if polling went on, so a count of 3 shows
  // that it ended.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fetchPairRequests).toHaveBeenCalledTimes(3);
});

const rest = { kind: 'tv', platform: '', from_ip: '', code: '', suggested_role: '', asked_at: 0 };
const asking = (name: string, status = 'pending') => ({ id: name, name, ...rest, status });
const listing = (...names: string[]) => ({ requests: names.map((name) => asking(name)) });
/**
 * Reads the question lines in page order, so a test can check places as well as presence.
 */
const names = () =>
  page
    .getByText(/^Pair .*\?$/)
    .elements()
    .map((line) => line.textContent);
/**
 * Stands in for the page being shown again, which these tests count on to have the list read
 * without waiting out the interval.
 */
const readList = () => document.dispatchEvent(new Event('visibilitychange'));
const pairKeys = () => page.getByRole('button', { name: 'Pair', exact: true });

test('a second Enter on “Pair” lets nobody else in: nothing moves, and the outcome has the focus', async () => {
  let listed = listing('My tablet', 'Stranger');
  // The mock looks up `listed` at call time, so assigning to it changes the next answer.
  vi.mocked(fetchPairRequests).mockImplementation(async () => listed);
  vi.mocked(fetchPairRequest).mockResolvedValue({ request: asking('My tablet', 'approved') });
  vi.mocked(approvePairRequest).mockImplementation(async () => {
    // The approved tablet leaves the list and a new device takes its first place. That is the
    // dangerous case: a list drawn in the server's order would put another “Pair” key where the
    // pressed one was.
    listed = listing('New', 'Stranger');
    return {};
  });
  await render(<PairRequestsPanel server="https://home.test" onAnswered={readList} />);
  const placeOfStranger = () => page.getByText('Pair Stranger?').element().getBoundingClientRect().top;
  // A trial click waits until the key could be clicked but doesn't press it, so the position
  // measured next is that of a finished layout.
  await pairKeys().first().click({ trial: true });
  const before = placeOfStranger();
  (pairKeys().first().element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('My tablet is paired.')).toHaveFocus();
  await userEvent.keyboard('{Enter}');

  await expect.element(page.getByText('Pair New?')).toBeVisible();
  // The known order was My tablet, Stranger. The server now lists New before Stranger, yet New is
  // added last, because known ids keep their places in the map.
  expect(names()).toEqual(['Pair My tablet?', 'Pair Stranger?', 'Pair New?']);
  expect(approvePairRequest).toHaveBeenCalledOnce();
  // The outcome may need a line more than the keys.
  expect(Math.abs(placeOfStranger() - before)).toBeLessThan(10);
  await expect.element(page.getByText('My tablet is paired.')).toHaveFocus();
});

test('a request that was answered elsewhere keeps the focus, so that Enter lets nobody else in', async () => {
  let listed = listing('My tablet', 'Stranger');
  vi.mocked(fetchPairRequests).mockImplementation(async () => listed);
  vi.mocked(fetchPairRequest).mockResolvedValue({ request: asking('My tablet', 'approved') });
  await render(<PairRequestsPanel server="https://home.test" onAnswered={() => {}} />);
  await pairKeys().first().click({ trial: true });
  (pairKeys().first().element() as HTMLElement).focus();
  // Only this request drops out of the list, so the panel asks for it by id and learns that it was
  // approved, though no key was pressed here.
  listed = listing('Stranger');
  readList();
  await expect.element(page.getByText('This request was already answered.')).toHaveFocus();
});

test('a request that is over says so in its place, without keys, but not before the server does', async () => {
  let listed = listing('TV', 'Phone', 'Radio');
  vi.mocked(fetchPairRequests).mockImplementation(async () => listed);
  // Gives each unlisted request another end: TV lapsed, Radio was approved, and Phone gets a 404,
  // which the panel turns into the status `gone`.
  vi.mocked(fetchPairRequest).mockImplementation(async (which) => {
    if ('id' in which && which.id === 'TV') return { request: asking('TV', 'lapsed') };
    if ('id' in which && which.id === 'Radio') return { request: asking('Radio', 'approved') };
    throw new ApiError('unknown', 404);
  });
  vi.mocked(approvePairRequest).mockRejectedValue(new ApiError('conflict', 409));
  // So low a window makes the alert visible in full only if the panel brings it into view.
  await page.viewport(360, 200);
  await render(<PairRequestsPanel server="https://home.test" onAnswered={() => {}} />);
  await pairKeys().last().click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('already answered');
  await expect.element(page.getByRole('alert')).toBeInViewport({ ratio: 1 });
  // The 409 alone doesn't end the request. As long as the server lists all three, each keeps its
  // key.
  expect(pairKeys().elements()).toHaveLength(3);
  listed = listing();
  readList();
  await expect.element(page.getByText('This request lapsed.')).toBeVisible();
  await expect.element(page.getByText('That request is no longer there.')).toBeVisible();
  await expect.element(page.getByText('already answered')).toBeVisible();
  expect([names().length, pairKeys().elements().length]).toEqual([3, 0]);
});
