/*
 * Tests the two sides of a tray of stories. The first two tests run the script from
 * public/tray-finder.js in a made-up page of another site, pass it actions such as “place” or
 * “report”, and read the string that it returns. The last test runs the app with a fake native
 * shell: it fires trayState events as the shell would, and checks which calls the app makes in
 * return.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { go, openApp, openPaired, type Page, startServer } from './driver';

/**
 * Exists only inside the page, where installFakeShell puts it. Use it only in functions that are
 * evaluated there.
 */
declare const fakeShell: ReturnType<typeof installFakeShell>;

/**
 * The text has to be a single function expression, because openSite puts it in brackets and calls
 * it with arguments written as JSON.
 */
const finder = readFileSync('public/tray-finder.js', 'utf8');

/** Opens a page of another site, and returns a function that calls the tray finder in it as the shell does. */
async function openSite(path: string, body: string) {
  const page = await openApp('about:blank');
  // Answers every request itself, so the made-up host need not exist.
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: `<title>Feed</title>${body}` }));
  await page.goto(`https://social.example${path}`);
  const run = (action: string, selectors: string[] = []) =>
    page.evaluate<string>(`(${finder})(${JSON.stringify(action)}, ${JSON.stringify(selectors)}, 0)`);
  return { page, run };
}

/**
 * “flex: none” keeps the boxes from shrinking, so the row overflows: 100 + 10 × (1 + 60) = 710 px
 * in a frame of 300 px. That makes 1 + 10 × 2 = 21 children, the number that the report gives.
 */
const box = (width: number, height: number) => `<div style="flex: none; width: ${width}px; height: ${height}px"></div>`;
const feed = (direction = 'row') => `<body style="margin: 0"><p style="margin: 0; height: 50px">Secret words</p>
  <div id="row" style="width: 300px; overflow-x: auto"><div><div style="display: flex; flex-direction: ${direction}">
    ${box(100, 40)}${(box(1, 100) + box(60, 100)).repeat(10)}
  </div></div></div>`;

test('the tray finder finds a row of cards by its shape, and hides the rest of the page', async () => {
  const { page, run } = await openSite('/', feed());
  // “constructor” is a name that every plain object inherits, so it must not pass for an action.
  expect([await run('probe'), await run('constructor'), await run('off')]).toEqual(['', '', 'off']);
  // “[[” is no valid selector and “#none” matches nothing, which leaves only the shape to go by.
  // The top of 50 is the height of the paragraph above the row.
  const placed = await run('place', ['[[', '#none']);
  expect(JSON.parse(placed)).toMatchObject({ state: 'ready', top: 50, left: 0, width: 300, vw: 390 });
  expect(await page.locator('#row[data-mivora-tray] [data-mivora-tray-inner]').count()).toBe(2);
  expect(await page.getByText('Secret words').isVisible()).toBe(false);
  await run('off');
  expect(await page.getByText('Secret words').isVisible()).toBe(true);

  // Takes the mark away, as a page that redraws its row might. “fit” has to restore the same place
  // without adding a second element of its own.
  await page.locator('#row').evaluate((row) => row.removeAttribute('data-mivora-tray'));
  expect(await run('fit')).toBe(placed);
  expect(await page.locator('#mivora-stories-tray').count()).toBe(1);
});

test('the tray finder tells a wall from a missing row, and its report holds none of the page’s words', async () => {
  // The boxes are the same as before; only their direction differs.
  expect(await (await openSite('/', feed('row-reverse'))).run('place')).toBe('missing');

  // The key “next” comes twice but is reported once, and its values not at all. In the counts, −1
  // stands for a selector that can’t be parsed.
  const { run } = await openSite('/login?next=secret&next=2', `${feed()}<input type="password">`);
  expect(await run('place', ['#row'])).toBe('wall');
  const report = await run('report', ['#row', '[[']);
  expect(report).not.toMatch(/secret/i);
  expect(JSON.parse(report)).toMatchObject({
    path: '/login',
    queryKeys: ['next'],
    interstitial: 'login',
    counts: { '#row': 1, '[[': -1 },
    probe: expect.arrayContaining([expect.objectContaining({ depth: 1, wraps: 2, children: 21, cards: true })]),
  });
});

const trayCalls = (page: Page, method: string) =>
  page.evaluate(
    (name) => fakeShell.calls.filter(([called]) => called === name).map(([, sent]) => sent),
    `StoriesTray.${method}`,
  );

test('the native tray follows its slot, hides under a menu, and gives way to an entry at a wall', async () => {
  const server = await startServer();
  const page = await openPaired(server);
  // Has to be set before the app loads, as the app looks for the shell’s plugins in its page.
  await page.addInitScript(installFakeShell, {
    SecureStore: { get: {}, set: {}, remove: {} },
    ReadIt: { status: { signedIn: { 'facebook.com': true } } },
    StoriesTray: { show: {}, move: {}, hide: {}, reveal: {} },
  });
  await go(page, '/chats');
  const lastMove = async () => (await trayCalls(page, 'move')).at(-1);
  const fire = (event: object) =>
    page.evaluate((fields) => fakeShell.fire('StoriesTray', 'trayState', { site: 'facebook.com', ...fields }), event);

  await page.getByText('Loading Facebook stories…').waitFor();
  await page.getByRole('button', { name: 'Instagram stories: Sign in' }).waitFor();
  // An event fired before the app listens would reach nobody.
  await page.waitForFunction(() => fakeShell.listening('StoriesTray', 'trayState'));
  await fire({ state: 'ready', rowHeight: 180 });
  // The slot is 16 px higher than the row that was reported: 180 + 16 = 196.
  await expect.poll(lastMove).toMatchObject({ height: 196, visible: true });
  await page.getByRole('button', { name: /^Sort/ }).click();
  await expect.poll(lastMove).toMatchObject({ visible: false });
  await page.keyboard.press('Escape');
  await expect.poll(lastMove).toMatchObject({ visible: true });

  await fire({
    state: 'wall',
    ms: 1_234,
    report: { host: 'm.example', path: '/login', counts: { a: 2, b: 0, c: -1 } },
  });
  await page.getByTestId('story-wall').waitFor();
  await page.getByTestId('story-show-loaded').click();
  await expect.poll(() => trayCalls(page, 'reveal')).toEqual([{ done: 'Done' }]);
  expect(await trayCalls(page, 'hide')).toEqual([]);
  // Of the three counts only a is above zero, hence 1/3, and 1,234 ms is rounded to 1.2 s.
  expect(await page.evaluate(() => localStorage.getItem('mivora.storiesTray.last'))).toMatch(
    /^\d{4}-\d\d-\d\d \d\d:\d\d · wall · m\.example\/login · 1\/3 selectors matched · 1\.2 s$/,
  );
  await expect
    .poll(() => server.seen('/device/stories-tray-log')[0]?.body)
    .toMatchObject({ report: { state: 'wall', site: 'facebook.com', path: '/login', online: true } });
});
