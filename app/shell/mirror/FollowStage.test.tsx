/*
 * Runs `FollowStage` in a memory router against a stubbed `fetch` that plays the server. Each test
 * sets `follow` before it opens the page, since both the plain request and the start of the stream
 * answer with it. Later changes are pushed through `tell`, and the bodies of POST requests collect
 * in `sent`. The tests then watch the route, the notice and the dark cover.
 */
import { createMemoryRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { pairPage } from '~/core/pairing/testPairing';
import { wireCore } from '~/core/wire';
import { readBars } from '~/shell/bars/bars';
import { render } from '~/shell/ui/render';
import { FollowStage } from './FollowStage';

wireCore();

let follow: object = {};
let tell: (record: object) => void = () => {};
const sent: string[] = [];

/** The follow stream, which starts with the current view. */
function stream(): Response {
  // The body is never closed, so the stream stays open for further records. Each new stream points
  // `tell` at itself, and the blank line at the end of a record completes the event.
  const body = new ReadableStream({
    start(out) {
      const encoder = new TextEncoder();
      tell = (record) => out.enqueue(encoder.encode(`event: follow\ndata: ${JSON.stringify(record)}\n\n`));
      tell(follow);
    },
  });
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } });
}

vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit = {}) => {
  const { pathname } = new URL(url);
  if (method === 'POST') sent.push(`${pathname} ${body}`);
  if (pathname === '/sessions/events') return stream();
  if (pathname === '/features') return Response.json({ follow: true, stage: true });
  // Only a read of `/device/follow` gets the record. A POST there, which stops the mirroring, gets
  // an empty object like any other path.
  return Response.json(pathname === '/device/follow' && method !== 'POST' ? follow : {});
});

beforeEach(() => pairPage({ base: 'https://desk.test' }));
afterEach(() => {
  localStorage.clear();
  sent.length = 0;
});

async function open(path: string) {
  const shown = (
    <>
      <button type="button">A key of the page</button>
      <FollowStage />
    </>
  );
  // One wildcard route matches every path, so `FollowStage` stays mounted and keeps its state
  // while it navigates.
  const router = createMemoryRouter([{ path: '*', element: shown }], { initialEntries: [path] });
  await render(<RouterProvider router={router} />);
  return () => router.state.location.pathname;
}

test('this device mirrors another one until a key is pressed here', async () => {
  follow = { phone: 'p', name: 'Ada’s phone', view: 'thread', session: 'a' };
  const path = await open('/docs');
  await expect.poll(path).toBe('/t/a');
  await expect.element(page.getByTestId('follow-notice')).toHaveTextContent('Following Ada’s phone.');
  tell({ ...follow, session: 'b' });
  await expect.poll(path).toBe('/t/b');

  // Emptied before the key press, because the release switches back to polling, and a poll that
  // still found the phone would start the mirroring again.
  follow = {};
  await userEvent.keyboard('x');
  await expect.element(page.getByTestId('follow-notice')).toHaveTextContent('Stopped following Ada’s phone.');
  await expect.poll(() => sent).toContain('/device/follow {"on":false}');
  // It reports its own view again.
  await expect.poll(() => sent.at(-1)).toBe('/device/view {"view":"thread","session":"b","path":"/t/b"}');
});

test('what plays takes the whole screen when it is sent here, and Back ends it', async () => {
  follow = { stage: { mode: 'on', at: 5, by: 'x', by_name: 'Ada’s phone', live: true } };
  const path = await open('/docs');
  await expect.poll(path).toBe('/media');
  await expect.poll(() => readBars().hiddenByScroll).toBe(true);
  // An ordinary press leaves the stage open. Only the Back call below ends it and returns to
  // `/docs`.
  await page.getByRole('button').click();
  expect(path()).toBe('/media');
  expect(window.__mivoraBack?.()).toBe(true);
  await expect.poll(path).toBe('/docs');
  expect(readBars().hiddenByScroll).toBe(false);
  await expect.poll(() => sent).toContain('/device/stage {"on":false}');
});

test('a device in automatic stage mode is dark until something plays', async () => {
  follow = { stage: { mode: 'auto', live: false } };
  const path = await open('/docs');
  const cover = page.getByTestId('stage-dark');
  await cover.click();
  await expect.element(cover).not.toBeInTheDocument();
  // The user has dismissed the dark cover, yet something starting to play is news and opens the
  // stage. When it stops, the cover returns.
  tell({ stage: { mode: 'auto', live: true } });
  await expect.poll(path).toBe('/media');
  tell({ stage: { mode: 'auto', live: false } });
  await expect.element(cover).toBeInTheDocument();
  await userEvent.keyboard('x');
  await expect.element(cover).not.toBeInTheDocument();
  await expect.poll(path).toBe('/docs');
  // Leaving an automatic stage stays on this device, whereas leaving one that was sent here posts
  // `{"on":false}`.
  expect(sent.filter((request) => request.startsWith('/device/stage'))).toEqual([]);
});
