/*
 * Presses one key after another by keyboard while its request is held back, and checks that it
 * keeps the focus, shows that it is waiting and sends nothing twice. The table says where each key
 * is, how to get to it, which path it posts to and where the focus belongs afterwards.
 * `pressTwice` runs a row through `holdBack`, which keeps the POST from the server until the
 * second press is done. The rows share one server and one page, so what a row changes is still
 * there for the next.
 */
import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import type { StandIn } from '../server/StandIn';
import { sampleServer } from '../server/samples';
import { music } from '../server/subjects/music/player';
import { sampleSongs } from '../server/subjects/music/sampleTracks';
import { go, openPaired, type Page, ready, startForTest } from './driver';

/**
 * Describes one key under test. Without `next`, the key itself must be ready again and still have
 * the focus after the answer.
 */
interface Row {
  at: string;
  /** The key, after those that lead to it. */
  keys: string[];
  /** The path of its request. */
  sends: string;
  /** What has the focus after the answer, where that takes the key away or the key goes on waiting. */
  next?: string;
}

/** Finds a button by the beginning of its name. */
const button = (name: string) => `role=button[name=/^${name}/]`;
const outcome = 'css=.status';
/** The place around a key that has gone, where another press does nothing. */
const place = 'css=:focus:not(a, button, input)';

/**
 * A button is given by a pattern for the beginning of its name. `Pair$` closes that pattern, so it
 * matches “Pair” but not a longer name such as “Pair from your phone”.
 */
const rows: Row[] = [
  { at: '/', keys: ['css=.answer-option'], sends: '/session/answer', next: outcome },
  { at: '/', keys: [button('Approve')], sends: '/shell/signin', next: outcome },
  { at: '/pairing', keys: [button('Pair from your phone')], sends: '/pair/request', next: 'css=h1' },
  { at: '/settings/music', keys: ['role=switch[name="Draw music from my chart"]'], sends: '/settings/personal' },
  { at: '/settings/voice', keys: [button('Download')], sends: '/speech/voice/download', next: button('Download') },
  { at: '/settings/agents', keys: [button('Update to')], sends: '/harnesses/run', next: button('Update to') },
  {
    at: '/settings/agents',
    keys: [button('Remove key'), `role=alertdialog >> ${button('Remove key')}`],
    sends: '/harnesses/apikey',
    next: place,
  },
  {
    at: '/settings/bridges',
    keys: [button('Sign out'), `role=alertdialog >> ${button('Sign out')}`],
    sends: '/bridges/signal/logout/signal-ada',
    next: place,
  },
  { at: '/settings/devices', keys: [button('Mats'), 'role=checkbox[name="Harbour"]'], sends: '/devices/scope' },
  { at: '/settings/devices', keys: [button('Old phone'), 'role=combobox[name=/^Role/]'], sends: '/devices/role' },
  { at: '/settings/devices', keys: [button('Pair$')], sends: '/pair/approve', next: outcome },
  { at: '/media', keys: [button('Pause music')], sends: '/music' },
  { at: '/media', keys: [button('Forward 30 seconds')], sends: '/music' },
  { at: '/media', keys: [button('Like')], sends: '/music' },
  { at: '/media', keys: ['role=radio[name="Focus"]'], sends: '/music' },
  { at: '/media', keys: [button('Music'), button('Play Harmattan again')], sends: '/music' },
  { at: '/media', keys: [button('Practice'), button('Play Yin for tight hips')], sends: '/practice' },
  { at: '/media', keys: [button('Practice'), button('Save Yin')], sends: '/practice', next: button('Save Yin') },
  { at: '/chats', keys: ['data-testid=unread-play'], sends: '/speech/ctl', next: place },
  { at: '/t/front-page', keys: ['role=textbox', button('Plan')], sends: '/session/settings' },
  { at: '/doc?path=/home/ada/harbour/docs/tide-tables.md', keys: ['data-testid=listen-key'], sends: '/org/listen' },
];

