/*
 * Runs reloadForPart against a stubbed page, network and clock, and counts the reloads.
 */
import { expect, test, vi } from 'vitest';
import { reloadForPart } from './reloadForParts';

const minute = 60_000;
const appOf = (build: string) => `<script type="module" src="/assets/start-${build}.js"></script>`;
let now = Date.now();

test.each([
  ['an older page than the start page', appOf('old'), 200, 1],
  ['the newer app with status 404', appOf('new'), 404, 1],
  ['“Not found”', '<script type="module" src="/site.js"></script>', 404, 0],
])('where a link brings %s, the page reloads as often as that may help', async (_, linked, status, times) => {
  // The time of the last reload is kept between cases, and another within ten minutes is refused,
  // so each case starts twenty minutes later.
  now += 20 * minute;
  vi.useFakeTimers({ now });
  const reload = vi.fn();
  vi.stubGlobal('location', { href: 'https://app.test/t/1', reload });
  vi.stubGlobal('navigator', { onLine: true });
  // The page has loaded only the old start file, so an answer naming the new one counts as
  // outdated.
  const querySelector = (selector: string) => (selector.includes('start-old') ? {} : null);
  vi.stubGlobal('document', Object.assign(new EventTarget(), { querySelector, querySelectorAll: () => [] }));
  vi.stubGlobal('fetch', async (url: string) =>
    url.endsWith('/t/1') ? new Response(linked, { status }) : new Response(appOf('new')),
  );
  const stop = reloadForPart();
  // Stays below the ten minutes between reloads, so one is the most to expect.
  await vi.advanceTimersByTimeAsync(9 * minute);
  stop();
  expect(reload).toHaveBeenCalledTimes(times);
});
