/*
 * Answers, ticks off or removes one item at a time in a browser, then opens the pages again and
 * checks that the items don't come back with the server's late lists. One table drives two passes:
 * the first makes the presses and waits for the item to go, the second leaves the page, returns
 * and counts the item once the list has been read. Both passes use the same loaded app, whose
 * memory of the changes is what is tested, so nothing between them may reload the page.
 */
import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import { permission, sampleThread } from '../server/fixtures';
import { realPace } from '../server/habits/pace';
import { bridges, sampleBridge } from '../server/subjects/bridges/bridges';
import { newChat } from '../server/subjects/conversation/newChat';
import { devices } from '../server/subjects/devices/devices';
import { writeTasks } from '../server/subjects/documents/orgFiles';
import { alerts } from '../server/subjects/lists/alerts';
import { openApp, type Page, pairingPath, startServer } from './driver';

/** Lists that are behind for the whole test. */
const pace = { ...realPace, slowAnswer: realPace.answer, lists: [25_000, 25_000] } as const;

const key = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Opens a page within the app, which remembers what was changed. */
const open = (page: Page, path: string) =>
  page.evaluate((path) => {
    // `pushState` changes the address without an event, so the `popstate` that the router waits
    // for is sent by hand. A real navigation would load the app anew and lose what it remembers.
    history.pushState(null, '', path);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);

test('what was changed stays changed while the server’s lists are behind', { timeout: 120_000 }, async () => {
  const thread = sampleThread('Tides');
  const server = await startServer([thread], { pace });
  server.features.org = true;
  thread.ask(permission);
  server.state(alerts).alerts = [{ id: 'disk', title: 'Disk full', changed_at: 1 }];
  writeTasks(server, [{ title: 'Water the seedlings', state: 'TODO', inDays: 0, repeatDays: 3 }]);
  server.state(bridges).bridges = [sampleBridge('chat', 'Chat', { ada: 'CONNECTED' })];
  server.state(newChat).presets = [{ name: 'Review' }];
  // The tablet is added to the devices rather than replacing them, so its row is found by its id
  // below.
  server.state(devices).add({ id: 'tablet', name: 'Tablet' });
  const page = await openApp(pairingPath(server));
  await page.waitForURL(({ pathname }) => pathname === '/');

  // The key in the dialog bears the same name as the one that opened it, such as "Delete", so the
  // search is confined to the dialog.
  const confirm = (name: string) => page.getByRole('alertdialog').getByRole('button', { name });
  const tick = page.getByRole('checkbox', { name: 'Mark done: Water the seedlings' });
  const tablet = page.locator('[data-device=tablet]');
  /** What goes with which presses, on a page that reads it from `list`. */
  const changes: { path: string; list: string; goes: Locator; presses: Locator[] }[] = [
    { path: '/', list: '/dashboard', goes: key(page, 'Ack'), presses: [key(page, 'Ack')] },
    { path: '/', list: '/org/view', goes: tick, presses: [tick] },
    {
      path: '/',
      list: '/dashboard',
      goes: page.locator('.need-question:not([inert])'),
      presses: [page.locator('.need-card').getByRole('button', { name: 'Yes' }).first()],
    },
    {
      path: '/settings/bridges',
      list: '/bridges',
      goes: page.getByTestId('bridge-account'),
      presses: [key(page, 'Sign out'), confirm('Sign out')],
    },
    {
      path: '/settings/presets',
      list: '/presets',
      goes: page.locator('[data-preset]'),
      presses: [key(page, 'Delete'), confirm('Delete')],
    },
    {
      path: '/settings/devices',
      list: '/devices',
      goes: tablet,
      presses: [tablet.getByRole('button').first(), key(page, 'Revoke'), confirm('Revoke')],
    },
  ];
  for (const { path, goes, presses } of changes) {
    await open(page, path);
    for (const press of presses) await press.click();
    // The answer takes up to 0.9 s, and the key says that it is under way.
    await goes.waitFor({ state: 'detached', timeout: 1_500 });
  }

  for (const { path, list, goes } of changes) {
    await open(page, '/about');
    // A page that hasn't gone yet would not read anew.
    await page.locator('.about-page').waitFor();
    // The wait begins before the page opens, as an answer that came in between would be missed.
    const read = page.waitForResponse((answer) => new URL(answer.url()).pathname === list);
    await open(page, path);
    await (await read).finished();
    // The first frame's callback runs before that frame is painted, the second after it. By then
    // an item that the late list brought back would have had its chance to be drawn.
    await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))));
    // The list's name stands on both sides so that a failure tells which list it was.
    expect([list, await goes.count()]).toEqual([list, 0]);
  }
  // The tick was sent once, and opening the page again did not repeat it.
  expect(server.seen('/org/state')).toHaveLength(1);
});