/** The keyboard's key that presses or changes a control. */
async function keyboardKey(control: Locator): Promise<string> {
  // A select changes its value with the arrow, an input such as a checkbox or radio takes Space,
  // and anything else is pressed with Enter.
  if (await control.evaluate((element) => element.matches('select'))) return 'ArrowDown';
  return (await control.evaluate((element) => element.matches('input'))) ? 'Space' : 'Enter';
}

/** Keeps the page's changes of this path from the server until they are released. */
async function holdBack(page: Page, path: string) {
  let open = () => {};
  // All held requests wait for this one promise, so a single call of `open` lets them all go.
  const opened = new Promise<void>((resolve) => {
    open = resolve;
  });
  let held = 0;
  await page.route(
    ({ pathname }) => pathname === path,
    async (route) => {
      // Only changes are counted and held. Readings of the same path go straight on, so the page
      // can still load what it needs.
      if (route.request().method() === 'POST') {
        held += 1;
        await opened;
      }
      await route.continue();
    },
  );
  // The order matters: the held handlers must be let go first, because `unrouteAll` with `wait`
  // returns only when they have finished.
  const release = () => {
    open();
    return page.unrouteAll({ behavior: 'wait' });
  };
  return { count: () => held, release };
}

async function pressTwice(page: Page, server: StandIn, { at, keys, sends, next }: Row): Promise<void> {
  const name = `${at} ${keys.at(-1)}`;
  await go(page, at);
  // All keys but the last only lead to the one under test, such as the button that opens a dialog.
  // They are clicked before anything is held back.
  for (const step of keys.slice(0, -1)) {
    const leading = page.locator(step).first();
    // A page that has just opened may still move the focus.
    await ready(leading);
    await leading.click();
  }
  const key = page.locator(keys.at(-1) ?? '').first();
  await ready(key);
  // A handle stays with this very element. The locator would search again each time, and could
  // find another one once the page has changed.
  const pressed = await key.elementHandle();
  const isFocused = () => pressed?.evaluate((element) => element === document.activeElement);
  // The mark may be on the key or on an element around it, as with a group of radios, so `closest`
  // looks at both.
  const isWaiting = () => pressed?.evaluate((element) => element.closest('[aria-disabled="true"]') !== null);

  // Clears what earlier rows and the way to this key have sent, so that the count at the end is
  // about this key alone.
  server.requests = [];
  const held = await holdBack(page, sends);
  const keyboard = await keyboardKey(key);
  // A key that grants something ignores a press while the page around it still moves.
  const press = async () => {
    await pressed?.press(keyboard);
    return held.count();
  };
  // Presses again every half second until a request is held. Presses after the first one that
  // counts must have no effect, so the number has to be 1 and not more.
  await expect.poll(press, { message: `${name} sends`, interval: 500 }).toBe(1);
  await expect.poll(isWaiting, { message: `${name} waits` }).toBe(true);
  expect(await isFocused(), `${name} keeps the focus`).toBe(true);
  // The second press goes to whatever has the focus, which the line above has shown to be the key,
  // while its request is still held.
  await page.keyboard.press(keyboard);
  await held.release();

  // Only visible matches count, as a page may hold a hidden one that comes first.
  const other = next && page.locator(`${next} >> visible=true`).first();
  const isNext = () => (other ? other.evaluate((element) => element === document.activeElement) : isFocused());
  if (!other) await expect.poll(isWaiting, { message: `${name} is ready again` }).toBe(false);
  await expect.poll(isNext, { message: `the focus after ${name}` }).toBe(true);
  // Counted after the release, at the server: a second request that was held along with the first
  // would have arrived by now too.
  expect(server.seen(sends, 'POST'), name).toHaveLength(1);
}

// The rows run one after the other within a single test, which is why it has so long a limit.
test('a key that waits for its answer keeps the focus, and takes no second press', { timeout: 400_000 }, async () => {
  const server = await startForTest(sampleServer());
  server.state(music).player.load(sampleSongs);
  const page = await openPaired(server);
  for (const row of rows) await pressTwice(page, server, row);
});
