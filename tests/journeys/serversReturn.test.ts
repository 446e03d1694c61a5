/*
 * Checks that pages opened while both servers are down fill themselves once the servers are back,
 * without disturbing what the user had begun. One context is paired with both servers while they
 * run, and its stored state is handed to every page opened afterwards. Half-typed words, an open
 * dialog and a scrolled setting are prepared on three of the pages before the restart and compared
 * after it.
 */
import { expect, test } from 'vitest';
import { sampleServer, secondSampleServer } from '../server/samples';
import { openApp, openPaired, type Page, pairAlso, startForTest } from './driver';

/** What each screen shows only once the servers have answered. */
const screens = {
  '/people': 'Ann Lindqvist',
  '/find?q=tide': 'Fix the tide table tests',
  '/settings': 'Messaging bridges',
  '/settings/speech': 'Read thinking aloud',
  '/settings/voice': 'Harriet',
  '/doc?path=/home/ada/harbour/docs/tide-tables.md': 'Tide tables',
  '/organiser': 'Renew the mooring',
  '/': 'Publish version 2.4',
};
type Path = keyof typeof screens;

const retryKey = (page: Page) => page.getByRole('button', { name: 'Retry' }).first();

test('what was opened while both servers were away is whole 15 s after their return, and nothing moves or closes', async () => {
  const servers = [secondSampleServer({ port: 0 }), sampleServer({ port: 0 })] as const;
  for (const server of servers) await startForTest(server);
  const paired = await openPaired(servers[0]);
  await pairAlso(paired, servers[1]);
  // The pairing has to be saved while the servers still run, because the pages below are opened
  // without them.
  const storageState = await paired.context().storageState();
  await paired.close();

  for (const server of servers) await server.stop();
  // A browser opens no more than six connections to a server, so each page has a context of its own.
  const open = async (path: Path) => [path, await openApp(path, { storageState })] as const;
  const pages = new Map(await Promise.all(Object.keys(screens).map((path) => open(path as Path))));
  const pageAt = (path: Path) => pages.get(path) as Page;
  // Every page has to have failed visibly before the servers return; otherwise a slow one could
  // pass without ever having recovered.
  for (const page of pages.values()) await retryKey(page).waitFor();

  const people = pageAt('/people');
  await people.getByRole('searchbox').pressSequentially('An');
  const search = pageAt('/find?q=tide');
  await search.getByRole('button', { name: 'Write it for me' }).click();
  const question = search.getByRole('dialog').getByRole('textbox');
  await question.fill('When is high water?');
  const setting = pageAt('/settings/speech').getByText('Offer to tidy messages to others');
  const placeOf = () => setting.evaluate((row) => row.getBoundingClientRect().top);
  // Scrolled to the top edge, the row would be pushed along by anything that appears above it
  // later.
  await setting.evaluate((row) => row.scrollIntoView({ block: 'start' }));
  const place = await placeOf();

  for (const server of servers) await server.start();
  const isWhole = async ([path, page]: [Path, Page]) => {
    await page.getByText(screens[path]).first().waitFor({ timeout: 15_000 });
    await retryKey(page).waitFor({ state: 'detached', timeout: 5_000 });
  };
  await Promise.all([...pages].map(isWhole));

  // Sent to the focused element, so "An" becomes "Ann" only if the search box kept both its text
  // and the focus.
  await people.keyboard.type('n');
  expect(await people.getByRole('searchbox').inputValue()).toBe('Ann');
  expect(await question.inputValue()).toBe('When is high water?');
  // A precision of -1 allows a difference of less than 5 px: from 100, a move to 104 passes and
  // one to 106 fails.
  expect(await placeOf()).toBeCloseTo(place, -1);
});
